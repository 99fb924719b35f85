import {
  type Document,
  documentOrders,
  emptyRichText,
  mainOrder,
  type OrderPath,
  orderIds,
  type Paragraph,
  type RichText,
  wholePlainText,
} from '#domain/document'
import type { Id } from '#domain/ids'
import {
  applyOps,
  containerOf,
  contentDiffOps,
  defaultField,
  isDelete,
  isRecorded,
  type ParagraphOp,
  type PlaceInText,
  withoutUndo,
} from '#domain/operations'
import { type AppDb, defineEvents, dissoc, event, type NoParams, type System, set } from '#page/core'

/*
 * A paragraph that others remove stays where somebody writes in it at the same time. Who has the caret in it may write
 * on in the next moment, and the rest of the sentence would go on in somebody else's line. So for them it comes back,
 * also from the stash and from among its alternates.
 */

interface TakenText {
  paragraph: Paragraph
  orderPath: OrderPath
  after?: Id
  /** The list that it was moved to. */
  movedTo?: OrderPath
}

/** A text that others put aside as an alternate, and that alternate, both as they were. */
interface ExchangedText {
  place: PlaceInText
  texts: Readonly<Record<Id, RichText>>
}

declare module '#page/core' {
  interface UiState {
    takenText?: readonly TakenText[]
    exchangedText?: ExchangedText
  }
  interface Events {
    'bring-back-taken-text': NoParams
  }
}

/** Who has the caret in a text is writing there until so long after the last letter. */
const stillWriting = 1_500

function writtenNow({ components: { fields } }: System, { ui: { focusState } }: AppDb): Id | undefined {
  if (!focusState || Date.now() - fields.wroteAt > stillWriting) return undefined
  const { paragraphId, field } = focusState
  return fields.editor(paragraphId, field)?.view.hasFocus() ? paragraphId : undefined
}

const textOf = (paragraph: Paragraph) => wholePlainText(paragraph).trim()

/** Whether the same edit puts the words somewhere else. */
const isElsewhere = (text: string, ops: readonly ParagraphOp[]) =>
  ops.some(
    ([kind, params]) =>
      kind === 'insert-paragraphs-after' &&
      !params.orderOnly &&
      params.paragraphs.some((paragraph) => textOf(paragraph).includes(text)),
  )

/** Whether typing goes on in other paragraphs, or does so again in this one. */
const goesOn = (taken: Id, ops: readonly ParagraphOp[], now: AppDb) =>
  ops.some(
    ([kind, params]) =>
      kind === 'remove-paragraphs-after' &&
      params.goesOn?.some(({ id, toId }) => id === taken && (isRecorded(now, toId) || isRecorded(now, id))),
  )

/** What the paragraph was tied to may be gone, too. What stood in it comes back by itself. */
function alone(paragraph: Paragraph): Paragraph {
  const { beatId: _beat, alts: _alts, lockedPage: _page, splitFrom: _origin, beats: _beats, order, ...own } = paragraph
  return { ...own, ...(order && { order: [] }) }
}

const isStashed = ({ document }: AppDb, orderPath: OrderPath | undefined) =>
  document?.paragraphs[containerOf(orderPath ?? mainOrder) ?? '']?.kind === 'stash-item'

const keptText = 'kept-text'

/** What is removed or put aside. Text that comes out of the stash, or goes to another list, can be written on there. */
function takenIds([kind, params]: ParagraphOp, now: AppDb): readonly Id[] {
  if (kind === 'paragraphs/move') return isStashed(now, params.toPath) ? params.ids : []
  return kind === 'remove-paragraphs-after' && !params.orderOnly ? params.paragraphs.map(({ id }) => id) : []
}

/** The lists in which somebody writes. A footnote is nothing without its mark in the text. */
const writtenOrders = (document: Document): OrderPath[] =>
  documentOrders(document).filter((orderPath) => orderPath[1] !== 'footnotes')

/** With a text comes back what it stood in, such as its note. */
function withContainers(before: AppDb, now: AppDb, orders: readonly OrderPath[], written: ReadonlySet<Id>): Set<Id> {
  const all = new Set(written)
  for (const orderPath of orders.toReversed()) {
    const container = containerOf(orderPath)
    if (container && !isRecorded(now, container) && orderIds(before, orderPath).some((id) => all.has(id)))
      all.add(container)
  }
  return all
}

