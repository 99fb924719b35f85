import { reachedFrom, type TextMovePair, withMoves } from '#domain/comments'
import type { Role } from '#domain/roles'
import type { Id, Topic } from '#protocol'
import { draftFor, mayOpenDraft, takenUpReview } from '../access'
import type { Context } from '../context'
import { notFound } from '../refusal'
import type { CommentRow, DraftRow, ReviewRow, ScriptRow } from '../store/rows'
import type { Store } from '../store/store'
import { isHiddenFrom, peopleOfComment, threadOf, type Viewer } from '../views'

/** The draft that is commented on in a topic: other topics name what they show of it before the draft. */
export const commentedDraft = ([kind, id, draftId]: Topic): Id => (kind === 'drafts' ? id : draftId) ?? ''

/** The draft, for somebody with this role on it, or for whoever was asked to review it. */
export function commentedFor(
  { store, accountId }: Context,
  draftId: Id,
  reviewId: Id | undefined,
  wanted: Role,
): { draft: DraftRow; script: ScriptRow; review?: ReviewRow } {
  const reviewed = takenUpReview(store, accountId, reviewId)
  return reviewed?.draft.id === draftId ? reviewed : draftFor(store, accountId, draftId, wanted)
}

export interface FoundComment {
  comment: CommentRow
  /** The comment itself, or what it answers. */
  thread: CommentRow
  draft: DraftRow
  script: ScriptRow
}

function seenComment(context: Context, commentId: string, wanted: Role): FoundComment {
  const { store, accountId } = context
  const comment = store.find('comments', commentId)
  if (!comment) throw notFound()
  const { draft, script } = commentedFor(context, comment.draftId, comment.reviewId, wanted)
  const thread = threadOf(store, comment)
  if (isHiddenFrom(accountId, comment, thread)) throw notFound()
  return { draft, script, comment, thread }
}

/** The comment, for somebody who sees it and has this role on its draft. To others it isn't there. */
export function commentFor(context: Context, commentId: string, wanted: Role): FoundComment {
  const found = seenComment(context, commentId, wanted)
  if (found.comment.deletedAt !== undefined) throw notFound()
  return found
}

/** The same for what is said together: it goes on when its first words are deleted, unless it is a chat. */
export function threadWith(context: Context, commentId: string, wanted: Role): FoundComment {
  const found = seenComment(context, commentId, wanted)
  if (found.thread.deletedAt !== undefined && found.thread.data.info.chat) throw notFound()
  return found
}

export const onThread = (context: Context, { commentId }: { commentId: string }) =>
  threadWith(context, commentId, 'comment')

export const onComment =
  (role: Role = 'comment') =>
  (context: Context, { commentId }: { commentId: string }) =>
    commentFor(context, commentId, role)

export function ownComment(context: Context, params: { commentId: string }): FoundComment {
  if (commentFor(context, params.commentId, 'readonly').comment.author !== context.accountId) throw notFound()
  return onComment()(context, params)
}

/** The drafts whose comments somebody sees in this one: a copy can show what is said about the main draft, too. */
export function draftsHeardIn(
  { store, accountId }: Viewer,
  { draft, script }: { draft: DraftRow; script: ScriptRow },
): Id[] {
  const showsMain = draft.options.mainComments && mayOpenDraft(store, accountId, script.mainDraftId)
  return showsMain ? [draft.id, script.mainDraftId] : [draft.id]
}

export function commentChanged(context: Context, ...comments: CommentRow[]): void {
  for (const comment of comments) context.changed(peopleOfComment(context.store, comment), ['comments', comment.id])
}

/** What people still talk about in a draft, as far as the account sees it. Chats are never resolved. */
export function openThreads({ store, accountId }: Pick<Context, 'store' | 'accountId'>, draftId: Id): CommentRow[] {
  const open = 'draftId = ? AND parentId IS NULL AND resolvedAt IS NULL AND deletedAt IS NULL'
  return store
    .list('comments', open, draftId)
    .filter((thread) => !thread.data.info.chat && !isHiddenFrom(accountId, thread, thread))
}

/** Lets those who read a thread see that somebody writes there, or has said it. */
export function tellTyping(
  { services, from }: Context,
  thread: Pick<CommentRow, 'id' | 'draftId' | 'private' | 'author'>,
  accountId: Id,
  over = false,
): void {
  const { connections, topics } = services
  const topic: Topic = ['drafts', thread.draftId]
  const readers = thread.private
    ? connections.ofAccount(thread.author)
    : [...topics.listeners(topic)].filter((reader) => reader !== from.connection)
  connections.push(readers, 'chat-typing', {
    topic,
    chatId: thread.id,
    accountIds: [accountId],
    ...(over && { over: true as const }),
  })
}

/** Nobody who may see it has read it yet, but its author. */
export function tellOfComment(context: Context, comment: CommentRow): void {
  const { store } = context
  for (const accountId of peopleOfComment(store, comment)) {
    if (accountId === comment.author) continue
    if (!store.first('commentNews', 'accountId = ? AND commentId = ?', accountId, comment.id))
      store.insert('commentNews', { accountId, commentId: comment.id })
  }
}

/** Where the texts of these paragraphs went, and went on from there. */
export function textMovesFrom(store: Store, draftId: Id, paragraphIds: Iterable<Id>): TextMovePair[] {
  const rows = store.list('textMoves', 'draftId = ?', draftId)
  const moves = withMoves(
    new Map(),
    rows.map(({ fromId, toId }) => [fromId, toId] as const),
  )
  const needed = new Set([...paragraphIds].flatMap((id) => (moves.has(id) ? [...reachedFrom(id, moves)] : [])))
  return rows.flatMap(({ fromId, toId }) => (needed.has(fromId) ? [[fromId, toId] as const] : []))
}
