import { type AppDb, type AppEvent, defineEvents, type EffectsMap, type System } from '#page/core'
import { changesOfOthers } from '#page/sync'

/** What stands in a field, half a name or a setting, is on its way before the session ends. */
export function saveTyped(system: System, [name]: AppEvent): void {
  if (name === 'logout') document.querySelector<HTMLElement>('input:focus, textarea:focus')?.blur()
  if (name === 'sign-out') system.saveNow()
}

/** Nothing of the account stays in this browser, and everything that others have yet to save from here. */
export const forget = (db: AppDb): EffectsMap => ({ clientStorage: 'clear', storage: { current: changesOfOthers(db) } })

export const events = defineEvents({
  'forget-earlier-session': ({ db }) => ({ ...forget(db), localDb: [{ query: ['db/clear', { keepWip: true }] }] }),
})
