/** Two operations made on the same state, each rewritten to follow the other. */
export type TransformPair<T> = (first: T, second: T) => Rewritten<T>
type Rewritten<T> = readonly [first: readonly T[], second: readonly T[]]

const deepest = 30

/**
 * Two lists made on the same state, each rewritten to follow the whole other one. If every pair leads to one state
 * both ways, so do the lists.
 *
 * What a pair is rewritten to can clash again, and in rare cases this goes round in circles. `untangle` then has to
 * answer for the few operations that are left.
 */
export function transformLists<T>(
  first: readonly T[],
  second: readonly T[],
  pair: TransformPair<T>,
  untangle?: (first: readonly T[], second: readonly T[]) => Rewritten<T>,
  depth = 0,
): Rewritten<T> {
  if (first.length === 0 || second.length === 0) return [first, second]
  if (first.length === 1 && second.length === 1) return pair(first[0]!, second[0]!)
  if (untangle && depth > deepest) return untangle(first, second)
  let rest = first
  const rewritten: T[] = []
  for (const op of second) {
    let moving: readonly T[] = [op]
    const passed: T[] = []
    for (const applied of rest) {
      const [after, next] = transformLists([applied], moving, pair, untangle, depth + 1)
      passed.push(...after)
      moving = next
    }
    rest = passed
    rewritten.push(...moving)
  }
  return [rest, rewritten]
}
