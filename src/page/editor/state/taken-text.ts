import { type Paragraph, paragraphPlainText, richtextKeys } from '#domain/document'
import type { Id } from '#domain/ids'
import { dissoc, insertsText, type ParagraphOp, set } from '#domain/operations'
import { type AppDb, defineEvents, type NoParams, type System } from '#page/core'

/*
 * Others may remove a paragraph while somebody writes in it. The letters that were still on their way would be lost, and
 * the rest of the sentence would go on in somebody else's line. So the paragraph comes back, with all of its words.
 */

interface TakenText {
  paragraph: Paragraph
  after?: Id | undefined
}

declare module '#page/core' {
  interface UiState {
    takenText?: readonly TakenText[] | undefined
  }
  interface Events {
    'bring-back-taken-text': NoParams
  }
}

/** Who has the caret in a text is writing there until so long after the last letter. */
const stillWriting = 1_500

/** Where this writer has put letters that the server hadn't told of when it sent what others did. */
function unsentIn({ syncSession }: AppDb): Id[] {
  const batches = [...(syncSession?.inFlight?.ops ?? []), ...(syncSession?.pending ?? [])]
  return batches.flat().flatMap((op) => (insertsText(op) ? [op[1].id] : []))
}

function writtenNow({ components: { fields } }: System, { ui: { focusState } }: AppDb): Id[] {
  if (!focusState || Date.now() - fields.wroteAt > stillWriting) return []
  const { paragraphId, field } = focusState
  return fields.editor(paragraphId, field)?.view.hasFocus() ? [paragraphId] : []
}

const textOf = (paragraph: Paragraph) =>
  richtextKeys(paragraph)
    .map((field) => paragraphPlainText(paragraph, field))
    .join('\n')
    .trim()

/** Whether the same edit puts the words somewhere else. */
const isElsewhere = (text: string, ops: readonly ParagraphOp[]) =>
  ops.some(
    ([kind, params]) =>
      kind === 'insert-paragraphs-after' &&
      !params.orderOnly &&
      params.paragraphs.some((paragraph) => textOf(paragraph).includes(text)),
  )

/** What the paragraph was tied to may be gone, too. */
const alone = ({ beatId: _beat, alts: _alts, lockedPage: _page, splitFrom: _origin, ...own }: Paragraph): Paragraph =>
  own

/** Paragraphs of the script that others removed under the writer's hands, in their order. */
export function takenText(
  before: AppDb,
  now: AppDb,
  written: ReadonlySet<Id>,
  ops: readonly ParagraphOp[],
): TakenText[] {
  const [old, document] = [before.document, now.document]
  if (!old || !document || now.ui.readOnly || ![...written].some((id) => !document.paragraphs[id])) return []
  const isThere = new Set(document.order)
  let after: Id | undefined
  return old.order.flatMap((id) => {
    const paragraph = old.paragraphs[id]!
    const isTaken = written.has(id) && !document.paragraphs[id] && !isElsewhere(textOf(paragraph), ops)
    const taken = { paragraph: alone(paragraph), after }
    if (isTaken || isThere.has(id)) after = id
    return isTaken ? [taken] : []
  })
}

const removedByOthers = (ops: readonly ParagraphOp[]): Set<Id> =>
  new Set(
    ops.flatMap(([kind, params]) =>
      kind === 'remove-paragraphs-after' && params.remote ? params.paragraphs.map(({ id }) => id) : [],
    ),
  )

/** Keeps in mind what was taken; the session takes nothing new before the whole edit is done. */
export function noteTaken(system: System, ops: readonly ParagraphOp[], before: AppDb): readonly TakenText[] {
  const removed = removedByOthers(ops)
  if (removed.size === 0) return []
  const written = new Set([...unsentIn(before), ...writtenNow(system, before)].filter((id) => removed.has(id)))
  const taken = takenText(before, system.db, written, ops)
  if (taken.length > 0) system.store.apply([set(['ui', 'takenText'], taken)])
  return taken
}

export function bringBack(system: System): void {
  if (system.db.ui.takenText) system.process(['bring-back-taken-text'])
}

export const events = defineEvents({
  'bring-back-taken-text': ({ db }) => ({
    dbUpdates: [dissoc(['ui'], 'takenText')],
    docOps: (db.ui.takenText ?? []).map(
      ({ paragraph, after }): ParagraphOp => [
        'insert-paragraphs-after',
        { paragraphs: [paragraph], ...(after !== undefined && { after }), noUndo: true },
      ],
    ),
  }),
})
