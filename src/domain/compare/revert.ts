import {
  type Document,
  documentOrders,
  isRevisionColor,
  mainOrder,
  type OrderPath,
  orderIds,
  type Paragraph,
  richTextOf,
  richtextKeys,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { applyOps, documentDiffOps, type ParagraphOp, type RetainTextOp, textDifferences } from '#domain/operations'

/** The list that holds a paragraph, the script's own if none does. */
const placeOf = (document: Document, id: Id): OrderPath =>
  document.order.includes(id)
    ? mainOrder
    : (documentOrders(document).find((path) => orderIds({ document }, path).includes(id)) ?? mainOrder)

/** The last paragraph before this one in the older order that is still there. */
function anchorOf(older: Document, current: Document, orderPath: OrderPath, id: Id): Id | undefined {
  const ids = orderIds({ document: older }, orderPath)
  const isThere = new Set(orderIds({ document: current }, orderPath))
  return ids.slice(0, ids.indexOf(id)).findLast((before) => isThere.has(before))
}

function bringBack(older: Document, current: Document, paragraph: Paragraph): ParagraphOp {
  const orderPath = placeOf(older, paragraph.id)
  const after = anchorOf(older, current, orderPath, paragraph.id)
  return ['insert-paragraphs-after', { orderPath, paragraphs: [paragraph], ...(after && { after }) }]
}

/**
 * The operations that give one paragraph back what it was in an older version: it returns, or goes, or has its texts
 * again. They rest on `current`; sent with its version, they leave alone what others have written since.
 */
function revertOps(older: Document, current: Document, id: Id): ParagraphOp[] {
  const [before, now] = [older.paragraphs[id], current.paragraphs[id]]
  if (!before) return now ? [['remove-paragraphs-after', { orderPath: placeOf(current, id), paragraphs: [now] }]] : []
  if (!now) {
    const beat = before.beatId === undefined ? undefined : older.paragraphs[before.beatId]
    const isLost = beat && !current.paragraphs[beat.id]
    return [...(isLost ? [bringBack(older, current, beat)] : []), bringBack(older, current, before)]
  }
  return textDifferences(now, before)
}

/** The same for several paragraphs; one that returns stands behind the one that returned before it. */
export function revertAllOps(older: Document, current: Document, ids: Iterable<Id>): ParagraphOp[] {
  const wanted = new Set(ids)
  const inOrder = older.order.filter((id) => wanted.delete(id))
  let state = current
  return [...inOrder, ...wanted].flatMap((id) => {
    const ops = revertOps(older, state, id)
    if (ops.some(([kind]) => kind !== 'change-content')) state = applyOps({ document: state }, ops).document
    return ops
  })
}

const withoutLock = ({ lockedPage: _page, splitFrom: _origin, ...paragraph }: Paragraph): Paragraph => paragraph

/** An older version as it can come back: the pages that are locked now stay so, and no others are. */
function withLocksOf(older: Document, current: Document): Document {
  const paragraphs = Object.values(older.paragraphs).map((paragraph): [Id, Paragraph] => {
    const { lockedPage, splitFrom } = current.paragraphs[paragraph.id] ?? {}
    const locks = { ...(lockedPage !== undefined && { lockedPage }), ...(splitFrom !== undefined && { splitFrom }) }
    return [paragraph.id, { ...withoutLock(paragraph), ...locks }]
  })
  const { pageLock: _lock, ...document } = older
  return {
    ...document,
    paragraphs: Object.fromEntries(paragraphs),
    ...(current.pageLock && { pageLock: current.pageLock }),
  }
}

/** The operations that bring a whole older version back, locked pages excepted; none where nothing else differs. */
export const resetOps = (older: Document, current: Document): ParagraphOp[] =>
  documentDiffOps(current, withLocksOf(older, current))

const revisedRanges = (paragraph: Paragraph | undefined, field: string) =>
  (paragraph && richTextOf(paragraph, field)?.ranges?.filter(({ attrs }) => attrs['revised-mark'])) ?? []

const markOps = ({ paragraphs }: Document, changed: (paragraph: Paragraph, field: string) => readonly RetainTextOp[]) =>
  Object.values(paragraphs).flatMap((paragraph) =>
    richtextKeys(paragraph).flatMap((field): ParagraphOp[] => {
      const textOps = changed(paragraph, field)
      return textOps.length > 0 ? [['change-content', { id: paragraph.id, field, textOps }]] : []
    }),
  )

/**
 * Takes away what was marked as revised, or says in which revision it was. `filed`: what was marked since that version
 * stays.
 */
export const clearRevisedMarksOps = (
  document: Document,
  { revision, filed }: { revision?: string; filed?: Document } = {},
): ParagraphOp[] =>
  markOps(document, (paragraph, field) =>
    filed && revisedRanges(filed.paragraphs[paragraph.id], field).length === 0
      ? []
      : revisedRanges(paragraph, field)
          .filter(({ attrs }) => revision === undefined || !isRevisionColor(attrs['revised-mark']))
          .map(({ start, end }) => ({ pos: start, retain: end - start, attrs: { 'revised-mark': revision } })),
  )

/** What was marked as revised in a version is so again, as far as nobody has changed it since. */
export const markRevisedAgainOps = (filed: Document, document: Document): ParagraphOp[] =>
  markOps(document, (paragraph, field) => {
    const before = filed.paragraphs[paragraph.id]
    if (!before || richTextOf(before, field)?.text !== richTextOf(paragraph, field)?.text) return []
    return revisedRanges(before, field).map(({ start, end, attrs }) => {
      return { pos: start, retain: end - start, attrs: { 'revised-mark': attrs['revised-mark'] } }
    })
  })
