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
  /** What is printed where pages beside it are gone: their numbers, too, so that nobody keeps them. */
  range?: SceneNumber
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

/**
 * The numbers of locked pages by the labels that stand in the script. The page behind one that is gone bears that one's
 * number, too, and behind the last one nobody is left but the page before. `opensScript`: nothing stands before them.
 */
function lockedNumbers(
  labels: readonly string[],
  { pages = wholeNumbers(labels) }: NonNullable<Document['pageLock']>,
  opensScript: boolean,
): Omit<LockedPage, 'id'>[] {
  const numbers = labels.map(numberOfLabel)
  const present = new Set(labels)
  const gone = pages
    .filter((label) => !present.has(label))
    .map(numberOfLabel)
    .sort(compareSceneNumbers)
  if (!gone.length) return numbers.map((number) => ({ number }))
  return numbers.map((number, index) => {
    const before = numbers[index - 1]
    const next = before ? gone[placePast(gone, (own) => compareSceneNumbers(before, own) < 0)] : opensScript && gone[0]
    const first = next && compareSceneNumbers(next, number) < 0 ? next : undefined
    const last = index < numbers.length - 1 ? undefined : gone.findLast((own) => compareSceneNumbers(number, own) < 0)
    if (!first && !last) return { number }
    return { number: last ?? number, range: rangeOf(first ?? number, last ?? number) }
  })
}

const noLocks: readonly LockedPage[] = []

/**
 * The locked pages in order. A second paragraph with the same label, as a cut leaves behind, begins no page. A heading
 * that was written in front of a page's first line opens the page, as all does that was written in front of page 1.
 */
export function lockedPages(rows: readonly Row[], { pageLock }: Pick<Document, 'pageLock'>): readonly LockedPage[] {
  if (!pageLock?.lockCount) return noLocks
  const starts = new Map<string, Id>()
  let opensScript = false
  rows.forEach(({ paragraph: { lockedPage } }, index) => {
    if (!lockedPage || starts.has(lockedPage)) return
    let first = starts.size > 0 || lockedPage !== '1' ? index : 0
    while (first > 0 && !rows[first]!.beginsPage && opensNext(rows[first - 1]!)) first--
    if (first === 0) opensScript = true
    starts.set(lockedPage, rows[first]!.paragraph.id)
  })
  const ids = [...starts.values()]
  return lockedNumbers([...starts.keys()], pageLock, opensScript).map((page, index) => ({ id: ids[index]!, ...page }))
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
  const first = pageLock?.lockCount && order[0] ? paragraphs[order[0]]?.lockedPage : undefined
  if (!first) return { number: 0, increment: true }
  const labels = new Set(order.flatMap((id) => paragraphs[id]?.lockedPage ?? []))
  const [page] = lockedNumbers([...labels], pageLock!, true)
  return page!.range ?? page!.number
}

/** What is printed on a page. */
export function pageLabel({ pageStarts, paragraphs }: DocumentAnalysis, page: number): string {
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
