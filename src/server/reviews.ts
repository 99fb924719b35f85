import { roleAtLeast } from '#domain/roles'
import type { Id } from '#protocol'
import { draftRole, findDraft } from './access'
import type { DraftRow, ReviewRow, ScriptRow } from './store/rows'
import type { Store } from './store/store'

/** Who has taken a review up keeps it until it is removed. */
export const isReviewer = (accountId: Id, { reviewerId, removedAt }: ReviewRow): boolean =>
  reviewerId === accountId && removedAt === undefined

/** Those who write in the draft read all that is said about it. */
function mayWriteIn(store: Store, accountId: Id, draftId: Id): boolean {
  const found = findDraft(store, draftId)
  return found !== undefined && roleAtLeast(draftRole(store, accountId, found.draft, found.script), 'author')
}

export const mayOpenReview = (store: Store, accountId: Id, review: ReviewRow): boolean =>
  findDraft(store, review.draftId) !== undefined &&
  (isReviewer(accountId, review) || (review.removedAt === undefined && mayWriteIn(store, accountId, review.draftId)))

/** The draft behind a review, for its reviewer: who need not have a share in it. */
export function reviewedDraft(
  store: Store,
  accountId: Id,
  reviewId: Id | undefined,
): { draft: DraftRow; script: ScriptRow; review: ReviewRow } | undefined {
  const review = reviewId === undefined ? undefined : store.find('reviews', reviewId)
  const found = review && isReviewer(accountId, review) ? findDraft(store, review.draftId) : undefined
  return found && { ...found, review: review! }
}

/** Its link lets people in as long as whoever gave it could share the draft themselves. */
export const isLinkOpen = (store: Store, { removedAt, ownerId, draftId }: ReviewRow): boolean =>
  removedAt === undefined && mayWriteIn(store, ownerId, draftId)
