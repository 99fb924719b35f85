import type { Time } from '#domain/ids'

/** Name, seconds in one, and from how many seconds on the next unit tells it better. */
const units = [
  ['minute', 60, 3_600],
  ['hour', 3_600, 86_400],
  ['day', 86_400, 1_209_600],
  ['week', 604_800, 2_629_743],
  ['month', 2_629_743, 31_556_926],
  ['year', 31_556_926, Number.POSITIVE_INFINITY],
] as const

/** "3 hours ago"; the first minute is "just now". */
export function timeAgo(time: Time, now: Time = Date.now()): string {
  const seconds = Math.floor((now - time) / 1000)
  if (seconds < 61) return 'just now'
  const [name, size] = units.find(([, , limit]) => seconds < limit)!
  const count = Math.floor(seconds / size)
  return `${count} ${name}${count > 1 ? 's' : ''} ago`
}
