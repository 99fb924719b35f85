/** Two operations made on the same state, each rewritten to follow the other. */
export type TransformPair<T> = (first: T, second: T) => readonly [first: readonly T[], second: readonly T[]]

/**
 * Two lists made on the same state, each rewritten to follow the whole other one. If every pair leads to one state
 * both ways, so do the lists.
 */
export function transformLists<T>(
  first: readonly T[],
  second: readonly T[],
  pair: TransformPair<T>,
): readonly [first: readonly T[], second: readonly T[]] {
  if (first.length === 0 || second.length === 0) return [first, second]
  if (first.length === 1 && second.length === 1) return pair(first[0]!, second[0]!)
  let rest = first
  const rewritten: T[] = []
  for (const op of second) {
    const [nextRest, follows] = transformOne(rest, op, pair)
    rest = nextRest
    rewritten.push(...follows)
  }
  return [rest, rewritten]
}

function transformOne<T>(
  list: readonly T[],
  op: T,
  pair: TransformPair<T>,
): readonly [list: readonly T[], op: readonly T[]] {
  let moving: readonly T[] = [op]
  const rewritten: T[] = []
  for (const applied of list) {
    const [after, next] = transformLists([applied], moving, pair)
    rewritten.push(...after)
    moving = next
  }
  return [rewritten, moving]
}
