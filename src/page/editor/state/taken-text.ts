import {
  type Document,
  documentOrders,
  type OrderPath,
  orderIds,
  type Paragraph,
  wholePlainText,
} from '#domain/document'
import type { Id } from '#domain/ids'
import {
  applyOps,
  containerOf,
  dissoc,
  insertsText,
  isInsert,
  isRecorded,
  type ParagraphOp,
  set,
  takeBack,
  textDifferences,
  transformBatches,
  withoutTies,
  withoutUndo,
} from '#domain/operations'
import { type AppDb, defineEvents, type NoParams, type System } from '#page/core'

/*
 * Others may remove a paragraph while somebody writes in it. The letters that were still on their way would be lost, and
 * the rest of the sentence would go on in somebody else's line. So the paragraph comes back, with all of its words.
 *
 * Several may write in it. Each brings it back as it was removed, and adds their own words to that: so it is there once,
 * with the words of all of them. Who hears only later that it is back adds theirs to what stands there by then.
 */

interface TakenText {
  paragraph: Paragraph
  orderPath: OrderPath
  after?: Id | undefined
  /** Somebody else has brought it back already. */
  isBack: boolean
  /** What this writer's words add to it. */
  words: readonly ParagraphOp[]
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

/** What the server hadn't told of when it sent what others did. */
const unsentOps = ({ syncSession }: AppDb): readonly ParagraphOp[] =>
  [...(syncSession?.inFlight?.ops ?? []), ...(syncSession?.pending ?? [])].flat()

function writtenNow({ components: { fields } }: System, { ui: { focusState } }: AppDb): Id[] {
  if (!focusState || Date.now() - fields.wroteAt > stillWriting) return []
  const { paragraphId, field } = focusState
  return fields.editor(paragraphId, field)?.view.hasFocus() ? [paragraphId] : []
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

/** The paragraph as it was removed: with what others had written there by then, without what is unsent. */
function asRemoved(before: AppDb, own: Paragraph, earlier: readonly ParagraphOp[]): Paragraph {
  const unsent = unsentOps(before)
  if (unsent.length === 0) return own
  try {
    const state = applyOps(before, earlier)
    return applyOps(state, takeBack(state, unsent, [earlier]).ops).document?.paragraphs[own.id] ?? own
  } catch {
    return own
  }
}

const inserted = (words: readonly ParagraphOp[]) =>
  words.flatMap((op) => (insertsText(op) ? op[1].textOps.filter(isInsert).map(({ insert }) => insert) : []))

/** A writer's words for a paragraph that others removed and brought back in the meantime. */
function wordsForCopy(removed: Paragraph, own: Paragraph, [back, ...later]: readonly ParagraphOp[]): ParagraphOp[] {
  const copy = back?.[0] === 'insert-paragraphs-after' && back[1].paragraphs.find(({ id }) => id === own.id)
  if (!copy) return []
  const words = textDifferences(removed, own)
  const changed = textDifferences(removed, copy)
  // A message that arrived, and whose answer didn't, is in the copy already.
  if (changed.length > 0 && inserted(words).every((text) => textOf(copy).includes(text))) return []
  return [...(transformBatches([[...changed, ...later]], [words])[1][0] ?? [])]
}

const insertedIn = (ops: readonly ParagraphOp[], id: Id, from: number) =>
  ops.findIndex(
    ([kind, params], index) =>
      index > from &&
      kind === 'insert-paragraphs-after' &&
      !params.orderOnly &&
      params.paragraphs.some((paragraph) => paragraph.id === id),
  )

const removedIds = ([kind, params]: ParagraphOp): readonly Id[] =>
  kind === 'remove-paragraphs-after' && !params.orderOnly ? params.paragraphs.map(({ id }) => id) : []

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
  let after: Id | undefined
  return orderIds(before, orderPath).flatMap((id): TakenText[] => {
    const isBack = isRecorded(now, id)
    const removal = wanted.has(id) ? ops.findIndex((op) => removedIds(op).includes(id)) : -1
    const earlier = ops.slice(0, removal)
    const own = removal < 0 ? undefined : applyOps(before, earlier).document?.paragraphs[id]
    const isTaken = own !== undefined && !goesOn(id, ops, now) && (isBack || !isElsewhere(textOf(own), ops))
    const place = after
    if (isTaken || isThere.has(id)) after = id
    if (!isTaken) return []
    const removed = withoutTies(asRemoved(before, own, earlier))
    const words = isBack
      ? wordsForCopy(removed, own, ops.slice(insertedIn(ops, id, removal)))
      : textDifferences(removed, own)
    return isBack && words.length === 0 ? [] : [{ paragraph: removed, orderPath, after: place, isBack, words }]
  })
}

/** Paragraphs that others removed under the writer's hands, in their order. */
export function takenText(
  before: AppDb,
  now: AppDb,
  written: ReadonlySet<Id>,
  ops: readonly ParagraphOp[],
): TakenText[] {
  if (!before.document || !now.document || now.ui.readOnly || written.size === 0) return []
  const orders = writtenOrders(before.document)
  const wanted = withContainers(before, now, orders, written)
  return orders
    .filter((orderPath) => orderIds(before, orderPath).some((id) => wanted.has(id)))
    .flatMap((orderPath) => takenFrom(orderPath, before, now, wanted, ops))
}

/** Keeps in mind what was taken; the session takes nothing new before the whole edit is done. */
export function noteTaken(system: System, ops: readonly ParagraphOp[], before: AppDb): readonly TakenText[] {
  const removed = new Set(ops.flatMap((op) => (op[1].remote ? removedIds(op) : [])))
  if (removed.size === 0) return []
  const unsent = unsentOps(before).flatMap((op) => (insertsText(op) ? [op[1].id] : []))
  const written = new Set([...unsent, ...writtenNow(system, before)].filter((id) => removed.has(id)))
  const taken = takenText(before, system.db, written, ops)
  if (taken.length > 0) system.store.apply([set(['ui', 'takenText'], taken)])
  return taken
}

export function bringBack(system: System): void {
  if (system.db.ui.takenText) system.process(['bring-back-taken-text'])
}

/** What brings them back, and the writer's words with them. */
export const bringBackOps = (taken: readonly TakenText[]): ParagraphOp[] =>
  taken.flatMap(({ paragraph, orderPath, after, isBack, words }): ParagraphOp[] =>
    isBack
      ? [...words]
      : [['insert-paragraphs-after', { orderPath, paragraphs: [paragraph], ...(after && { after }) }], ...words],
  )

export const events = defineEvents({
  'bring-back-taken-text': ({ db }) => ({
    dbUpdates: [dissoc(['ui'], 'takenText')],
    docOps: withoutUndo(bringBackOps(db.ui.takenText ?? [])),
  }),
})
