import {
  assignSceneNumbers,
  type Document,
  type ElementKind,
  type Paragraph,
  paragraphsOfOrder,
} from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { type AppDb, defineEvents, defineSubscriptions, type EventContext, type NoParams } from '#page/core'

/** What can carry numbers of its own. */
export type Numbering = 'scenes' | 'dialogue'

declare module '#page/core' {
  interface Events {
    /** Whatever has no number gets one that sorts between those of its neighbours; numbers that are there stay. */
    'assign-numbers': NoParams
    'assign-dialogue-numbers': NoParams
    'clear-scene-numbers': NoParams
    'clear-dialogue-numbers': NoParams
  }
  interface Subscriptions {
    'number-counts': (numbering: Numbering) => { assigned: number; missing: number }
  }
}

interface Numbers {
  kinds: ReadonlySet<ElementKind>
  field: 'sceneNumber' | 'dialogueNumber'
  next: (paragraphs: readonly Paragraph[], document: Document) => Readonly<Record<string, unknown>>
}

/** Each goes on from the one before it, past those that are taken. */
function dialogueNumbers(paragraphs: readonly Paragraph[]): Record<string, number> {
  const taken = new Set(paragraphs.map(({ dialogueNumber }) => dialogueNumber))
  const numbers: Record<string, number> = {}
  let last = 0
  for (const { id, dialogueNumber } of paragraphs) {
    if (dialogueNumber === undefined) {
      do last += 1
      while (taken.has(last))
      taken.add(last)
      numbers[id] = last
    } else last = dialogueNumber
  }
  return numbers
}

const table: Readonly<Record<Numbering, Numbers>> = {
  scenes: {
    kinds: new Set(['scene']),
    field: 'sceneNumber',
    next: (paragraphs, { format }) => assignSceneNumbers(paragraphs, format?.elements?.['scene']?.numbers),
  },
  dialogue: { kinds: new Set(['character', 'dual']), field: 'dialogueNumber', next: dialogueNumbers },
}

const counted = (db: Pick<AppDb, 'document'>, { kinds }: Numbers) =>
  paragraphsOfOrder(db).filter(({ kind, del }) => kinds.has(kind) && !del)

/** In one step. Copies of a script show the numbers of the main draft: two people would give out the same ones. */
function change(
  { db, read, translate }: EventContext,
  { field }: Numbers,
  numbers: readonly (readonly [Paragraph, unknown])[],
) {
  if (!read('current-draft')?.mainDraft) {
    const text = translate('numbers.main-draft-only', 'Number assignment is disabled on alt drafts.')
    return { dispatch: [['add-toast', { kind: 'warn', text }]] } as const
  }
  const docOps = numbers.map(
    ([{ id, [field]: old }, number]): ParagraphOp => [
      'set-fields',
      { id, old: { [field]: old }, new: { [field]: number } },
    ],
  )
  return db.document && docOps.length > 0 ? { docOps } : undefined
}

function assign(context: EventContext, numbering: Numbering) {
  const { document } = context.db
  const paragraphs = counted(context.db, table[numbering])
  const numbers = document ? table[numbering].next(paragraphs, document) : {}
  return change(
    context,
    table[numbering],
    paragraphs.flatMap((paragraph) => (numbers[paragraph.id] ? [[paragraph, numbers[paragraph.id]] as const] : [])),
  )
}

function clear(context: EventContext, numbering: Numbering) {
  const { field } = table[numbering]
  const numbered = counted(context.db, table[numbering]).filter((paragraph) => paragraph[field] !== undefined)
  return change(
    context,
    table[numbering],
    numbered.map((paragraph) => [paragraph, undefined]),
  )
}

export const events = defineEvents({
  'assign-numbers': (context) => assign(context, 'scenes'),
  'assign-dialogue-numbers': (context) => assign(context, 'dialogue'),
  'clear-scene-numbers': (context) => clear(context, 'scenes'),
  'clear-dialogue-numbers': (context) => clear(context, 'dialogue'),
})

export const subscriptions = defineSubscriptions({
  'number-counts': (numbering) => (subscribe) => {
    const all = counted({ document: subscribe('document') }, table[numbering])
    const assigned = all.filter((paragraph) => paragraph[table[numbering].field] !== undefined).length
    return { assigned, missing: all.length - assigned }
  },
})
