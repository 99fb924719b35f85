import type { Topic } from '#page/core'
import type { Comment } from '#protocol'

/** Where a text can be talked about: in a draft, and in a review of one, which has comments of its own. */
export const isCommented = ([kind]: Topic): boolean => kind === 'drafts' || kind === 'reviews'

export const belongsTo =
  ([kind, id]: Topic) =>
  (comment: Comment): boolean =>
    (kind === 'reviews' ? comment.reviewId : comment.draftId) === id
