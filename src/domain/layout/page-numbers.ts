import {
  type Document,
  formatSceneNumber,
  parseSceneNumber,
  type SceneNumber,
  sceneNumberBetween,
} from '#domain/document'
import type { Id } from '#domain/ids'
import type { DocumentAnalysis } from './analysis'
import type { Row } from './row'

/** Page numbers are kept as their pages are counted, from 0; printed they are one higher. */
const numberOfLabel = (label: string): SceneNumber => {
  const own = parseSceneNumber(label)
  return own.number === undefined ? own : { ...own, number: own.number - 1, increment: true }
}

/** A page whose number is settled, and the paragraph that begins it. */
export interface LockedPage {
  id: Id
  number: SceneNumber
}

const noLocks: readonly LockedPage[] = []

/** The locked pages in order. A second paragraph with the same label, as a cut leaves behind, begins no page. */
export function lockedPages(rows: readonly Row[], { pageLock }: Pick<Document, 'pageLock'>): readonly LockedPage[] {
  if (!pageLock?.lockCount) return noLocks
  let last: string | undefined
  return rows.flatMap(({ paragraph: { id, lockedPage } }) => {
    if (!lockedPage || lockedPage === last) return []
    last = lockedPage
    return [{ id, number: numberOfLabel(lockedPage) }]
  })
}

/**
 * The number of a page by the locked page before it: pages that came in later get letters behind that one's number, so
 * that no locked page changes its own.
 */
export function pageNumber(
  locks: readonly LockedPage[],
  place: { page: number; lock: number; sinceLock: number },
): SceneNumber {
  const { page, lock, sinceLock } = place
  const last = locks[lock]?.number
  if (!last) return { number: page, increment: true }
  if (sinceLock === 0) return last
  return { ...sceneNumberBetween(last, locks[lock + 1]?.number, sinceLock - 1), increment: true }
}

/** The number of the first page; the others count on from it. */
export function startPageNumber({ pageLock, order, paragraphs }: Document): SceneNumber {
  const label = pageLock?.lockCount && order[0] ? paragraphs[order[0]]?.lockedPage : undefined
  return label ? numberOfLabel(label) : { number: 0, increment: true }
}

/** What is printed on a page. */
export function pageLabel({ pageStarts, paragraphs }: DocumentAnalysis, page: number): string {
  const breaks = paragraphs.get(pageStarts[page] ?? '')?.pageBreaks
  const number = breaks?.find(({ nextPage }) => nextPage === page)?.nextPageNumber
  return formatSceneNumber(number ?? { number: page, increment: true })
}

/** What the last page is counted as: "34", also where pages between others have made it the 36th. */
export const lastPageNumber = (analysis: DocumentAnalysis): number =>
  Number.parseInt(pageLabel(analysis, analysis.lastPage), 10)

/** The place of the page that bears a number, or of the last one before it. */
export function pageOfNumber(analysis: DocumentAnalysis, number: number): number {
  const labels = analysis.pageStarts.map((_, page) => pageLabel(analysis, page))
  const page = labels.indexOf(String(number))
  return page < 0 ? labels.findLastIndex((label) => Number.parseInt(label, 10) <= number) : page
}
