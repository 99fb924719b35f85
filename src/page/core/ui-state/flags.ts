import { keyText, valueAt } from '#domain/paths'
import { dissoc, set } from '../places'
import { defineEvents, defineSubscriptions } from '../registries'
import type { AppDb } from '../types'
import { flagPath, type UiKey } from './keys'

declare module '../types' {
  interface UiState {
    /** Open, hovered, collapsed, editing … A flag that is off has no entry. */
    flags?: Readonly<Record<string, boolean>>
  }
  interface Subscriptions {
    'ui-flag-open?': (key: UiKey) => boolean | undefined
  }
  interface Events {
    'open-ui-flag': { key: UiKey }
    'close-ui-flag': { key: UiKey }
    'toggle-ui-flag': { key: UiKey; value?: boolean }
  }
}

export const flagOpen = (db: AppDb, key: UiKey): boolean => valueAt(db, flagPath(key)) === true

export const setFlag = (key: UiKey, open: boolean) =>
  open ? set(flagPath(key), true) : dissoc(['ui', 'flags'], keyText(key))

export const events = defineEvents({
  'open-ui-flag': (_context, { key }) => ({ dbUpdates: [setFlag(key, true)] }),
  'close-ui-flag': (_context, { key }) => ({ dbUpdates: [setFlag(key, false)] }),
  'toggle-ui-flag': ({ db }, { key, value }) => ({ dbUpdates: [setFlag(key, value ?? !flagOpen(db, key))] }),
})

export const subscriptions = defineSubscriptions({
  'ui-flag-open?': (key) => flagPath(key),
})
