type Fields = Record<string, unknown>

/** From here on it costs less to copy a record by a list of its keys, if that list is at hand. */
const many = 500

/** The keys of large records. Asking a record for them takes longer than copying all its values. */
const keysOfLarge = new WeakMap<object, readonly string[]>()

/** Such a list belongs to the copy that it grows with, until that is copied itself. */
const growsWith = new WeakMap<readonly string[], object>()

/** What a copy says otherwise than the large record that it was made of. */
const changes = new WeakMap<object, { of: WeakRef<object>; keys: Set<string> }>()

/** From here on it costs less to compare all of them. */
const mostSteps = 20

/** The keys whose values can differ between two versions of a record; nothing where that isn't known. */
export function changedKeys(before: object, after: object): ReadonlySet<string> | undefined {
  const keys = new Set<string>()
  let version: object | undefined = after
  for (let step = 0; version && step < mostSteps; step++) {
    if (version === before) return keys
    const change = changes.get(version)
    for (const key of change?.keys ?? []) keys.add(key)
    version = change?.of.deref()
  }
  return undefined
}

function isLarge(record: Fields): boolean {
  let count = 0
  for (const _key in record) if (++count > many) return true
  return false
}

/**
 * A copy to be changed with `setKey` and `deleteKey`. A document has one paragraph map with an entry for each of its
 * thousands of paragraphs, and every key press makes a new one: this is most of what a key press costs.
 */
export function copyRecord(record: Fields): Fields {
  const keys = keysOfLarge.get(record) ?? (isLarge(record) ? Object.keys(record) : undefined)
  if (!keys) return { ...record }
  const copy: Fields = {}
  for (const key of keys) copy[key] = record[key]
  keysOfLarge.set(record, keys)
  keysOfLarge.set(copy, keys)
  growsWith.delete(keys)
  changes.set(copy, { of: new WeakRef(record), keys: new Set() })
  return copy
}

export function setKey(copy: Fields, key: string, value: unknown): void {
  const keys = keysOfLarge.get(copy)
  if (keys && !(key in copy)) {
    if (growsWith.get(keys) === copy) (keys as string[]).push(key)
    else {
      const longer = [...keys, key]
      keysOfLarge.set(copy, longer)
      growsWith.set(longer, copy)
    }
  }
  changes.get(copy)?.keys.add(key)
  copy[key] = value
}

export function deleteKey(copy: Fields, key: string): void {
  keysOfLarge.delete(copy)
  changes.get(copy)?.keys.add(key)
  delete copy[key]
}
