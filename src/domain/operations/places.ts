import { type DocumentState, mainOrder, type OrderPath } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { keyList, type Path } from '#domain/paths'
import type { ParagraphOp, ParagraphOps, TextOp } from './types'

export const defaultField = 'content'

export const paragraphPath = (id: Id): Path => ['document', 'paragraphs', id]

export const fieldPath = (id: Id, field = defaultField): Path => [...paragraphPath(id), ...keyList(field)]

/** The order that a block enters or leaves; the main one unless it says otherwise. */
export const blockOrder = ({ id, field, orderPath }: ParagraphOps['insert-paragraphs-after']): OrderPath =>
  id !== undefined && field !== undefined ? fieldPath(id, field) : (orderPath ?? mainOrder)

export const samePath = (a: Path, b: Path): boolean =>
  a === b || (a.length === b.length && a.every((key, index) => key === b[index]))

/** The paragraph whose field an order is, for child orders. */
export const containerOf = (path: OrderPath): Id | undefined =>
  path[0] === 'document' && path[1] === 'paragraphs' ? path[2] : undefined

export const isRecorded = ({ document }: DocumentState, id: Id): boolean => document?.paragraphs[id] !== undefined

/** Whether somebody else removes a paragraph. */
export const takesAway = ([kind, params]: ParagraphOp, paragraphId: Id | undefined): boolean =>
  kind === 'remove-paragraphs-after' && params.remote === true && params.paragraphs.some(({ id }) => id === paragraphId)

/** The front of an order, where no id at all means something else. */
const front = 'front'

/** What the second paragraph of a split or a merge stands behind: the first one, unless another neighbour is named. */
export const standsBehind = (first: Id, neighbour: Id | undefined): Id | undefined =>
  neighbour === undefined ? first : neighbour === front ? undefined : neighbour

/** How a split or a merge names what its second paragraph stands behind. */
export const neighbourOf = (first: Id, after: Id | undefined = front): Id | undefined =>
  after === first ? undefined : after

/** An order inside a paragraph that is gone. What still wants to change it does nothing there. */
export function isLostOrder(state: DocumentState, path: OrderPath): boolean {
  const container = containerOf(path)
  return container !== undefined && !isRecorded(state, container)
}

/** The order that an operation is about, as far as it names or implies one. */
export function opOrderPath([kind, params]: ParagraphOp): OrderPath {
  switch (kind) {
    case 'insert-paragraphs-after':
    case 'remove-paragraphs-after':
      return blockOrder(params)
    case 'paragraphs/move':
      return params.toPath ?? mainOrder
    default:
      return params.parentOrder ?? mainOrder
  }
}

/** Every paragraph that the operations create, remove, change or move. */
export function opParagraphIds(ops: readonly ParagraphOp[]): Set<Id> {
  const ids = new Set<Id>()
  for (const op of ops) for (const id of touchedIds(op)) ids.add(id)
  return ids
}

function touchedIds([kind, params]: ParagraphOp): readonly Id[] {
  switch (kind) {
    case 'insert-paragraphs-after':
    case 'remove-paragraphs-after':
      return params.paragraphs.map(({ id }) => id)
    case 'change-content':
      return [params.id]
    case 'set-fields':
      return params.id === undefined ? [] : [params.id]
    case 'split':
      return [params.id, params.secondParagraph.id]
    case 'merge':
      return [params.target, params.secondParagraph.id]
    case 'paragraphs/move':
      return params.ids
  }
}

/** Behind what was written last, or where something was taken out. */
export function endOfTextOps(textOps: readonly TextOp[]): number | undefined {
  const last = textOps.at(-1)
  return last && last.pos + ('insert' in last ? last.insert.length : 'retain' in last ? last.retain : 0)
}

interface OpFocus {
  paragraphId: Id
  orderPath: OrderPath
  field?: string
  /** Only operations on texts know it. */
  offset?: number
}

/** Where the caret belongs after an operation; a removal leads to what stood before the removed text. */
export function opFocus(op: ParagraphOp): OpFocus | undefined {
  const [kind, params] = op
  const orderPath = opOrderPath(op)
  switch (kind) {
    case 'change-content':
      return { paragraphId: params.id, orderPath, field: params.field, offset: endOfTextOps(params.textOps) }
    case 'merge':
      return { paragraphId: params.target, orderPath, offset: params.joinOps[0]?.pos }
    case 'split':
      return { paragraphId: params.secondParagraph.id, orderPath, offset: 0 }
    default: {
      const paragraphId = kind === 'remove-paragraphs-after' ? params.after : touchedIds(op).at(-1)
      return paragraphId === undefined ? undefined : { paragraphId, orderPath }
    }
  }
}
