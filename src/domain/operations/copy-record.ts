type Fields = Record<string, unknown>

/** From here on it costs less to copy a record by a list of its keys, if that list is at hand. */
const many = 500

/** The keys of large records. Asking a record for them takes longer than copying all its values. */
const keysOfLarge = new WeakMap<object, readonly string[]>()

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
  return copy
}

export function setKey(copy: Fields, key: string, value: unknown): void {
  const keys = keysOfLarge.get(copy)
  if (keys && !(key in copy)) keysOfLarge.set(copy, [...keys, key])
  copy[key] = value
}

export function deleteKey(copy: Fields, key: string): void {
  keysOfLarge.delete(copy)
  delete copy[key]
}
