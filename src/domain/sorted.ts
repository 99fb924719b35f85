/** Where the first item stands that is past a place of a sorted list; its length where none is. */
export function placePast<T>(sorted: readonly T[], isPast: (item: T) => boolean): number {
  let low = 0
  let high = sorted.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (isPast(sorted[middle]!)) high = middle
    else low = middle + 1
  }
  return low
}
