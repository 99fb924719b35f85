import { updateAt } from '#domain/paths'
import type { Changes } from '#protocol'
import type { Shape } from '#protocol/shape'
import { checked, Refusal } from './refusal'

/** The fields of a record that may be changed by path; forgetting one does not compile. */
export const fieldsOf = <T>(fields: { [K in keyof Required<T>]: true }): ReadonlySet<string> =>
  new Set(Object.keys(fields))

const without = (record: object, key: string) =>
  Object.fromEntries(Object.entries(record).filter(([field]) => field !== key))

/** The record with each value put at its path, if it still has its shape; `undefined` takes the field away. */
export function applyChanges<T extends object>(
  record: T,
  changes: Changes,
  fields: ReadonlySet<string>,
  shape: Shape<T>,
): T {
  const changed = changes.reduce<T>((result, [path, value]) => {
    const [field] = path
    if (field === undefined || !fields.has(field)) {
      throw new Refusal('bad-request', `"${path.join('.')}" can't be changed.`)
    }
    if (value !== undefined) return updateAt(result, path, () => value)
    return updateAt(result, path.slice(0, -1), (old) => old && without(old as object, path.at(-1)!))
  }, record)
  return checked(shape, changed)
}
