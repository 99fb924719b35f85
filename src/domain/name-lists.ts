type NameList = readonly string[] | undefined

/** No list at all reads as an empty one. Numbers are no names: a size or a place has a fixed length. */
export const isNameList = (value: unknown): value is NameList =>
  value === undefined || (Array.isArray(value) && value.every((item) => typeof item === 'string'))

/**
 * What two writers made of one list at once: whatever either of them took out is gone, whatever either put in is there,
 * in the order of the second. The first one's new names stand behind those that they stood behind.
 */
export function mergeNameLists(old: NameList = [], first: NameList = [], second: NameList = []): NameList {
  const [before, others] = [new Set(old), new Set(first)]
  const kept = second.filter((name) => others.has(name) || !before.has(name))
  const placeOf = new Map(kept.map((name, index) => [name, index + 1]))
  const added: string[][] = [...kept, ''].map(() => [])
  let place = 0
  for (const name of others) {
    place = Math.max(place, placeOf.get(name) ?? 0)
    if (!placeOf.has(name) && !before.has(name)) added[place]!.push(name)
  }
  const merged = added.flatMap((names, index) => (index > 0 ? [kept[index - 1]!, ...names] : names))
  return merged.length > 0 ? merged : undefined
}
