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
  /** What is printed where pages before it are gone: their numbers, too, so that nobody keeps them. */
  range?: SceneNumber
}

/** The number that a page was locked with, without those that it bears for others. */
export const lastOfRange = ({ omittedCount = 0, ...number }: SceneNumber): SceneNumber =>
  omittedCount > 0 ? { ...number, number: (number.number ?? 0) + omittedCount } : number

function withGonePages(number: SceneNumber, before: SceneNumber | undefined): Pick<LockedPage, 'range'> {
  const first = (before?.number ?? -1) + 1
  const omittedCount = (number.number ?? 0) - first
  return omittedCount > 0 && !number.suffix && !before?.unreadable
    ? { range: { number: first, omittedCount, increment: true } }
    : {}
}

const noLocks: readonly LockedPage[] = []

/**
 * The locked pages in order. A second paragraph with the same label, as a cut leaves behind, begins no page. A heading
 * that was written in front of a page's first line opens the page, as all does that was written in front of page 1.
 */
export function lockedPages(rows: readonly Row[], { pageLock }: Pick<Document, 'pageLock'>): readonly LockedPage[] {
  if (!pageLock?.lockCount) return noLocks
  const labels = new Set<string>()
  const pages: LockedPage[] = []
  rows.forEach(({ paragraph: { lockedPage } }, index) => {
    if (!lockedPage || labels.has(lockedPage)) return
    const number = numberOfLabel(lockedPage)
    const before = pages.at(-1)?.number
    let first = before || number.number !== 0 ? index : 0
    while (first > 0 && !rows[first]!.beginsPage && opensNext(rows[first - 1]!)) first--
    // What stands before the first locked page is a page of its own.
    const gone = before || first === 0 ? withGonePages(number, before) : {}
    pages.push({ id: rows[first]!.paragraph.id, number, ...gone })
    labels.add(lockedPage)
  })
  return pages
}

/** What stands for an omitted scene stays on the page where that began. */
const opensNext = ({ staysWithNext, paragraph }: Row) => staysWithNext && !paragraph.lockedPage && !paragraph.omitted

/**
 * The number of a page by the locked page before it: pages that came in later get letters behind that one's number, so
 * that no locked page changes its own.
 */
export function pageNumber(
  locks: readonly LockedPage[],
  place: { page: number; lock: number; sinceLock: number },
): SceneNumber {
  const { page, lock, sinceLock } = place
  const last = locks[lock]
  if (!last) return { number: page, increment: true }
  if (sinceLock === 0) return last.range ?? last.number
  return { ...sceneNumberBetween(last.number, locks[lock + 1]?.number, sinceLock - 1), increment: true }
}

/** The number of the first page; the others count on from it. */
export function startPageNumber({ pageLock, order, paragraphs }: Document): SceneNumber {
  const label = pageLock?.lockCount && order[0] ? paragraphs[order[0]]?.lockedPage : undefined
  const number = label && numberOfLabel(label)
  return number ? (withGonePages(number, undefined).range ?? number) : { number: 0, increment: true }
}

/** What is printed on a page. */
export function pageLabel({ pageStarts, paragraphs }: DocumentAnalysis, page: number): string {
  const breaks = paragraphs.get(pageStarts[page] ?? '')?.pageBreaks
  const number = breaks?.find(({ nextPage }) => nextPage === page)?.nextPageNumber
  return formatSceneNumber(number ?? { number: page, increment: true })
}

/** What the last page is counted as: "34", also where pages between others have made it the 36th. */
export const lastPageNumber = (analysis: DocumentAnalysis): number =>
  Number.parseInt(pageLabel(analysis, analysis.lastPage).split('-').at(-1)!, 10)

/** The place of the page that bears a number, or of the last one before it. */
export function pageOfNumber(analysis: DocumentAnalysis, number: number): number {
  const labels = analysis.pageStarts.map((_, page) => pageLabel(analysis, page))
  const page = labels.indexOf(String(number))
  return page < 0 ? labels.findLastIndex((label) => Number.parseInt(label, 10) <= number) : page
}
