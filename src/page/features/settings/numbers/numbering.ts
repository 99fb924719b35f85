import { assignSceneNumbers, type Document, type Paragraph, paragraphsOfOrder } from '#domain/document'
import type { Id } from '#domain/ids'
import { type ParagraphOp, withoutUndo } from '#domain/operations'
import {
  type AppDb,
  type ContextMenuItem,
  defineEvents,
  defineSubscriptions,
  type EventContext,
  event,
  type NoParams,
  type Registries,
} from '#page/core'
import { selectedParts } from '#page/editor'

/** What can carry numbers of its own. */
export type Numbering = 'scenes' | 'dialogue'

declare module '#page/core' {
  interface Events {
    /**
     * Whatever has no number gets one that sorts between those of its neighbours; numbers that are there stay. `lasting`:
     * they are handed out, and nobody who takes back a word takes them away.
     */
    'assign-numbers': { lasting?: boolean }
    'assign-dialogue-numbers': NoParams
    'clear-scene-numbers': NoParams
    'clear-dialogue-numbers': NoParams
    /** Gives these paragraphs scene numbers, or takes them away where all have one; without ids, where the caret is. */
    'toggle-scene-numbering': { paragraphIds?: readonly Id[] }
  }
  interface Subscriptions {
    'number-counts': (numbering: Numbering) => { assigned: number; missing: number }
  }
}

interface Numbers {
  counts: (paragraph: Paragraph) => unknown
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
    counts: ({ kind, sceneNumber }) => kind === 'scene' || sceneNumber,
    field: 'sceneNumber',
    next: (paragraphs, { format }) => assignSceneNumbers(paragraphs, format?.elements?.['scene']?.numbers),
  },
  dialogue: {
    counts: ({ kind }) => kind === 'character' || kind === 'dual',
    field: 'dialogueNumber',
    next: dialogueNumbers,
  },
}

const counted = (db: Pick<AppDb, 'document'>, { counts }: Pick<Numbers, 'counts'>) =>
  paragraphsOfOrder(db).filter((paragraph) => counts(paragraph) && !paragraph.del)

/** In one step. Copies of a script show the numbers of the main draft: two people would give out the same ones. */
function change(
  { db, read, translate }: EventContext,
  { field }: Numbers,
  numbers: readonly (readonly [Paragraph, unknown])[],
) {
  if (!read('current-draft')?.mainDraft) {
    const text = translate('numbers.main-draft-only', 'Number assignment is disabled on alt drafts.')
    return { dispatch: [event('add-toast', { kind: 'warn', text })] } as const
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

function idsAtCaret(db: AppDb): readonly Id[] {
  const selected = selectedParts(db).map(({ paragraph }) => paragraph.id)
  return selected.length ? selected : [db.ui.focusState?.paragraphId ?? []].flat()
}

function toggleSceneNumbers(context: EventContext, ids: ReadonlySet<Id>) {
  const { scenes } = table
  const { document } = context.db
  const isMeant = ({ id }: Paragraph) => ids.has(id)
  const meant = counted(context.db, { counts: isMeant })
  if (!document || meant.every(({ sceneNumber }) => sceneNumber))
    return change(
      context,
      scenes,
      meant.map((paragraph) => [paragraph, undefined]),
    )
  const all = counted(context.db, { counts: (paragraph) => scenes.counts(paragraph) || isMeant(paragraph) })
  const numbers = scenes.next(all, document)
  // The scenes before them keep the numbers that these go on from, or they would be squeezed in as 1A.
  const upToThem = all.slice(0, all.indexOf(meant.at(-1)!) + 1)
  return change(
    context,
    scenes,
    upToThem.filter(({ sceneNumber }) => !sceneNumber).map((paragraph) => [paragraph, numbers[paragraph.id]]),
  )
}

/** Scene headings are numbered together; anything else can have a number of its own. */
export const paragraphMenu = {
  'scene-number': {
    place: 100,
    item: ({ db, read, translate }, { id, kind, sceneNumber }): ContextMenuItem | undefined =>
      db.appId === 'quorvel' || kind === 'scene'
        ? undefined
        : {
            label: sceneNumber
              ? translate('numbers.remove-one', 'Remove scene no.')
              : translate('numbers.add-one', 'Add scene number'),
            icon: 'phosphor/hash',
            disabled: !read('current-draft')?.mainDraft,
            event: event('toggle-scene-numbering', { paragraphIds: [id] }),
          },
  },
} satisfies Partial<Registries['paragraphMenu']>

export const events = defineEvents({
  'toggle-scene-numbering': (context, { paragraphIds }) =>
    toggleSceneNumbers(context, new Set(paragraphIds ?? idsAtCaret(context.db))),
  'assign-numbers': (context, { lasting }) => {
    const effects = assign(context, 'scenes')
    return lasting && effects?.docOps ? { docOps: withoutUndo(effects.docOps) } : effects
  },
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
