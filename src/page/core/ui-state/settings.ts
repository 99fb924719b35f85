/*
 * Reads and changes the user's settings, which lie with the signed-in account or, for a visitor,
 * in visitorSettings. Each change goes through save, which updates the state at once and, with an
 * account, also asks the server to store it. Reads take the account's settings first and fall back
 * to the visitor's. Paths come from setting and scriptSetting, whose types carry the type of the
 * value along.
 */
import { dissoc, set } from '#domain/operations'
import { keyText, type Path, valueAt } from '#domain/paths'
import type { ScriptUserSettings, UserSettings } from '#protocol'
import { at, type Below, type Steps } from '../places'
import { defineEvents, defineSubscriptions } from '../registries'
import { type AppDb, type AppEvent, type EffectsMap, event } from '../types'
import type { UiKey } from './keys'

type Settings = Partial<UserSettings>

/**
 * Exists for the type checker alone: a path marked with it remembers its value type, which
 * userSetting and saveSetting then infer from the path.
 */
declare const kept: unique symbol
/** One of an account's settings, with the type of what it can be. */
export type Setting<V> = readonly [keyof UserSettings, ...string[]] & { readonly [kept]: () => V }
/** One that somebody has for the open script. */
export type ScriptSetting<V> = Path & { readonly [kept]: () => V }

export const setting = <const P extends Path>(...path: P & Steps<Settings, P>) =>
  path as unknown as Setting<Below<Settings, P>>
export const scriptSetting = <const P extends Path>(...path: P & Steps<ScriptUserSettings, P>) =>
  path as unknown as ScriptSetting<Below<ScriptUserSettings, P>>

declare module '../types' {
  interface AppDb {
    /** Of who isn't signed in, for as long as the page lives. */
    visitorSettings?: Settings
  }
  interface Subscriptions {
    'account-settings': () => Settings | undefined
    'visitor-settings': () => Settings | undefined
    /** A tip, card or hint was dismissed. */
    'done-flag?': (key: UiKey) => boolean
    'user-setting': (setting: Setting<unknown>) => unknown
    /** The writer's own setting for the open script. */
    'script-setting': (setting: ScriptSetting<unknown>) => unknown
  }
  interface Events {
    'set-done-flag': { key: UiKey }
    'clear-done-flag': { key: UiKey }
    'set-user-setting': { path: Setting<unknown>; value?: unknown }
  }
}

export const userSetting = <V>(db: AppDb, setting: Setting<V>): V =>
  valueAt(db.currentAccount?.userSettings ?? db.visitorSettings, setting) as V

/** Changes a setting at once and saves it with the account; without a value it is removed. */
export const saveSetting = <V>(setting: Setting<V>, value?: NoInfer<V>): AppEvent =>
  event('set-user-setting', { path: setting, value })

function save(db: AppDb, path: Path, value: unknown): EffectsMap {
  const place = [...(db.currentAccount ? ['currentAccount', 'userSettings'] : ['visitorSettings']), ...path]
  // Removal needs the parent and the last step apart: for a visitor's leftSidebar, unpinned these
  // are visitorSettings, leftSidebar and then unpinned.
  return {
    dbUpdates: [value === undefined ? dissoc(place.slice(0, -1), place.at(-1)!) : set(place, value)],
    backendRequests: db.currentAccount
      ? [{ request: ['save-user-settings', { changes: [[[...path], value]] }], requestKey: 'save-user-settings' }]
      : undefined,
  }
}

const dismissed = (db: AppDb, key: UiKey, done: boolean) => {
  // Works on a copy, so the set in the state isn't changed behind the back of its readers. Without
  // earlier dismissals the copy starts empty.
  const items = new Set(userSetting(db, setting('dismissed')))
  if (done) items.add(keyText(key))
  else items.delete(keyText(key))
  return save(db, ['dismissed'], items)
}

export const events = defineEvents({
  'set-done-flag': ({ db }, { key }) => dismissed(db, key, true),
  'clear-done-flag': ({ db }, { key }) => dismissed(db, key, false),
  'set-user-setting': ({ db }, { path, value }) => save(db, path, value),
})

export const subscriptions = defineSubscriptions({
  'done-flag?': (key) => (subscribe) => subscribe('user-setting', setting('dismissed'))?.has(keyText(key)) ?? false,
  'account-settings': () => at('currentAccount', 'userSettings'),
  'visitor-settings': () => at('visitorSettings'),
  'user-setting': (path) => (subscribe) =>
    valueAt(subscribe('account-settings') ?? subscribe('visitor-settings'), path),
  'script-setting': (path) => (subscribe) => {
    const scriptId = subscribe('current-script-id')
    // These settings are part of the user's own, under scripts and the script's id, so they follow
    // the same account or visitor choice.
    return scriptId === undefined ? undefined : valueAt(subscribe('user-setting', setting('scripts', scriptId)), path)
  },
})
