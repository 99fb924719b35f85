import { assignSceneNumbers, type Document, type Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import { type ParagraphOp, withoutUndo } from '#domain/operations'
import { type AppDb, defineEvents, type EventContext, event } from '#page/core'
import { selectedParts } from '#page/editor'
import { canHaveNumber, counted, type Numbering, numberField } from './numbered'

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

type Next = (paragraphs: readonly Paragraph[], document: Document) => Readonly<Record<string, unknown>>

const nextNumbers: Readonly<Record<Numbering, Next>> = {
  scenes: (paragraphs, { format }) => assignSceneNumbers(paragraphs, format?.elements?.['scene']?.numbers),
  dialogue: dialogueNumbers,
}

/** In one step. Copies of a script show the numbers of the main draft: two people would give out the same ones. */
function change(
  { db, read, translate }: EventContext,
  numbering: Numbering,
  numbers: readonly (readonly [Paragraph, unknown])[],
) {
  if (!read('current-draft')?.mainDraft) {
    const text = translate('numbers.main-draft-only', 'Number assignment is disabled on alt drafts.')
    return { dispatch: [event('add-toast', { kind: 'warn', text })] } as const
  }
  const field = numberField[numbering]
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
  const paragraphs = counted(context.db, canHaveNumber[numbering])
  const numbers = document ? nextNumbers[numbering](paragraphs, document) : {}
  return change(
    context,
    numbering,
    paragraphs.flatMap((paragraph) => (numbers[paragraph.id] ? [[paragraph, numbers[paragraph.id]] as const] : [])),
  )
}

function clear(context: EventContext, numbering: Numbering) {
  const numbered = counted(context.db, canHaveNumber[numbering]).filter(
    (paragraph) => paragraph[numberField[numbering]] !== undefined,
  )
  return change(
    context,
    numbering,
    numbered.map((paragraph) => [paragraph, undefined]),
  )
}

function idsAtCaret(db: AppDb): readonly Id[] {
  const selected = selectedParts(db).map(({ paragraph }) => paragraph.id)
  return selected.length ? selected : [db.ui.focusState?.paragraphId ?? []].flat()
}

function toggleSceneNumbers(context: EventContext, ids: ReadonlySet<Id>) {
  const { document } = context.db
  const isMeant = ({ id }: Paragraph) => ids.has(id)
  const meant = counted(context.db, isMeant)
  if (!document || meant.every(({ sceneNumber }) => sceneNumber))
    return change(
      context,
      'scenes',
      meant.map((paragraph) => [paragraph, undefined]),
    )
  const all = counted(context.db, (paragraph) => canHaveNumber.scenes(paragraph) || isMeant(paragraph))
  const numbers = nextNumbers.scenes(all, document)
  // The scenes before them keep the numbers that these go on from, or they would be squeezed in as 1A.
  const upToThem = all.slice(0, all.indexOf(meant.at(-1)!) + 1)
  return change(
    context,
    'scenes',
    upToThem.filter(({ sceneNumber }) => !sceneNumber).map((paragraph) => [paragraph, numbers[paragraph.id]]),
  )
}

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
