import type { Attributes, OrderPath, Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'

/**
 * One edit of a rich text. Operations of a list apply one after the other, so each position counts in the text that
 * the earlier ones left. Every operation carries what it replaces, so that it can be undone by itself: a delete one
 * operation for each run of equal marks with that run's `attrs`, a retain one for each run of equal old values in `was`.
 */
export type TextOp = InsertTextOp | DeleteTextOp | RetainTextOp

export interface InsertTextOp {
  pos: number
  insert: string
  attrs?: Attributes
}
export interface DeleteTextOp {
  pos: number
  delete: string
  attrs?: Attributes
}
/** Sets `attrs` over the next `retain` characters; an attribute that is `undefined` is taken away. */
export interface RetainTextOp {
  pos: number
  retain: number
  attrs: Attributes
  was?: Attributes
}

interface OpFlags {
  /** Came from the server: applied, but never recorded, buffered or sent. */
  remote?: boolean
  /** Must not become an undo step. */
  noUndo?: boolean
  /** Takes an edit back: where others have decided since, as about a day or a colour, it is as they have it. */
  givesWay?: boolean
  /** Was joined from several keystrokes. */
  squashed?: boolean
  /** The repair that made this operation: others may make the same one at once. */
  repair?: string
}

/** A field's text is now in another one, from a position on. */
export interface TextMove {
  id: Id
  field: string
  /** So much of it; without a length all. */
  start?: number
  length?: number
  toId: Id
  toField: string
  toPos: number
}

interface BlockParams extends OpFlags {
  /** The id before the block; absent at the front. */
  after?: Id
  orderPath?: OrderPath
  paragraphs: readonly Paragraph[]
  /** Only ids enter or leave the order, the paragraphs themselves stay as they are. */
  orderOnly?: boolean
  /** With `field`: the order is the list in this field of this paragraph. */
  id?: Id
  field?: string
  /** The paragraphs enter or leave the map, no order changes. */
  mapOnly?: boolean
  /** Texts that leave with the paragraphs and stand in those that the same edit inserts next: typing goes on there. */
  goesOn?: readonly TextMove[]
  /** Removed paragraphs in which somebody else had taken text away meanwhile, as they were before that. */
  were?: readonly Paragraph[]
}

/** Every kind of change that a document knows, with its parameters. */
export interface ParagraphOps {
  'insert-paragraphs-after': BlockParams
  'remove-paragraphs-after': BlockParams
  'change-content': OpFlags & { id: Id; field?: string; textOps: readonly TextOp[]; parentOrder?: OrderPath }
  /** Keys of `old` and `new` are fields, or `keyText` of a path into one. Without `id` the document itself changes. */
  'set-fields': OpFlags & {
    id?: Id
    parentOrder?: OrderPath
    old: Record<string, unknown>
    new: Record<string, unknown>
  }
  split: OpFlags & {
    id: Id
    parentOrder?: OrderPath
    cutOps: readonly TextOp[]
    secondParagraph: Paragraph
    /** The id that the new paragraph follows, where it isn't `id`; "front" at the front. */
    newAfter?: Id
  }
  merge: OpFlags & {
    target: Id
    secondParagraph: Paragraph
    parentOrder?: OrderPath
    joinOps: readonly TextOp[]
    /** The id before the second paragraph, where it isn't `target`; "front" at the front. */
    secondAfter?: Id
    /** Where in the target the joined text begins. */
    joinPos?: number
  }
  'paragraphs/move': OpFlags & {
    ids: readonly Id[]
    fromPath?: OrderPath
    fromAfter?: Id
    toPath?: OrderPath
    toAfter?: Id
  }
}

export type OpKind = keyof ParagraphOps
export type OpOf<K extends OpKind> = readonly [kind: K, params: ParagraphOps[K]]
export type ParagraphOp = { [K in OpKind]: OpOf<K> }[OpKind]

/** Batches of operations in the order in which they were made. */
export type Batches = readonly (readonly ParagraphOp[])[]

/** One change of the state: exactly one of the operations at a path. */
export type PathOp =
  | { path: Path; set: unknown }
  | { path: Path; dissoc: string }
  | { path: Path; after: unknown; items: readonly unknown[] }
  | { path: Path; remove: ReadonlySet<unknown> }
  | { path: Path; edit: readonly TextOp[] }
type Path = readonly string[]
