import {
  type AppDb,
  at,
  defineEvents,
  defineSubscriptions,
  dissoc,
  event,
  type System,
  saveSetting,
  set,
  setting,
  type Topic,
} from '#page/core'
import { type Notification, remoteQuery } from '#protocol'
import { notificationKinds } from './kinds'
import type { NotificationScope } from './types'

export const panelFlag = 'notifications-popover'

export const usualLimit = 100
const hour = 3_600_000

const isListed = (notification: Notification | undefined): notification is Notification =>
  notification !== undefined && !notification.archived && notificationKinds[notification.payload.kind] !== undefined

const newestFirst = (a: Notification, b: Notification) => b.payload.createdAt - a.payload.createdAt

const levelsOf = (scope: NotificationScope) =>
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
    return draftId === script.mainDraftId ? { kind: 'scripts', id: script.id } : { kind: 'drafts', id: draftId }
  },
  'notification-list': () => (subscribe) => {
    const all = Object.values(subscribe('notification-records') ?? {})
      .filter(isListed)
      .sort(newestFirst)
    const ordered = [...all.filter(({ bookmarked }) => bookmarked), ...all.filter(({ bookmarked }) => !bookmarked)]
    const scope = subscribe('notification-list-ui')?.scope && subscribe('notification-document')
    const isHere = ({ payload }: Notification) =>
      !scope ||
      { projects: payload.projectId, scripts: payload.scriptId, drafts: payload.draftId }[scope.kind] === scope.id
    return { ids: ordered.filter(isHere).map(({ id }) => id), unseen: all.filter(({ seen }) => !seen).length }
  },
  'notifications-muted-until': () => (subscribe) => {
    const length = subscribe('user-setting', setting('notifications', 'muteLength'))
    const until = subscribe('user-setting', setting('notifications', 'muteUntil'))
    return length === undefined ? undefined : (until ?? Number.POSITIVE_INFINITY)
  },
  'notification-levels': (scope) => (subscribe) => subscribe('user-setting', levelsOf(scope)) ?? {},
})

/** Where a click leads, as far as there is such a place for this account. */
function placeOf({ payload }: Notification, { db }: { db: AppDb }): { topic: Topic; commentId?: string } | undefined {
  const { kind, draftId, scriptId, projectId, reviewId, commentId, threadId, data } = payload
  if (kind === 'collab-revoked') return undefined
  if (kind === 'team-added') return { topic: ['desk', 'teams', data.teamId ?? ''] }
  if (kind === 'assignment-received') return { topic: ['desk', 'assignments', data.assignmentId ?? ''] }
  const mainDraftId = db.scripts?.[scriptId ?? '']?.mainDraftId ?? db.deskScriptEntries?.[scriptId ?? '']?.mainDraftId
  const place = draftId ?? mainDraftId
  if (kind === 'invitation-received' && db.invitations?.[data.invitationId ?? '']?.acceptedAt === undefined)
    return { topic: ['desk'] }
  if (place === undefined) return { topic: projectId ? ['desk', 'projects', projectId] : ['desk'] }
  // Whoever reviews a script has nothing of it but the review.
  const isReader = reviewId !== undefined && db.reviews?.[reviewId]?.reviewerId === db.currentAccount?.id
  const comment = commentId === undefined ? {} : { commentId: threadId ?? commentId }
  return { topic: isReader ? ['reviews', reviewId, place] : ['drafts', place], ...comment }
}

export const events = defineEvents({
  'toggle-notifications': (_context, { open, close }) => ({
    dispatch: [event('toggle-ui-flag', { key: panelFlag, ...((open || close) && { value: open === true }) })],
  }),
  'open-notification': (context, { notificationId }) => {
    const notification = context.db.notifications?.[notificationId]
    if (!notification) return undefined
    const { topic, commentId } = placeOf(notification, context) ?? {}
    const isOpen = topic?.[1] === context.db.topic[1]
    return {
      // The document leads there once it is on screen.
      dbUpdates: commentId ? [set(['pendingNavigation', 'commentId'], commentId)] : [],
      dispatch: [
        ...(notification.seen ? [] : [event('mark-notifications', { ids: [notificationId], changes: { seen: true } })]),
        event('toggle-notifications', { close: true }),
        ...(topic ? [event('switch-topic', { topic })] : []),
        ...(commentId && isOpen ? [event('apply-url-params')] : []),
      ],
    }
  },
  'mark-notifications': ({ db, translate }, { ids, changes }) => {
    const known = ids.filter((id) => db.notifications?.[id])
    if (known.length === 0) return undefined
    return {
      dbUpdates: known.flatMap((id) =>
        (Object.keys(changes) as (keyof typeof changes)[]).map((mark) =>
          changes[mark] ? set(['notifications', id, mark], true) : dissoc(['notifications', id], mark),
        ),
      ),
      backendRequests: [
        {
          request: ['update-notifications', { ids: [...known], changes }],
          requestKey: 'update-notifications',
          onFailure: event('remote-query-fetch', { ...remoteQuery('notifications'), force: true }),
          errorNotice: { text: translate('notifications.not-changed', 'The notifications could not be changed.') },
        },
      ],
    }
  },
  'show-more-notifications': ({ db }) => ({
    dbUpdates: [set(['ui', 'notificationList', 'limit'], (db.ui.notificationList?.limit ?? usualLimit) + usualLimit)],
  }),
  'set-notification-scope': (_context, { scope }) => ({
    dbUpdates: [set(['ui', 'notificationList', 'scope'], scope)],
  }),
  'mute-notifications': ({ now }, { length }) => ({
    dispatch: [
      saveSetting(setting('notifications', 'muteUntil'), length === 'one-hour' ? now + hour : undefined),
      saveSetting(setting('notifications', 'muteLength'), length),
    ],
  }),
  'app-was-closed': () => ({ dbUpdates: [set(['env', 'appReopened'], true)] }),
  'end-mute-of-last-visit': ({ db, read }) =>
    db.env.appReopened && read('user-setting', setting('notifications', 'muteLength')) === 'until-app-closed'
      ? { dbUpdates: [set(['env', 'appReopened'], false)], dispatch: [event('mute-notifications', {})] }
      : undefined,
  'set-notification-levels': (_context, { scope, levels }) => ({
    dispatch: [saveSetting(levelsOf(scope), levels)],
  }),
  'open-notification-settings': (_context, { scope }) => ({
    dispatch: [
      event('toggle-notifications', { close: true }),
      scope
        ? event('open-modal', { modalKey: 'notification-settings', info: { scope } })
        : event('open-settings', { page: 'account/notifications' }),
    ],
  }),
})

const openWindow = 'velmora-window'

/** Each window holds a lock for as long as it lives: a window that finds none is the first since the app was closed. */
export async function noteFirstWindow({ dispatch }: System): Promise<void> {
  const locks = globalThis.navigator?.locks
  if (!locks) return
  const { held = [] } = await locks.query()
  void locks.request(openWindow, { mode: 'shared' }, () => new Promise(() => {}))
  const [visit] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  if (visit?.type !== 'reload' && !held.some(({ name }) => name === openWindow)) dispatch(event('app-was-closed'))
}
