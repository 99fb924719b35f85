/*
 * Turns the notification records and the user's settings into what the bell, the panel and the
 * settings views subscribe to, and holds the events for the panel's flag and for muting that ends
 * with the app. The list is built from the records and, if a scope is chosen, narrowed to the
 * document that is open. A visit runs through noteFirstWindow, which dispatches app-was-closed;
 * that sets env.appReopened, and end-mute-of-last-visit reads the flag and clears it, so one
 * reopening ends a mute once.
 */
import { at, defineEvents, defineSubscriptions, event, type System, set, setting } from '#page/core'
import { type Notification, remoteQuery } from '#protocol'
import { listedKinds } from './listed'
import type { NotificationScope } from './types'

export const panelFlag = 'notifications-popover'

export const usualLimit = 100

/**
 * Typed as plain strings, so that a kind unknown to this page can be looked up and is simply not
 * found.
 */
const listed = new Set<string>(listedKinds)

const isListed = (notification: Notification | undefined): notification is Notification =>
  notification !== undefined && !notification.archived && listed.has(notification.payload.kind)

const newestFirst = (a: Notification, b: Notification) => b.payload.createdAt - a.payload.createdAt

export const levelsOf = (scope: NotificationScope) =>
  scope ? setting('notifications', scope.kind, scope.id) : setting('notifications', 'levels')

export const subscriptions = defineSubscriptions({
  'notification-records': () => at('notifications'),
  'notification-state': () => remoteQuery('notifications'),
  'notification-list-ui': () => at('ui', 'notificationList'),
  'notification-document': () => (subscribe) => {
    const [kind] = subscribe('topic')
    if (kind === 'desk' || kind === 'desk/project-folder') {
      const { projectId } = subscribe('desk-ui') ?? {}
      return projectId === undefined ? undefined : { kind: 'projects', id: projectId }
    }
    const draftId = subscribe('current-draft-id')
    const script = subscribe('current-script')
    if (!script || draftId === undefined) return undefined
    // The main draft stands for the whole script; another draft has settings of its own.
    return draftId === script.mainDraftId ? { kind: 'scripts', id: script.id } : { kind: 'drafts', id: draftId }
  },
  'notification-list': () => (subscribe) => {
    const all = Object.values(subscribe('notification-records') ?? {})
      .filter(isListed)
      .sort(newestFirst)
    // Both filters keep the order of the sorted list, so bookmarked ones and the rest each run
    // from newest to oldest.
    const ordered = [...all.filter(({ bookmarked }) => bookmarked), ...all.filter(({ bookmarked }) => !bookmarked)]
    const scope = subscribe('notification-list-ui')?.scope && subscribe('notification-document')
    // With no document open the scope is undefined and everything passes, even if 'this-document'
    // is still chosen.
    const isHere = ({ payload }: Notification) =>
      !scope ||
      { projects: payload.projectId, scripts: payload.scriptId, drafts: payload.draftId }[scope.kind] === scope.id
    return { ids: ordered.filter(isHere).map(({ id }) => id), unseen: all.filter(({ seen }) => !seen).length }
  },
  'notifications-muted-until': () => (subscribe) => {
    const length = subscribe('user-setting', setting('notifications', 'muteLength'))
    const until = subscribe('user-setting', setting('notifications', 'muteUntil'))
    // A length without an end time counts as muted for good, hence infinity; without a length
    // nothing is muted.
    return length === undefined ? undefined : (until ?? Number.POSITIVE_INFINITY)
  },
  'notification-levels': (scope) => (subscribe) => subscribe('user-setting', levelsOf(scope)) ?? {},
})

export const events = defineEvents({
  'toggle-notifications': (_context, { open, close }) => ({
    dispatch: [event('toggle-ui-flag', { key: panelFlag, ...((open || close) && { value: open === true }) })],
  }),
  'app-was-closed': () => ({ dbUpdates: [set(['env', 'appReopened'], true)] }),
  'end-mute-of-last-visit': ({ db, read }) =>
    db.env.appReopened && read('user-setting', setting('notifications', 'muteLength')) === 'until-app-closed'
      ? { dbUpdates: [set(['env', 'appReopened'], false)], dispatch: [event('mute-notifications', {})] }
      : undefined,
})

const openWindow = 'velmora-window'

/** Each window holds a lock for as long as it lives: a window that finds none is the first since the app was closed. */
export async function noteFirstWindow({ dispatch }: System): Promise<void> {
  const locks = globalThis.navigator?.locks
  if (!locks) return
  // Must be asked before this window requests its own lock, which could otherwise be taken for
  // that of another window.
  const { held = [] } = await locks.query()
  // The promise never settles, so the lock is held until the window is gone; shared mode lets
  // several windows hold it together.
  void locks.request(openWindow, { mode: 'shared' }, () => new Promise(() => {}))
  const [visit] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  if (visit?.type !== 'reload' && !held.some(({ name }) => name === openWindow)) dispatch(event('app-was-closed'))
}
