import type { Id, Notification } from '#protocol'
import type { NotificationRow } from '../store/rows'
import type { Store } from '../store/store'
import { commentView } from './comments'
import type { Viewer } from './viewer'

const longestQuote = 200

/** The words of a comment as they are now, for who may still read them. */
function commented(viewer: Viewer, { commentId, data }: NotificationRow['data']): { commentText: string } | undefined {
  const comment = commentView(viewer, commentId!)
  if (!comment || comment.deleted) return undefined
  return { commentText: data.commentText ?? comment.content.text.slice(0, longestQuote) }
}

export function notificationView(viewer: Viewer, id: Id): Notification | undefined {
  const row = viewer.store.find('notifications', id)
  if (row?.accountId !== viewer.accountId) return undefined
  const { createdAt, seen, bookmarked, archived, data } = row
  const quote = data.commentId === undefined ? {} : commented(viewer, data)
  if (!quote) return undefined
  return {
    id,
    ...(seen && { seen: true }),
    ...(bookmarked && { bookmarked: true }),
    ...(archived && { archived: true }),
    payload: { ...data, createdAt, data: { ...data.data, ...quote } },
  }
}

/** The latest that weren't put away, and all that were marked to be kept. */
export const notificationIdsOf = (store: Store, accountId: Id): Id[] =>
  store.column(
    'notifications',
    'id',
    'accountId = ? AND archived = 0 ORDER BY bookmarked DESC, createdAt DESC LIMIT 500',
    accountId,
  )
