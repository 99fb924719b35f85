import { type AppDb, type AppEvent, defineEvents, type EffectsMap, event, type System } from '#page/core'
import { changesOfOthers, isOwnWork } from '#page/sync'
import { setSession } from './session-state'

/** What stands in a field, half a name or a setting, is on its way before the session ends. */
export function saveTyped(system: System, [name]: AppEvent): void {
  if (name === 'logout') document.querySelector<HTMLElement>('input:focus, textarea:focus')?.blur()
  if (name === 'sign-out') system.saveNow()
}

/** Nothing of the account stays in this browser, and everything that others have yet to save from here. */
export const forget = (db: AppDb): EffectsMap => ({ clientStorage: 'clear', storage: { current: changesOfOthers(db) } })

const leave: AppEvent = event('leave-account')

export const events = defineEvents({
  'account-deleted': ({ db }) => {
    if (db.sessionState.loggingOut) return undefined
    const found: AppEvent = event('deleted-work-found', {})
    return {
      dbUpdates: setSession({ loggingOut: true }),
      channel: 'disconnect',
      localDb: [{ query: ['db/read-all-wips', {}], onSuccess: found, onFailure: found }],
    }
  },
  /** What lies in this browser belonged to the account, but for what others have yet to send. The next page says that it is gone. */
  'deleted-work-found': ({ db }, { value = [] }) => {
    const keepWip = value.some((work) => !isOwnWork(db, work))
    return {
      clientStorage: 'clear',
      storage: { current: { ...changesOfOthers(db), 'account-deleted': true } },
      localDb: [{ query: ['db/clear', { keepWip }], onSuccess: leave, onFailure: leave }],
    }
  },
  'forget-earlier-session': ({ db }) => ({ ...forget(db), localDb: [{ query: ['db/clear', { keepWip: true }] }] }),
})
