/*
 * Keeps the form for requesting a review in ui.reviewRequest and turns it into backend requests.
 * Sending checks the form first, then makes sure there is a snapshot, and after that the request
 * itself is created from the form as it stands in the state. The answer clears the form, closes
 * its popover, refreshes the script and, if it brings a share token, opens the popover with the
 * link. Repeating a review goes through the same form, filled in beforehand.
 */
import { isMailAddress } from '#domain/mail-address'
import { type AppDb, type AppEvent, at, defineEvents, event, set, setFields } from '#page/core'
import { selectedParts } from '#page/editor'
import { remoteQuery } from '#protocol'
import type { ReviewRequest } from './types'

export const formFlag = 'review-request-popover'
/**
 * The key includes the review's id, so every review has a popover of its own. LinkButton builds
 * its key here too, which is how 'review-requested' can open it.
 */
export const linkFlag = (reviewId: string) => ['review-link-popover', reviewId]

const change = (fields: Partial<ReviewRequest>) => setFields(at('ui', 'reviewRequest'), fields)

/** Why it can't be sent yet. */
function faultOf({ scope, paragraphIds, shareMethod, email, previousReviewId }: ReviewRequest): ReviewRequest['fault'] {
  // Checked before the address, so a form with neither paragraphs nor a valid address reports
  // 'selection'.
  if (scope === 'selection' && paragraphIds.length === 0) return 'selection'
  // A request that repeats an earlier review passes without an address check.
  return shareMethod === 'email' && previousReviewId === undefined && !isMailAddress(email?.trim())
    ? 'email'
    : undefined
}

/**
 * Gives an empty list when the draft has no script id, so that it can be spread among other
 * events; taking its first entry then gives undefined.
 */
const refreshScript = ({ ui }: AppDb): AppEvent[] =>
  ui.draft?.scriptId ? [event('remote-query-fetch', { ...remoteQuery('scripts', ui.draft.scriptId), force: true })] : []

export const events = defineEvents({
  'open-reviews': () => ({ dispatch: [event('show-right-sidebar-tab', { tab: 'reviews' })] }),
  'toggle-review-request-form': ({ db }, { open = true, request }) => {
    // The passed request is spread last and wins over the defaults: { scope: 'outline' } changes
    // the scope and still gets the paragraphs selected now.
    const fresh: ReviewRequest = {
      scope: 'full',
      shareMethod: 'link',
      // Whoever goes on in the form selects nothing more.
      paragraphIds: selectedParts(db).map(({ paragraph }) => paragraph.id),
      ...request,
    }
    // Opening replaces the form's contents, while closing lowers the flag and leaves them in the
    // state. Either way the state of the last request is cleared, so an old error doesn't show up
    // in a new form.
    return {
      dbUpdates: open ? [set(['ui', 'reviewRequest'], fresh)] : [],
      dispatch: [
        event(open ? 'open-ui-flag' : 'close-ui-flag', { key: formFlag }),
        event('clear-request-state', { requestKey: 'create-review-request' }),
      ],
    }
  },
  'set-review-request-field': (_context, fields) => ({ dbUpdates: change({ fault: undefined, ...fields }) }),
  'send-review-request': ({ db }) => {
    const { reviewRequest: request } = db.ui
    const [kind, id, draftId] = db.topic
    if (!request) return undefined
    const fault = faultOf(request)
    if (fault) return { dbUpdates: change({ fault }) }
    // In a snapshot's topic both ids are at hand. Elsewhere 'take-snapshot' is given the name of
    // the event that is to follow it.
    if (kind === 'snapshots')
      return { dispatch: [event('create-review-request', { snapshotId: id!, draftId: draftId! })] }
    // What is read is always a version that stays as it is.
    return { dispatch: [event('take-snapshot', { next: 'create-review-request' })] }
  },
  'create-review-request': ({ db, translate }, { draftId, snapshotId }) => {
    // Read anew from the state, since a snapshot may have been taken in between; if the form was
    // dropped by then, nothing is sent.
    const request = db.ui.reviewRequest
    if (!request) return undefined
    // The scope goes out as two booleans: 'outline' gives full false and outline true, while
    // 'selection' gives false for both and adds the paragraph ids.
    const { scope, paragraphIds, context = '', shareMethod, name = '', email, watermark = false } = request
    return {
      backendRequests: [
        {
          request: [
            'create-review-request',
            {
              draftId,
              snapshotId,
              full: scope === 'full',
              outline: scope === 'outline',
              ...(scope === 'selection' && { paragraphIds: [...paragraphIds] }),
              context,
              shareMethod,
              name,
              ...(shareMethod === 'email' && email && { email: email.trim() }),
              watermark,
              ...(request.previousReviewId && { previousReviewId: request.previousReviewId }),
            },
          ],
          requestKey: 'create-review-request',
          onSuccess: event('review-requested', {}),
          errorNotice: { text: translate('reviews.not-created', 'Error creating review') },
        },
      ],
    }
  },
  'review-requested': ({ db }, { response }) => ({
    dbUpdates: [set(['ui', 'reviewRequest'], undefined)],
    dispatch: [
      event('close-ui-flag', { key: formFlag }),
      ...refreshScript(db),
      ...(response?.shareToken ? [event('open-ui-flag', { key: linkFlag(response.reviewId) })] : []),
    ],
  }),
  're-request-review': ({ db }, { reviewId }) => {
    const review = db.reviews?.[reviewId]
    if (!review) return undefined
    const { full, outline, context, info, email } = review
    const request: Partial<ReviewRequest> = {
      scope: outline && !full ? 'outline' : 'full',
      shareMethod: email ? 'email' : 'link',
      previousReviewId: reviewId,
      ...(context && { context }),
      ...(info.name && { name: info.name }),
      ...(email && { email }),
      watermark: info.watermark === true,
    }
    return { dispatch: [event('toggle-review-request-form', { request })] }
  },
  'archive-review': ({ db, translate }, { reviewId }) => ({
    backendRequests: [
      {
        request: ['archive-review', { reviewId }],
        requestKey: `archive-review ${reviewId}`,
        onSuccess: refreshScript(db)[0],
        errorNotice: { text: translate('reviews.not-archived', 'Error archiving review') },
      },
    ],
  }),
  'hide-review-request': ({ translate }, { reviewId }) => ({
    backendRequests: [
      {
        request: ['hide-review-request', { reviewId }],
        requestKey: `hide-review-request ${reviewId}`,
        errorNotice: { text: translate('reviews.not-hidden', 'Error hiding review') },
      },
    ],
  }),
})
