import { placePast } from '#domain/sorted'

/** The places of the longest row of growing numbers in a list: what may stay where it is when the rest moves. */
export function longestGrowth(numbers: readonly number[]): Set<number> {
  /** For each length, where the row of that length with the smallest end ends. */
  const ends: number[] = []
  const before: number[] = []
  numbers.forEach((number, place) => {
    const length = placePast(ends, (end) => numbers[end]! >= number)
    before[place] = ends[length - 1] ?? -1
    ends[length] = place
  })
  const row = new Set<number>()
  for (let place = ends.at(-1) ?? -1; place >= 0; place = before[place]!) row.add(place)
  return row
}
