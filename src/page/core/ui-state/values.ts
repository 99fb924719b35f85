import { keyText, valueAt } from '#domain/paths'
import { anyPlace, dissoc, set } from '../places'
import { defineEvents, defineSubscriptions } from '../registries'
import type { AppDb, UiValues } from '../types'
import { valuePath } from './keys'

/** A declared key, alone or followed by what tells several of its kind apart. */
export type UiValueKey<K extends keyof UiValues = keyof UiValues> = K | readonly [K, ...string[]]

type ValueParams = {
  [K in keyof UiValues]: { key: UiValueKey<K>; value?: UiValues[K]; sensitive?: boolean }
}[keyof UiValues]

declare module '../types' {
  /** Typed texts, chosen tabs, sort orders, options of a dialog: key → type of the value. */
  interface UiValues {
    'loader-message': string
  }
  interface UiState {
    values?: Readonly<Record<string, unknown>>
  }
  interface Subscriptions {
    'ui-value': (key: UiValueKey) => UiValues[keyof UiValues] | undefined
  }
  interface Events {
    /** Without a value the key is removed. `sensitive`: the value must not be recorded. */
    'set-ui-value': ValueParams
  }
}

export const uiValue = <K extends keyof UiValues>(db: AppDb, key: UiValueKey<K>) =>
  valueAt(db, valuePath(key)) as UiValues[K] | undefined

export const toggled = (items: ReadonlySet<unknown> | undefined, item: unknown): Set<unknown> => {
  const next = new Set(items)
  if (!next.delete(item)) next.add(item)
  return next
}

export const events = defineEvents({
  'set-ui-value': (_context, { key, value }) => ({
    dbUpdates: [value === undefined ? dissoc(['ui', 'values'], keyText(key)) : set(valuePath(key), value)],
  }),
})

export const subscriptions = defineSubscriptions({ 'ui-value': (key) => anyPlace(valuePath(key)) })
