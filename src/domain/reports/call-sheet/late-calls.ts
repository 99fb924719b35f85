import { readClock } from '#domain/schedule'

/** What somebody has to be there for. Minutes count from the midnight before the day, also where it goes on behind the next. */
export interface FirstScene {
  scene: string
  start: number
  dayStart: number
}

/** Nobody is called longer than this before the day begins: an earlier hour is one of the night behind it. */
const longestBefore = 8 * 60
const wholeDay = 24 * 60

/** What is no time, such as "per AD", is never late. */
export function comesLate(call: string, { start, dayStart }: FirstScene): boolean {
  const read = readClock(call)
  if (read === 'unreadable' || read.value === undefined) return false
  const earliest = dayStart - longestBefore
  return (read.value - earliest + wholeDay) % wholeDay > start - earliest
}
