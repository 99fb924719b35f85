import type { Day, Id } from '#domain/ids'

/** What people hold. */
export interface SentPaper {
  kind: string
  date?: Day
  /** Its shooting day, and the same on the boards that this one was copied from. */
  dayIds?: readonly Id[]
  /** What other boards shoot on the same date, such as a second unit's. */
  sameDateIds?: readonly Id[]
}

const meet = (ids: readonly Id[], others: readonly Id[]) => ids.some((id) => others.includes(id))

/**
 * Whether an earlier paper is of the same day, whatever date that has by now, or of one that had the date before it was
 * moved or deleted. Older papers only know their dates.
 */
export function replacesPaper(paper: SentPaper, earlier: SentPaper): boolean {
  if (paper.kind !== earlier.kind) return false
  const hasItsDate = paper.date === earlier.date
  if (paper.dayIds && earlier.dayIds)
    return (
      meet(paper.dayIds, earlier.dayIds) ||
      (hasItsDate && paper.date !== undefined && !!paper.sameDateIds && !meet(paper.sameDateIds, earlier.dayIds))
    )
  const isOfAllDays = !paper.dayIds && !earlier.dayIds
  return hasItsDate && (isOfAllDays || paper.date !== undefined)
}
