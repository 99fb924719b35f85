import { roleAtLeast } from '#domain/roles'
import type { Id } from '#protocol'
import type { DraftRow, ReviewRow, ScriptRow } from '../store/rows'
import type { Store } from '../store/store'
import { draftRole, findDraft } from './works'

export interface FoundReview {
  review: ReviewRow
  draft: DraftRow
  script: ScriptRow
}

/** A review that can still be read: nobody has archived it, and its script is there. */
export function findReview(store: Store, reviewId: Id | undefined): FoundReview | undefined {
  const review = reviewId === undefined ? undefined : store.find('reviews', reviewId)
  const found = review && review.removedAt === undefined ? findDraft(store, review.draftId) : undefined
  return found && { ...found, review: review! }
}

/** The same for whoever has taken it up, who need not have a share in the draft. */
export function takenUpReview(store: Store, accountId: Id, reviewId: Id | undefined): FoundReview | undefined {
  const found = findReview(store, reviewId)
  return found?.review.reviewerId === accountId ? found : undefined
}

/** Those who write in the draft read all that is said about it. */
const mayWriteIn = (store: Store, accountId: Id, { draft, script }: FoundReview): boolean =>
  roleAtLeast(draftRole(store, accountId, draft, script), 'author')

export function reviewFor(store: Store, accountId: Id, reviewId: Id): FoundReview | undefined {
  const found = findReview(store, reviewId)
  return found && (found.review.reviewerId === accountId || mayWriteIn(store, accountId, found)) ? found : undefined
}

/** Its link lets people in as long as whoever gave it could share the draft themselves. */
export function linkedReview(store: Store, reviewId: Id): FoundReview | undefined {
  const found = findReview(store, reviewId)
  return found && mayWriteIn(store, found.review.ownerId, found) ? found : undefined
}
