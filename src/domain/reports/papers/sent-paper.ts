import type { Day, Id } from '#domain/ids'

/** What people hold. */
export interface SentPaper {
  kind: string
  date?: Day
  /** Its shooting day, and the same on the boards that this one was copied from. */
  dayIds?: readonly Id[]
}

/** Both are of one day, whatever date it has by now. Older ones only know their dates. */
export function isSamePaper(one: SentPaper, other: SentPaper): boolean {
  if (one.kind !== other.kind) return false
  if (one.dayIds && other.dayIds) return one.dayIds.some((id) => other.dayIds!.includes(id))
  const isOfAllDays = !one.dayIds && !other.dayIds
  return one.date === other.date && (isOfAllDays || one.date !== undefined)
}
