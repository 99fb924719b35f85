/*
 * Answers what the review views ask about the open topic: which review it shows, whether that is
 * gone and whether the current account is its reviewer. An invitation is looked up by token and a
 * review by id, and 'current-review' hides that difference from the views.
 */
import { at, defineSubscriptions } from '#page/core'
import { remoteQuery } from '#protocol'

/**
 * One shared object, so the fallback keeps its identity between runs.
 */
const closed = {}

export const subscriptions = defineSubscriptions({
  'review-by-id': (reviewId) => remoteQuery('reviews', reviewId),
  'review-by-token': (token) => at('reviewsPre', token),
  'current-review': () => (subscribe) => {
    const [kind, id = ''] = subscribe('topic')
    if (kind === 'reviews') return subscribe('review-by-id', id)
    // A withdrawn invitation is { removed: true } and has no id, so it counts as no review.
    const invited = kind === 'reviews-pre' ? subscribe('review-by-token', id) : undefined
    return invited && 'id' in invited ? invited : undefined
  },
  'review-gone?': () => (subscribe) => {
    const [kind, id = ''] = subscribe('topic')
    if (kind === 'reviews-pre')
      return (
        subscribe('review-by-token', id)?.removed === true ||
        subscribe('fetch-state', 'reviews-pre', id)?.failed === true
      )
    // A missing review alone may still be loading. It counts as gone once its document is there
    // without it, or once the fetch was refused.
    if (kind !== 'reviews' || subscribe('review-by-id', id)?.info) return false
    return subscribe('reviewed-document') !== undefined || subscribe('fetch-state', 'reviews', id)?.refused === true
  },
  'reviewer?': () => (subscribe) => {
    // Without the check for undefined, a signed-out reader would match a review that has no
    // reviewer yet.
    const self = subscribe('current-account')?.id
    return self !== undefined && subscribe('current-review')?.reviewerId === self
  },
  'review-request': () => at('ui', 'reviewRequest'),
  'review-sheet-state': () => at('ui', 'reviewSheet'),
  'review-sheet': () => (subscribe) => subscribe('review-sheet-state') ?? closed,
  'reviewed-document': () => at('document'),
  'review-conclusion': () => at('ui', 'reviewConclusion'),
})
