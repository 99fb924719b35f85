import { dissoc, set } from '#domain/operations'
import { keyList, keyText, valueAt } from '#domain/paths'
import { defineEvents, defineSubscriptions } from '../registries'
import type { AppDb } from '../types'
import { flagPath, type UiKey } from './keys'

declare module '../types' {
  interface UiState {
    /** Open, hovered, collapsed, editing … A flag that is off has no entry. */
    flags?: Readonly<Record<string, boolean>>
    /** Submenus that close soon unless the pointer comes back. */
    leavingSubmenus?: Readonly<Record<string, string>>
  }
  interface Subscriptions {
    'ui-flag-open?': (key: UiKey) => boolean | undefined
  }
  interface Events {
    'open-ui-flag': { key: UiKey }
    'close-ui-flag': { key: UiKey }
    'toggle-ui-flag': { key: UiKey; value?: boolean }
    'open-ui-flag-later': { key: UiKey; delay: number }
    'close-ui-flag-later': { key: UiKey; delay: number }
    'open-submenu': { key: UiKey; parentKey?: UiKey }
    'leave-submenu': { key: UiKey; parentKey?: UiKey }
    'submenu-left': { key: UiKey; token: string }
    'close-popovers': NoParams
  }
}

/** How long the pointer may be on its way from an entry to its submenu. */
const submenuGrace = 250

/** Flags whose key begins with one of these belong to menus and popovers, which one press outside closes. */
const belongsToPopover = (key: string) => /(^|-)(menu|popover|select|picker)$/.test(keyList(key)[0]!)

export const flagOpen = (db: AppDb, key: UiKey): boolean => valueAt(db, flagPath(key)) === true

export const setFlag = (key: UiKey, open: boolean) =>
  open ? set(flagPath(key), true) : dissoc(['ui', 'flags'], keyText(key))

export const events = defineEvents({
  'open-ui-flag': (_context, { key }) => ({ dbUpdates: [setFlag(key, true)] }),
  'close-ui-flag': (_context, { key }) => ({ dbUpdates: [setFlag(key, false)] }),
  'toggle-ui-flag': ({ db }, { key, value }) => ({ dbUpdates: [setFlag(key, value ?? !flagOpen(db, key))] }),
  'open-ui-flag-later': (_context, { key, delay }) => ({
    dispatch: [{ event: ['open-ui-flag', { key }], delayMs: delay }],
  }),
  'close-ui-flag-later': (_context, { key, delay }) => ({
    dispatch: [{ event: ['close-ui-flag', { key }], delayMs: delay }],
  }),
  'open-submenu': (_context, { key }) => ({
    dbUpdates: [setFlag(key, true), dissoc(['ui', 'leavingSubmenus'], keyText(key))],
  }),
  'leave-submenu': ({ newId }, { key }) => {
    const token = newId()
    return {
      dbUpdates: [set(['ui', 'leavingSubmenus', keyText(key)], token)],
      dispatch: [{ event: ['submenu-left', { key, token }], delayMs: submenuGrace }],
    }
  },
  'submenu-left': ({ db }, { key, token }) =>
    db.ui.leavingSubmenus?.[keyText(key)] === token
      ? { dbUpdates: [setFlag(key, false), dissoc(['ui', 'leavingSubmenus'], keyText(key))] }
      : undefined,
  'close-popovers': ({ db }) => ({
    dbUpdates: Object.keys(db.ui.flags ?? {})
      .filter(belongsToPopover)
      .map((key) => dissoc(['ui', 'flags'], key)),
  }),
})

export const subscriptions = defineSubscriptions({
  'ui-flag-open?': (key) => flagPath(key),
})
