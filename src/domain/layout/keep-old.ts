import { equal } from '#domain/equal'

/** The new value, or the old one where that says the same, so that nobody takes it for a change. */
export const keepOld = <T>(old: T | undefined, next: T): T => (old !== undefined && equal(old, next) ? old : next)

/** The same for a map and for everything in it. */
export function keepOldValues<T>(
  old: Readonly<Record<string, T>> | undefined,
  next: Readonly<Record<string, T>>,
): Readonly<Record<string, T>> {
  if (!old) return next
  const keys = Object.keys(next)
  const kept = Object.fromEntries(keys.map((key) => [key, keepOld(old[key], next[key]!)]))
  return keys.length === Object.keys(old).length && keys.every((key) => kept[key] === old[key]) ? old : kept
}
