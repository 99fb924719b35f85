import { Draft, dissoc, set, textTogether } from '#domain/operations'
import { type Path, valueAt } from '#domain/paths'
import { type Changes, encode, type Id } from '#protocol'
import { matches, object, type Shape } from '#protocol/shape'
import type { Services } from './context'
import { checked, invalid, Refusal } from './refusal'
import type { Condition } from './store/columns'
import type { Tables } from './store/rows'

/** The fields of a record that may be changed by path; forgetting one does not compile. */
export const fieldsOf = <T>(fields: { [K in keyof Required<T>]: true }): ReadonlySet<string> =>
  new Set(Object.keys(fields))

/** As much room as the settings of one record get, written out. */
const room = 1_000_000

/** The record, if it isn't so large that everybody who opens the desk would wait for it. */
export function fitting<T extends object>(record: T): T {
  if (encode(record).length > room) throw invalid('There is no more room for settings.')
  return record
}

/** Where all records of a list are read at once, those that are much longer than usual share a room. */
const unusual = 20_000
const sharedRoom = 2_000_000

/** The record, if it isn't too large together with the others of its list. */
export function fittingAmong<R extends object, T extends keyof Tables, const S extends string>(
  { store }: Pick<Services, 'store'>,
  [table, column]: [T, keyof Tables[T] & string],
  others: Condition<T, S>,
  ids: readonly Id[],
  record: R,
): R {
  const length = Buffer.byteLength(encode(record))
  if (length > unusual && length + store.bytesOfLong(table, column, unusual, others, ...ids) > sharedRoom)
    throw invalid('There is no more room for this.')
  return record
}

/** Lists and sets are replaced whole; a path that leads into one would make something else of it. */
function staysRecord(record: object, path: Path): boolean {
  return path.slice(0, -1).every((_, index) => {
    const inner = valueAt(record, path.slice(0, index + 1))
    return inner === undefined || matches(object, inner)
  })
}

/** What is written where others may have written since it was read. */
function withOthers(now: unknown, value: unknown, read: string | undefined): unknown {
  // An empty text may be none.
  const text = now ?? ''
  const areTexts = read !== undefined && typeof text === 'string' && typeof value === 'string'
  return areTexts && text !== read ? textTogether(read, text, value) : value
}

/** The record with each value put at its path, if it still has its shape; `undefined` takes the field away. */
export function applyChanges<T extends object>(
  record: T,
  changes: Changes,
  fields: ReadonlySet<string>,
  shape: Shape<T>,
): T {
  const draft = new Draft(record)
  for (const [path, wanted, read] of changes) {
    const [field] = path
    if (field === undefined || !fields.has(field)) {
      throw new Refusal('bad-request', `"${path.join('.')}" can't be changed.`)
    }
    if (!staysRecord(draft.value, path))
      throw new Refusal('bad-request', `"${path.join('.')}" leads into a single value.`)
    const value = withOthers(valueAt(draft.value, path), wanted, read)
    draft.apply(value === undefined ? dissoc(path.slice(0, -1), path.at(-1)!) : set(path, value))
  }
  return fitting(checked(shape, draft.value))
}
