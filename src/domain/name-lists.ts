type NameList = readonly string[] | undefined

/** No list at all reads as an empty one. Numbers are no names: a size or a place has a fixed length. */
export const isNameList = (value: unknown): value is NameList =>
  value === undefined || (Array.isArray(value) && value.every((item) => typeof item === 'string'))

/**
 * What two writers made of one list at once: whatever either of them took out is gone, whatever either put in is there,
 * in the order of the second. The first one's new names stand behind those that they stood behind.
 */
export function mergeNameLists(old: NameList = [], first: NameList = [], second: NameList = []): NameList {
  const merged = second.filter((name) => first.includes(name) || !old.includes(name))
  first.forEach((name, index) => {
    if (old.includes(name) || merged.includes(name)) return
    const before = new Set(first.slice(0, index))
    merged.splice(merged.findLastIndex((other) => before.has(other)) + 1, 0, name)
  })
  return merged.length > 0 ? merged : undefined
}
