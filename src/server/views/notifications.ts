import type { RichText } from '#domain/document'
import type { Id, Notification } from '#protocol'
import type { NotificationRow } from '../store/rows'
import type { Store } from '../store/store'
import { commentView } from './comments'
import type { Viewer } from './viewer'

const longestQuote = 200

/** People and tags stand in a comment as marks on a place of their own; here by their names. */
function plainText({ store }: Viewer, { text, ranges = [] }: RichText): string {
  let [plain, read] = ['', 0]
  for (const { start, end, attrs } of ranges) {
    const name = attrs.mention
      ? `@${store.find('accounts', attrs.mention)?.name ?? '?'}`
      : attrs.tag && `#${store.find('commentTags', attrs.tag)?.name ?? '?'}`
    if (!name) continue
    plain += text.slice(read, start) + name
    read = end
  }
  return (plain + text.slice(read)).slice(0, longestQuote)
}

/** The words of a comment as they are now, for who may still read them. */
function commented(viewer: Viewer, { commentId, data }: NotificationRow['data']): { commentText: string } | undefined {
  const comment = commentView(viewer, commentId!)
  if (!comment || comment.deleted) return undefined
  return { commentText: data.commentText ?? plainText(viewer, comment.content) }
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

const latest = 'accountId = ? AND archived = 0 ORDER BY bookmarked DESC, createdAt DESC LIMIT 500'

/** The latest that weren't put away, and all that were marked to be kept. */
export const shownUnderBell = `SELECT id FROM notifications WHERE ${latest}`

export const notificationIdsOf = (store: Store, accountId: Id): Id[] =>
  store.column('notifications', 'id', latest, accountId)
