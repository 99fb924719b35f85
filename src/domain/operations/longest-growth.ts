/** The places of the longest row of growing numbers in a list: what may stay where it is when the rest moves. */
export function longestGrowth(numbers: readonly number[]): Set<number> {
  /** For each length, where the row of that length with the smallest end ends. */
  const ends: number[] = []
  const before: number[] = []
  numbers.forEach((number, place) => {
    let low = 0
    let high = ends.length
    while (low < high) {
      const middle = (low + high) >> 1
      if (numbers[ends[middle]!]! < number) low = middle + 1
      else high = middle
    }
    before[place] = ends[low - 1] ?? -1
    ends[low] = place
  })
  const row = new Set<number>()
  for (let place = ends.at(-1) ?? -1; place >= 0; place = before[place]!) row.add(place)
  return row
}
