/** What two lists share: so many items at the start, and so many of the others at the end. */
export interface Ends {
  head: number
  tail: number
}

/** How many items two lists have in common at the start, and how many of the others at the end. */
export function commonEnds<T>(old: readonly T[], next: readonly T[], same: (a: T, b: T) => boolean = Object.is): Ends {
  const shorter = Math.min(old.length, next.length)
  let head = 0
  while (head < shorter && same(old[head]!, next[head]!)) head++
  let tail = 0
  while (tail < shorter - head && same(old[old.length - 1 - tail]!, next[next.length - 1 - tail]!)) tail++
  return { head, tail }
}
