/** How many items two lists have in common at the start, and how many of the others at the end. */
export function commonEnds<T>(
  old: readonly T[],
  next: readonly T[],
  same: (a: T, b: T) => boolean = Object.is,
): { head: number; tail: number } {
  const shorter = Math.min(old.length, next.length)
  let head = 0
  while (head < shorter && same(old[head]!, next[head]!)) head++
  let tail = 0
  while (tail < shorter - head && same(old[old.length - 1 - tail]!, next[next.length - 1 - tail]!)) tail++
  return { head, tail }
}
