import { orderIds, paragraphsOfOrder } from '#domain/document/queries'
import { compareSceneNumbers, parseSceneNumber } from '#domain/document/scene-number'
import { type Document, type DocumentState, mainOrder, type OrderPath, type Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from './types'

/** What stays in the script when its paragraph goes: the beat that starts here, and the page that was locked here. */
const places = ['beatId', 'lockedPage'] as const

/** Gives the places of removed paragraphs to the one behind them, as far as it has none of its own. */
export function handOver(
  removed: readonly Paragraph[],
  next: Paragraph | undefined,
  orderPath: OrderPath,
): ParagraphOp[] {
  if (!next) return []
  return places.flatMap((field) => {
    const holders = removed.filter((paragraph) => paragraph[field] !== undefined)
    // Several beats can't start at one paragraph; of several locked pages the last one goes on here.
    const holder = field === 'beatId' && holders.length > 1 ? undefined : holders.at(-1)
    if (!holder || next[field] !== undefined) return []
    return [
      [
        'set-fields',
        { id: next.id, parentOrder: orderPath, old: {}, new: { [field]: holder[field] } },
      ] satisfies ParagraphOp,
    ]
  })
}

const comparePages = (a: string, b: string) => compareSceneNumbers(parseSceneNumber(a), parseSceneNumber(b))

const withoutPage = ({ id, lockedPage }: Paragraph): ParagraphOp => [
  'set-fields',
  { id, old: { lockedPage }, new: { lockedPage: undefined } },
]

/**
 * The number of a locked page stays in its place, so paragraphs that come into a script bring none along, unless they
 * come back to where theirs was. Follows their insertion.
 */
export function arriveOnPages(
  arriving: readonly Paragraph[],
  script: readonly Paragraph[],
  after: Id | undefined,
): ParagraphOp[] {
  const holders = arriving.filter(({ lockedPage }) => lockedPage)
  if (!holders.length) return []
  const place = after === undefined ? 0 : script.findIndex(({ id }) => id === after) + 1
  const next = script[place]
  const before = script.slice(0, place).findLast(({ lockedPage }) => lockedPage)?.lockedPage
  const behind = script.slice(place).find(({ lockedPage }) => lockedPage)?.lockedPage
  const isFree = (label: string) =>
    (!before || comparePages(before, label) < 0) &&
    (!behind || comparePages(label, behind) < 0 || label === next?.lockedPage)
  const isBack = holders.some(({ lockedPage }) => lockedPage === next?.lockedPage)
  return [...holders.filter(({ lockedPage }) => !isFree(lockedPage!)), ...(isBack ? [next!] : [])].map(withoutPage)
}

/** Paragraphs that move within the script leave the locked pages that begin with them to what follows there. */
export function leavePagesOps(state: DocumentState, ids: readonly Id[]): ParagraphOp[] {
  const moved = paragraphsOfOrder(state, mainOrder, ids).filter(({ lockedPage }) => lockedPage)
  if (!moved.length) return []
  const order = orderIds(state)
  const [next] = paragraphsOfOrder(state, mainOrder, [order[order.indexOf(ids.at(-1)!) + 1] ?? ''])
  const pages = moved.map(({ beatId: _beat, ...paragraph }) => paragraph)
  return [...handOver(pages, next, mainOrder), ...moved.map(withoutPage)]
}

/**
 * The same for a script that is another one as a whole: which locked page begins with each of its older paragraphs, when
 * only some of them stay where they were. What goes or moves leaves its number to the next one that stays.
 */
export function pagesInPlace({ order, paragraphs }: Document, stays: ReadonlySet<Id>): Map<Id, string | undefined> {
  let waiting: string | undefined
  return new Map(
    order.map((id) => {
      waiting = paragraphs[id]?.lockedPage ?? waiting
      const page = stays.has(id) ? waiting : undefined
      if (page !== undefined) waiting = undefined
      return [id, page]
    }),
  )
}
