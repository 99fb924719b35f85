import { type AppDb, defineEvents, dissoc, event, saveSetting, set, setting, type Topic } from '#page/core'
import { type Notification, remoteQuery } from '#protocol'
import { levelsOf, usualLimit } from './state'

const hour = 3_600_000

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
