/**
 * Compares versions of one to three parts by number, a missing part counting as zero.
 */
const pattern = /^(\d+)(?:\.(\d*))?(?:\.(\d*))?$/

const partsOf = (version: unknown): number[] | undefined =>
  typeof version === 'string'
    ? pattern
        .exec(version)
        ?.slice(1)
        .map((part) => Number(part ?? 0))
    : undefined

/** Nothing where one of them is no version. */
export function isOlder(one: unknown, other: unknown): boolean | undefined {
  const [a, b] = [partsOf(one), partsOf(other)]
  if (!a || !b) return undefined
  // For '1.9' and '1.10' the second place decides, 9 < 10; equal versions give -1, hence false.
  const place = a.findIndex((part, index) => part !== b[index])
  return place >= 0 && a[place]! < b[place]!
}
