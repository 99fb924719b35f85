import { dissoc, set } from '#domain/operations'
import { keyText, type Path, valueAt } from '#domain/paths'
import type { UserSettings } from '#protocol'
import { at } from '../places'
import { defineEvents, defineSubscriptions } from '../registries'
import type { AppDb, EffectsMap } from '../types'
import type { UiKey } from './keys'

type Settings = Partial<UserSettings>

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
    'user-setting': (path: readonly [keyof UserSettings, ...string[]]) => unknown
    /** The writer's own setting for the open script. */
    'script-setting': (path: Path) => unknown
  }
  interface Events {
    'set-done-flag': { key: UiKey }
    'clear-done-flag': { key: UiKey }
    /** Changes at once and is saved with the account; without a value the setting is removed. */
    'set-user-setting': { path: readonly [keyof UserSettings, ...string[]]; value?: unknown }
  }
}

export const userSetting = (db: AppDb, path: readonly [keyof UserSettings, ...string[]]): unknown =>
  valueAt(db.currentAccount?.userSettings ?? db.visitorSettings, path)

function save(db: AppDb, path: Path, value: unknown): EffectsMap {
  const place = [...(db.currentAccount ? ['currentAccount', 'userSettings'] : ['visitorSettings']), ...path]
  return {
    dbUpdates: [value === undefined ? dissoc(place.slice(0, -1), place.at(-1)!) : set(place, value)],
    backendRequests: db.currentAccount
      ? [{ request: ['save-user-settings', { changes: [[[...path], value]] }], requestKey: 'save-user-settings' }]
      : undefined,
  }
}

const dismissed = (db: AppDb, key: UiKey, done: boolean) => {
  const items = new Set(userSetting(db, ['dismissed']) as Set<string> | undefined)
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
  'done-flag?': (key) => (subscribe) =>
    (subscribe('user-setting', ['dismissed']) as ReadonlySet<string> | undefined)?.has(keyText(key)) ?? false,
  'account-settings': () => at('currentAccount', 'userSettings'),
  'visitor-settings': () => at('visitorSettings'),
  'user-setting': (path) => (subscribe) =>
    valueAt(subscribe('account-settings') ?? subscribe('visitor-settings'), path),
  'script-setting': (path) => (subscribe) => {
    const scriptId = subscribe('current-script-id')
    return scriptId === undefined ? undefined : subscribe('user-setting', ['scripts', scriptId, ...path])
  },
})
