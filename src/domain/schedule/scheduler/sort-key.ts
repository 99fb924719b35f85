import { namesOfTime } from '#domain/document'

export interface SortedStrip {
  /** As its heading begins: "INT." */
  prefix: string
  timeOfDay: string
  minutes: number
  cast: readonly unknown[]
}

const rank = (text: string, first: string, last: string): 0 | 1 | 2 => {
  const word = text.trim().toLowerCase()
  return word === first ? 0 : word === last ? 2 : 1
}

/** Strips are sorted by the first of these that tells two apart: indoors first, by day, short ones, those with many people. */
export const stripSortKey = (
  { prefix, timeOfDay, minutes, cast }: SortedStrip,
  [group, order]: readonly [group: number, order: number] = [0, 0],
): readonly number[] => [
  group,
  order,
  rank(prefix, 'int.', 'ext.'),
  rank(namesOfTime(timeOfDay)[0]!, 'day', 'night'),
  minutes,
  -cast.length,
]

export function compareKeys(a: readonly number[], b: readonly number[]): number {
  const place = a.findIndex((value, index) => value !== b[index])
  return place < 0 ? 0 : a[place]! - b[place]!
}
