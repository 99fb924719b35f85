import type { Id, Review } from '#protocol'
import { type FoundReview, findReview, keepsScripts, reviewFor } from '../access'
import type { AccountRow, ReviewRow } from '../store/rows'
import type { Store } from '../store/store'
import type { Viewer } from './viewer'

/** As everybody sees it who may read what it is about. */
export function reviewOf(store: Store, { review, script }: FoundReview): Omit<Review, 'commentIds'> {
  const { id, draftId, snapshotId, ownerId, reviewerId, createdAt, completedAt, data } = review
  const { previousReviewId, scope, info, ...said } = data
  return {
    id,
    draftId,
    scriptId: script.id,
    snapshotId,
    ownerId,
    reviewerId,
    createdAt,
    completedAt,
    previousReviewId,
    ...(previousReviewId !== undefined && { reRequest: true }),
    ...(typeof scope === 'string' && { [scope]: true }),
    ...said,
    info: {
      ...info,
      ...(keepsScripts(store, script) && { watermark: true }),
      ownerName: store.find('accounts', ownerId)?.name ?? '',
    },
  }
}

/** The reader's address, if it is the asker's own knowledge: who asks a colleague's reader again doesn't learn it by that. */
function knownAddress(store: Store, { email, ownerId, data }: ReviewRow): string | undefined {
  if (data.previousReviewId === undefined) return email
  const earlier = store.find('reviews', data.previousReviewId)
  if (earlier && earlier.email !== email) return email
  return earlier?.ownerId === ownerId ? knownAddress(store, earlier) : undefined
}

export function reviewView({ store, accountId }: Viewer, id: Id): Review | undefined {
  const found = reviewFor(store, accountId, id)
  if (!found) return undefined
  const { review } = found
  const { ownerId, email, token } = review
  // Before the review is concluded its comments are the reviewer's own, their number too.
  const own = 'reviewId = ? AND deletedAt IS NULL AND (heldBack = 0 OR author = ?) ORDER BY createdAt'
  return {
    ...reviewOf(store, found),
    commentIds: store.column('comments', 'id', own, id, accountId),
    ...(ownerId === accountId &&
      (email === undefined ? { shareToken: token } : { email: knownAddress(store, review) })),
  }
}

/** The reviews of a script that the account has to do with, in the order in which they were asked for. */
export const reviewIdsOf = ({ store, accountId }: Viewer, scriptId: Id): Id[] =>
  store
    .column(
      'reviews',
      'id',
      'removedAt IS NULL AND draftId IN (SELECT id FROM drafts WHERE scriptId = ?) ORDER BY createdAt',
      scriptId,
    )
    .filter((id) => reviewFor(store, accountId, id) !== undefined)

/** Reviews that others asked this account for, until it takes them off its desk. */
export const requestedReviewIds = (store: Store, { id }: AccountRow): Id[] =>
  store
    .column('reviews', 'id', 'reviewerId = ? AND removedAt IS NULL AND hiddenAt IS NULL ORDER BY createdAt DESC', id)
    .filter((reviewId) => findReview(store, reviewId) !== undefined)
