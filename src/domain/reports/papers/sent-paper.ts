import type { Day, Id } from '#domain/ids'

/** What people hold. */
export interface SentPaper {
  id?: Id
  kind: string
  date?: Day
  /** Its shooting day, and the same on the boards that this one was copied from. */
  dayIds?: readonly Id[]
  boardId?: Id
  /** Boards that go on beside its own, such as a second unit's, and all whose place they took. */
  otherBoardIds?: readonly Id[]
  /** Papers of days that are gone: whoever has one is told so with this one. */
  endedIds?: readonly Id[]
}

/**
 * Whether an earlier paper is of the same day, whatever date that has by now, or of one that had the date before it was
 * moved or deleted.
 */
export function replacesPaper(paper: SentPaper, earlier: SentPaper): boolean {
  if (paper.kind !== earlier.kind || paper.otherBoardIds?.includes(earlier.boardId ?? '')) return false
  if (paper.dayIds?.some((id) => earlier.dayIds?.includes(id))) return true
  const areOfAllDays = !paper.dayIds && !earlier.dayIds
  return paper.date === earlier.date && (paper.date !== undefined || areOfAllDays)
}

/** Whether an earlier paper says nothing any more to whoever gets this one. */
export const endsPaper = (paper: SentPaper, earlier: SentPaper): boolean =>
  replacesPaper(paper, earlier) || (earlier.id !== undefined && paper.endedIds?.includes(earlier.id) === true)

/** Of the papers that somebody has, the newest first, those that count until this one comes. */
export const replacedPapers = <T extends SentPaper>(paper: SentPaper, had: readonly T[]): T[] =>
  had.filter((each, age) => endsPaper(paper, each) && !had.slice(0, age).some((later) => endsPaper(later, each)))

/** Higher than that of each paper whose place it takes; of these, the newest comes first. */
export function versionOfPaper(paper: SentPaper, earlier: readonly SentPaper[]): number {
  const known: [SentPaper, version: number][] = []
  const next = (one: SentPaper) =>
    1 + Math.max(0, ...known.flatMap(([each, version]) => (replacesPaper(one, each) ? version : [])))
  for (const each of earlier.toReversed()) known.push([each, next(each)])
  return next(paper)
}
