import { equal } from '#domain/equal'

/** Facts derived from a schedule. Under some of its keys stands an entry for each entity. */
export type Index = Readonly<Record<string, unknown>>

const keysOf = (a: Index, b: Index) => new Set([...Object.keys(a), ...Object.keys(b)])

function changes(next: Index, last: Index): Index {
  const changed = [...keysOf(next, last)].filter((key) => !equal(next[key], last[key]))
  return Object.fromEntries(changed.map((key) => [key, next[key]]))
}

const entries = (value: unknown) => (value ?? {}) as Index

/**
 * What has to be told to somebody who knows the last index: values that changed, as a whole, and of those under
 * `entityKeys` only the entities that did. What is gone is there without a value.
 */
export function indexDiff(next: Index, last: Index, entityKeys: ReadonlySet<string>): Index {
  const diff = Object.entries(changes(next, last)).map(([key, value]) => [
    key,
    value !== undefined && entityKeys.has(key) ? changes(entries(value), entries(last[key])) : value,
  ])
  return Object.fromEntries(diff)
}

const replaced = (index: Index, diff: Index): Index =>
  Object.fromEntries(Object.entries({ ...index, ...diff }).filter(([, value]) => value !== undefined))

/** The next index, for whoever has the last one and was told the difference. Waits for the schedule. */
export function applyIndexDiff(last: Index, diff: Index, entityKeys: ReadonlySet<string>): Index {
  const values = Object.entries(diff).map(([key, value]) => [
    key,
    value !== undefined && entityKeys.has(key) ? replaced(entries(last[key]), entries(value)) : value,
  ])
  return replaced(last, Object.fromEntries(values))
}
