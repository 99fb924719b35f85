import { type Document, formatSceneNumber, mainOrder, type Paragraph, type SceneNumber } from '#domain/document'
import type { Id } from '#domain/ids'
import { type ParagraphOp, splitParagraphsAt } from '#domain/operations'
import { keyText } from '#domain/paths'
import type { DocumentAnalysis } from './analysis'
import { everLocked, lastOfRange } from './page-numbers'

const lockCount = keyText(['pageLock', 'lockCount'])
const lockedPages = keyText(['pageLock', 'pages'])
const labelOf = (number: SceneNumber) => formatSceneNumber(lastOfRange(number))

const setLabel = ({ id, lockedPage }: Paragraph, label: string | undefined): ParagraphOp[] =>
  lockedPage === label ? [] : [['set-fields', { id, old: { lockedPage }, new: { lockedPage: label } }]]

const locksOf = ({ pageLock }: Document) => pageLock?.lockCount ?? 0

export interface PageLocking {
  ops: readonly ParagraphOp[]
  /** Labels of an earlier lock that had been left behind; they are cleared. */
  staleIds: readonly Id[]
}

/**
 * Every page begins with a paragraph of its own from now on, which carries the page's number. Nothing where a paragraph
 * goes over more than one end of a page: it can be cut only once.
 */
export function lockPages(document: Document, analysis: DocumentAnalysis): PageLocking | undefined {
  const breaks = document.order.map((id) => analysis.paragraphs.get(id)?.pageBreaks ?? [])
  if (breaks.some(({ length }) => length > 1)) return undefined
  const count = locksOf(document)
  const staleIds = count === 0 ? document.order.filter((id) => document.paragraphs[id]?.lockedPage !== undefined) : []
  const pages = breaks.flat().map(({ paragraphId: id, splitOffset, nextPageNumber }) => {
    return { id, offset: splitOffset, pageLabel: labelOf(nextPageNumber) }
  })
  const [, splits] = splitParagraphsAt({ document }, mainOrder, pages)
  const first = document.order[0]
  const labels = new Map(pages.flatMap(({ id, offset, pageLabel }) => (offset === 0 ? [[id, pageLabel] as const] : [])))
  if (first !== undefined && !labels.has(first)) labels.set(first, labelOf(analysis.firstPage))
  // What stood at the top of a page may have something new in front of it.
  const behind = document.order.filter((id) => document.paragraphs[id]?.lockedPage !== undefined && !labels.has(id))
  const before = document.pageLock?.pages
  const all = everLocked([...pages.map((page) => page.pageLabel), ...labels.values()], before)
  return {
    staleIds,
    ops: [
      ...behind.flatMap((id) => setLabel(document.paragraphs[id]!, undefined)),
      ...splits,
      ...[...labels].flatMap(([id, label]) => setLabel(document.paragraphs[id]!, label)),
      [
        'set-fields',
        {
          old: { [lockCount]: count || undefined, [lockedPages]: before },
          new: { [lockCount]: count + 1, [lockedPages]: all },
        },
      ],
    ],
  }
}

/** All pages are counted anew. Paragraphs that were cut for a lock stay cut. */
export const unlockPagesOps = (document: Document): ParagraphOp[] => [
  ...Object.values(document.paragraphs).flatMap((paragraph) => setLabel(paragraph, undefined)),
  [
    'set-fields',
    {
      old: { [lockCount]: locksOf(document) || undefined, [lockedPages]: document.pageLock?.pages },
      new: { [lockCount]: undefined, [lockedPages]: undefined },
    },
  ],
]

/** How often pages were locked, how many are, and how many came since, behind them or between, such as 2A. */
export function pageLockCounts(document: Document, { lastPage }: DocumentAnalysis) {
  const times = locksOf(document)
  const labels = new Set(document.order.flatMap((id) => document.paragraphs[id]?.lockedPage ?? []))
  const locked = times > 0 ? Math.min(labels.size, lastPage + 1) : 0
  return { times, locked, unlocked: lastPage + 1 - locked }
}
