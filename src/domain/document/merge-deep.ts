const isMap = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype

/**
 * One map out of two, key by key; where both hold a map, these are merged the same way, anything else of the later one
 * replaces the earlier. Lists and sets are values, not maps.
 */
export function mergeDeep<A extends object, B extends object>(base: A, over: B): A & B {
  const merged = { ...base } as Record<string, unknown>
  for (const [key, value] of Object.entries(over)) {
    const old = merged[key]
    merged[key] = isMap(old) && isMap(value) ? mergeDeep(old, value) : value
  }
  return merged as A & B
}
