import type { Comment, CommentTag, Id } from '#protocol'
import { draftRole, findDraft, findReview, mayOpenDraft, takenUpReview } from '../access'
import { eachInTurn } from '../pace'
import type { CommentRow } from '../store/rows'
import type { Store } from '../store/store'
import type { Viewer } from './viewer'
import { peopleOfDraft } from './works'

export const threadOf = (store: Store, comment: CommentRow): CommentRow =>
  (comment.parentId && store.find('comments', comment.parentId)) || comment

const isOwnOnly = (row: CommentRow) => row.private === 1 || row.heldBack === 1

/** Private threads, and comments of a review that goes on, are their author's alone. */
export const isHiddenFrom = (accountId: Id, comment: CommentRow, thread: CommentRow): boolean =>
  [comment, thread].some((row) => isOwnOnly(row) && row.author !== accountId)

export function peopleOfComment(store: Store, comment: CommentRow): Iterable<Id> {
  const found = findDraft(store, comment.draftId)
  if (!found) return []
  const people = peopleOfDraft(store, found.draft, found.script)
  const reviewerId = findReview(store, comment.reviewId)?.review.reviewerId
  if (reviewerId) people.add(reviewerId)
  const thread = threadOf(store, comment)
  return [...people].filter((accountId) => !isHiddenFrom(accountId, comment, thread))
}

const shown = (row: CommentRow, isNew: boolean): Comment => {
  const { deletedAt, private: isPrivate, heldBack, data, ...fields } = row
  return {
    ...fields,
    ...data,
    visibility: isPrivate ? 'private' : 'public',
    ...(heldBack && { heldBack: true }),
    ...(deletedAt !== undefined && { deleted: true }),
    ...(isNew && { unread: true }),
  }
}

export function commentView({ store, accountId }: Viewer, id: string): Comment | undefined {
  const row = store.find('comments', id)
  const mayRead = row && (mayOpenDraft(store, accountId, row.draftId) || takenUpReview(store, accountId, row.reviewId))
  if (!mayRead) return undefined
  if (isHiddenFrom(accountId, row, threadOf(store, row))) return undefined
  return shown(row, store.first('commentNews', 'accountId = ? AND commentId = ?', accountId, id) !== undefined)
}

/** Bytes of all comments on a draft that a server can read together. Drafts from before they had their room may hold more. */
const mostBytes = 100_000_000

/** What others keep to themselves isn't even read, so that it takes nobody's room. */
const mayBeSeen = '(author = ? OR (private = 0 AND heldBack = 0))'

/** All that the account may see; where somebody has filled the draft with huge ones, those that people wrote. */
function idsOnDraft({ store, accountId }: Viewer, draftId: Id): string[] {
  const seen = `draftId = ? AND ${mayBeSeen}` as const
  return store.bytesOfLong('comments', 'data', 0, seen, draftId, accountId) > mostBytes
    ? store.column('comments', 'id', `${seen} AND OCTET_LENGTH(data) < 20000 ORDER BY createdAt`, draftId, accountId)
    : store.column('comments', 'id', `${seen} ORDER BY createdAt`, draftId, accountId)
}

/** All comments on a draft, or in one review of it, that the account sees; whoever asks has looked whether it may. */
export async function commentsOfDraft(viewer: Viewer, draftId: Id, reviewId?: Id): Promise<Comment[]> {
  const { store, accountId } = viewer
  const ids = reviewId
    ? store.column('comments', 'id', 'draftId = ? AND reviewId = ? ORDER BY createdAt', draftId, reviewId)
    : idsOnDraft(viewer, draftId)
  const rows = (await eachInTurn(ids, (id) => store.find('comments', id))).filter((row) => row !== undefined)
  const byId = new Map(rows.map((row) => [row.id, row]))
  const ofDraft = 'accountId = ? AND commentId IN (SELECT id FROM comments WHERE draftId = ?)'
  const news = new Set(store.column('commentNews', 'commentId', ofDraft, accountId, draftId))
  return rows
    .filter((row) => {
      const thread = byId.get(row.parentId ?? row.id)
      return thread && !isHiddenFrom(accountId, row, thread)
    })
    .map((row) => shown(row, news.has(row.id)))
}

export function commentTagView({ store, accountId }: Viewer, id: Id): CommentTag | undefined {
  const tag = store.find('commentTags', id)
  const found = tag && findDraft(store, tag.draftId)
  return found && draftRole(store, accountId, found.draft, found.script) ? tag : undefined
}
