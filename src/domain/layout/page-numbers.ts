import {
  compareSceneNumbers,
  type Document,
  formatSceneNumber,
  parseSceneNumber,
  type SceneNumber,
  sceneNumberBetween,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { placePast } from '#domain/sorted'
import type { DocumentAnalysis } from './analysis'
import type { Place } from './page-flow'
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
  /**
   * Pages that once stood between the one before and this. Whoever has them finds their numbers on what stands there
   * now, so that nobody keeps them.
   */
  gone?: readonly SceneNumber[]
  /** The same behind the last one, of which only the end counts. */
  end?: SceneNumber
}

/** What a page was locked as, without the numbers that it bears for others. */
export const lastOfRange = ({ omittedCount = 0, prefix: _first, ...number }: SceneNumber): SceneNumber =>
  omittedCount > 0 ? { ...number, number: (number.number ?? 0) + omittedCount } : number

/** "45-46", and "12A-13" where letters are among them. */
const rangeOf = (first: SceneNumber, last: SceneNumber): SceneNumber =>
  first.suffix || last.suffix
    ? { ...last, prefix: `${formatSceneNumber(first)}-` }
    : { ...first, omittedCount: (last.number ?? 0) - (first.number ?? 0) }

/** Nothing has more. Whoever opens a script with a page that says to be a later one would wait for all before it. */
const mostPages = 10_000

function wholeNumbers(labels: readonly string[]): string[] {
  const pages = labels.map((label) => Number.parseInt(label, 10)).filter((page) => page <= mostPages)
  return Array.from({ length: pages.reduce((last, page) => Math.max(last, page), 0) }, (_, page) => String(page + 1))
}

/** All that were ever locked, with those that are locked now. */
export const everLocked = (labels: readonly string[], before: readonly string[] = []): string[] =>
  [...new Set([...wholeNumbers([...before, ...labels]), ...before, ...labels])].sort((a, b) =>
    compareSceneNumbers(parseSceneNumber(a), parseSceneNumber(b)),
  )

/** The numbers of locked pages by the labels that stand in the script, and those that are gone around them. */
function lockedNumbers(
  labels: readonly string[],
  { pages = wholeNumbers(labels) }: NonNullable<Document['pageLock']>,
): Omit<LockedPage, 'id'>[] {
  const numbers = labels.map(numberOfLabel)
  const present = new Set(labels)
  const allGone = pages
    .filter((label) => !present.has(label))
    .map(numberOfLabel)
    .sort(compareSceneNumbers)
  return numbers.map((number, index) => {
    const before = numbers[index - 1]
    const from = before ? placePast(allGone, (own) => compareSceneNumbers(before, own) < 0) : 0
    const gone = allGone.slice(
      from,
      placePast(allGone, (own) => compareSceneNumbers(number, own) < 0),
    )
    const end = index < numbers.length - 1 ? undefined : allGone.at(-1)
    const isLast = end && compareSceneNumbers(number, end) < 0
    return { number, ...(gone.length > 0 && { gone }), ...(isLast && { end }) }
  })
}

const noLocks: readonly LockedPage[] = []

/**
 * The locked pages in order. A second paragraph with the same label, as a cut leaves behind, begins no page. A heading
 * that was written in front of a page's first line opens the page. What stands before all others is page 1, whatever
 * became of the line that began it.
 */
export function lockedPages(rows: readonly Row[], { pageLock }: Pick<Document, 'pageLock'>): readonly LockedPage[] {
  if (!pageLock?.lockCount) return noLocks
  const starts = new Map<string, Id>()
  rows.forEach(({ paragraph: { lockedPage } }, index) => {
    if (!lockedPage || starts.has(lockedPage)) return
    let first = starts.size > 0 || lockedPage !== '1' ? index : 0
    while (first > 0 && !rows[first]!.beginsPage && opensNext(rows[first - 1]!)) first--
    if (first > 0 && starts.size === 0) starts.set('1', rows[0]!.paragraph.id)
    starts.set(lockedPage, rows[first]!.paragraph.id)
  })
  const ids = [...starts.values()]
  return lockedNumbers([...starts.keys()], pageLock).map((page, index) => ({ id: ids[index]!, ...page }))
}

/** What stands for an omitted scene stays on the page where that began. */
const opensNext = ({ staysWithNext, paragraph }: Row) => staysWithNext && !paragraph.lockedPage && !paragraph.omitted

/** Pages that came in later get letters behind the number of the locked one before, so that no locked page changes its own. */
function ownNumber(locks: readonly LockedPage[], lock: number, sinceLock: number): SceneNumber {
  const { number, end = number } = locks[lock]!
  return sinceLock === 0
    ? number
    : { ...sceneNumberBetween(end, locks[lock + 1]?.number, sinceLock - 1), increment: true }
}

/** The number of a page by the locked page before it, with those of pages that are gone since the page before. */
export function pageNumber(
  locks: readonly LockedPage[],
  { page, lock, sinceLock, between }: Pick<Place, 'page' | 'lock' | 'sinceLock' | 'between'>,
): SceneNumber {
  if (!locks[lock]) return { number: page, increment: true }
  const isLocked = sinceLock === 0
  const number = ownNumber(locks, lock, sinceLock)
  const { gone, end } = (isLocked ? locks[lock] : locks[lock + 1]) ?? {}
  const last = isLocked ? end : undefined
  if (!gone && !last) return number
  const [lockBefore, since] = isLocked ? [lock - 1, between] : [lock, sinceLock - 1]
  const before = lockBefore < 0 ? undefined : ownNumber(locks, lockBefore, since)
  const first = gone?.find((own) => !before || compareSceneNumbers(before, own) < 0)
  const isRange = first && compareSceneNumbers(first, number) < 0
  return isRange || last ? rangeOf(isRange ? first : number, last ?? number) : number
}

/** What is printed on a page. */
export function pageLabel({ firstPage, pageStarts, paragraphs }: DocumentAnalysis, page: number): string {
  if (page === 0) return formatSceneNumber(firstPage)
  const breaks = paragraphs.get(pageStarts[page] ?? '')?.pageBreaks
  const number = breaks?.find(({ nextPage }) => nextPage === page)?.nextPageNumber
  return formatSceneNumber(number ?? { number: page, increment: true })
}

/** The whole numbers that a label names: "45-46" both, "12A" only 12. */
export function numbersOnLabel(label: string): readonly [first: number, last: number] {
  const numbers = label.split('-').map((number) => Number.parseInt(number, 10))
  return [numbers[0]!, numbers.at(-1)!]
}

/** What the last page is counted as: "34", also where pages between others have made it the 36th. */
export const lastPageNumber = (analysis: DocumentAnalysis): number =>
  numbersOnLabel(pageLabel(analysis, analysis.lastPage))[1]

/** The place of the page that bears a number, or of the last one. */
export function pageOfNumber(analysis: DocumentAnalysis, number: number): number {
  const page = analysis.pageStarts.findIndex((_, own) => numbersOnLabel(pageLabel(analysis, own))[1] >= number)
  return page < 0 ? analysis.lastPage : page
}