function takenFrom(
  orderPath: OrderPath,
  before: AppDb,
  now: AppDb,
  wanted: ReadonlySet<Id>,
  ops: readonly ParagraphOp[],
): TakenText[] {
  const isThere = new Set(orderIds(now, orderPath))
  const orders = now.document ? documentOrders(now.document) : []
  let after: Id | undefined
  return orderIds(before, orderPath).flatMap((id): TakenText[] => {
    const index = wanted.has(id) && !isThere.has(id) ? ops.findIndex((op) => takenIds(op, now).includes(id)) : -1
    const own = index < 0 ? undefined : applyOps(before, ops.slice(0, index)).document?.paragraphs[id]
    const movedTo = own && orders.find((path) => orderIds(now, path).includes(id))
    const isTaken = own !== undefined && (movedTo || !(goesOn(id, ops, now) || isElsewhere(textOf(own), ops)))
    const place = after
    if (isTaken || isThere.has(id)) after = id
    return isTaken ? [{ paragraph: alone(own), orderPath, after: place, movedTo }] : []
  })
}

/** Paragraphs that others removed under the writer's hands, in their order. */
export function takenText(
  before: AppDb,
  now: AppDb,
  written: ReadonlySet<Id>,
  ops: readonly ParagraphOp[],
): TakenText[] {
  if (!before.document || !now.document || now.ui.readOnly) return []
  const orders = writtenOrders(before.document)
  const wanted = withContainers(before, now, orders, written)
  return orders
    .filter((orderPath) => orderIds(before, orderPath).some((id) => wanted.has(id)))
    .flatMap((orderPath) => takenFrom(orderPath, before, now, wanted, ops))
}

/** What others exchanged for an alternate while somebody writes in it; letters may have come since they read it. */
export function exchangedText(
  { document, ui }: AppDb,
  now: AppDb,
  written: Id,
  ops: readonly ParagraphOp[],
): ExchangedText | undefined {
  const textOf = (paragraph: Paragraph | undefined) => paragraph?.content ?? emptyRichText
  const changed = new Set(
    ops.flatMap(([kind, params]) =>
      kind === 'change-content' && params.remote && params.repair !== keptText ? [params.id] : [],
    ),
  )
  const paragraph = document?.paragraphs[written]
  if (!paragraph || !changed.has(written)) return undefined
  const text = textOf(paragraph)
  const alternate = paragraph.alts?.find((id) => {
    const kept = textOf(now.document?.paragraphs[id])
    return changed.has(id) && kept.text !== '' && !contentDiffOps(kept, text).some(isDelete)
  })
  if (alternate === undefined) return undefined
  const place = { paragraphId: written, field: defaultField, offset: ui.focusState?.offset ?? 0 }
  return { place, texts: { [written]: text, [alternate]: textOf(document.paragraphs[alternate]) } }
}

/** Keeps in mind what was taken; the session takes nothing new before the whole edit is done. */
export function noteTaken(system: System, ops: readonly ParagraphOp[], before: AppDb): readonly TakenText[] {
  const written = writtenNow(system, before)
  const exchanged = written && exchangedText(before, system.db, written, ops)
  if (exchanged) system.store.apply([set(['ui', 'exchangedText'], exchanged)])
  if (!written || !ops.some((op) => op[1].remote && takenIds(op, system.db).includes(written))) return []
  const taken = takenText(before, system.db, new Set([written]), ops)
  if (taken.length > 0) system.store.apply([set(['ui', 'takenText'], taken)])
  return taken
}

export function bringBack(system: System): void {
  const { takenText, exchangedText } = system.db.ui
  if (takenText || exchangedText) system.process(event('bring-back-taken-text'))
}

export const bringBackOps = (taken: readonly TakenText[]): ParagraphOp[] =>
  taken.map(({ paragraph, orderPath, after, movedTo }) =>
    movedTo
      ? [
          'paragraphs/move',
          {
            ids: [paragraph.id],
            fromPath: movedTo,
            toPath: orderPath,
            ...(after && { toAfter: after }),
          },
        ]
      : ['insert-paragraphs-after', { orderPath, paragraphs: [paragraph], ...(after && { after }) }],
  )

export const events = defineEvents({
  'bring-back-taken-text': ({ db }) => {
    const { takenText = [], exchangedText } = db.ui
    const texts = Object.entries(exchangedText?.texts ?? {}).map(([id, text]): ParagraphOp => {
      const now = db.document?.paragraphs[id]?.content ?? emptyRichText
      return ['change-content', { id, textOps: contentDiffOps(now, text), repair: keptText }]
    })
    const place = exchangedText?.place
    return {
      dbUpdates: [dissoc(['ui'], 'takenText'), dissoc(['ui'], 'exchangedText')],
      docOps: withoutUndo([...bringBackOps(takenText), ...texts]),
      dispatchAfter: place && [event('follow-moved-text', { anchor: place, head: place })],
    }
  },
})
