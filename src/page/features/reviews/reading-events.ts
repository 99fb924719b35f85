/*
 * Takes a reviewer from the invitation to the concluded review. A loaded invitation either
 * switches to the review or fetches its payload; 'review-loaded' then puts the payload's document
 * on the screen, and concluding sends the last words and clears them once that has succeeded.
 * Handlers that follow a fetch carry the topic they were started for and do nothing if another one
 * is open by then. Unsent conclusions are held by review in env and in storage, so they outlast a
 * visit.
 */
import { markDocumentChanges } from '#domain/compare'
import { type AppDb, defineEvents, type EffectsMap, event, set } from '#page/core'
import { sameTopic } from '#page/sync'
import { remoteQuery } from '#protocol'
import { asked } from './reading'

/**
 * Names the entry in storage for both reading and writing; under another name, conclusions kept
 * earlier would no longer be found.
 */
const conclusionsKey = 'review-conclusions'

/** Last words that weren't sent yet, by their reviews: also from an earlier visit. */
const conclusions = ({ env }: AppDb): Readonly<Record<string, string>> =>
  env.conclusions ?? (env.storedValues?.[conclusionsKey] as Readonly<Record<string, string>> | undefined) ?? {}

/**
 * Writes the text to the UI and the whole map of conclusions to env and storage, so that the three
 * agree.
 */
function keepConclusion(db: AppDb, text: string | undefined): EffectsMap {
  // The entry of the open topic is taken out first and put back only if there is text. From { r1:
  // 'a', r2: 'b' } with r1 open, an empty or undefined text leaves { r2: 'b' }, so no blank
  // entries pile up.
  const { [db.topic[1] ?? '']: _before, ...others } = conclusions(db)
  const all = text ? { ...others, [db.topic[1] ?? '']: text } : others
  return {
    dbUpdates: [set(['ui', 'reviewConclusion'], text), set(['env', 'conclusions'], all)],
    storage: { current: { [conclusionsKey]: all } },
  }
}

/**
 * Expects the payload of the review to be in the db already, as the assertions don't check it;
 * 'review-loaded' does so beforehand. The older one may be absent, and then the document is shown
 * without marks.
 */
const show = (db: AppDb, reviewId: string, title: string, previousReviewId?: string): EffectsMap => {
  const { document } = db.reviewPayloads![reviewId]!
  const older = db.reviewPayloads?.[previousReviewId ?? '']?.document
  return {
    windowTitle: title || db.env.appName,
    dbUpdates: [
      set(['document'], older ? markDocumentChanges(older, document) : document),
      set(['ui', 'loading'], 'done'),
      set(['ui', 'reviewConclusion'], conclusions(db)[reviewId]),
    ],
    dispatchAfter: [event('restore-sidebars'), event('load-comments', {})],
  }
}

export const events = defineEvents({
  'review-invitation-loaded': ({ db }, { topic }) => {
    const [, token = ''] = topic
    const review = db.reviewsPre?.[token]
    // The entry can be there without an id, and such a one has no review to fetch.
    if (!sameTopic(topic, db.topic) || !review || !('id' in review)) return undefined
    // Both ids can be undefined, when nobody has taken the invitation and no account is signed in.
    // Without the first check the two would be equal, and a stranger to the review would be
    // switched into it.
    if (review.reviewerId !== undefined && review.reviewerId === db.currentAccount?.id)
      return { dispatch: [event('switch-topic', { topic: ['reviews', review.id, review.draftId] })] }
    // The token goes along, since this reader is known by the invitation and not as the reviewer.
    const payload = remoteQuery('review-payloads', review.id, token)
    return { remoteFetches: [{ ...asked(topic, payload, event('review-loaded', { topic })), force: true }] }
  },
  'review-loaded': ({ db }, { topic }) => {
    if (!sameTopic(topic, db.topic)) return undefined
    const [kind, id = ''] = topic
    // The second part of the topic is a review's id for 'reviews' but a token for an invitation,
    // so each kind has its own map to look in.
    const review = kind === 'reviews' ? db.reviews?.[id] : db.reviewsPre?.[id]
    if (!review || !('id' in review) || !db.reviewPayloads?.[review.id]?.document) return undefined
    const { previousReviewId } = review
    // Ends the loop: the first pass shows the document and fetches the earlier review, whose
    // arrival sends 'review-loaded' again. With that payload in the db this is false, nothing more
    // is fetched, and the changes get marked. An invitation doesn't fetch the earlier one.
    const isMissing = kind === 'reviews' && previousReviewId && !db.reviewPayloads[previousReviewId]
    return {
      ...show(db, review.id, review.info.title, previousReviewId),
      // What changed since the review before is marked as soon as that one is here.
      remoteFetches: isMissing
        ? [
            {
              ...remoteQuery('review-payloads', previousReviewId),
              noOfflineCache: true,
              onSuccess: event('review-loaded', { topic }),
            },
          ]
        : [],
    }
  },
  'review-not-loaded': ({ db, translate }, { topic, error }) => {
    // A late failure of a review that was left must not raise a notice over another topic.
    if (!sameTopic(topic, db.topic)) return undefined
    // Only the code 'not-found' says that the review is gone; an error without a code gets the
    // general text.
    const text =
      error?.code === 'not-found'
        ? translate('reviews.gone', 'Review was removed')
        : translate('reviews.not-loaded', 'Error loading review.')
    return { dispatch: [event('add-toast', { kind: 'error', text })] }
  },
  'toggle-review-sheet': ({ db }) => ({
    dbUpdates: [set(['ui', 'reviewSheet', 'open'], db.ui.reviewSheet?.open !== true)],
  }),
  'close-review-intro': () => ({ dbUpdates: [set(['ui', 'reviewSheet', 'introOpen'], false)] }),
  'start-review': ({ translate }, { shareToken }) => ({
    backendRequests: [
      {
        request: ['start-review', { shareToken }],
        requestKey: 'start-review',
        onSuccess: event('review-started', {}),
        errorNotice: { text: translate('reviews.not-started', 'Error starting review.') },
      },
    ],
  }),
  'review-started': (_context, { response }) =>
    response && { dispatch: [event('switch-topic', { topic: ['reviews', response.reviewId, response.draftId] })] },
  'set-review-conclusion': ({ db }, { text }) => keepConclusion(db, text),
  'conclude-review': ({ db, translate }, { reviewId }) => ({
    backendRequests: [
      {
        request: ['conclude-review', { reviewId, conclusion: db.ui.reviewConclusion ?? '' }],
        requestKey: 'conclude-review',
        onSuccess: event('review-concluded'),
        errorNotice: {
          text: translate('reviews.not-concluded', 'The review could not be concluded. Your comments are kept.'),
        },
      },
    ],
  }),
  'review-concluded': ({ db }) => ({
    ...keepConclusion(db, undefined),
    dispatch: [event('load-comments', { force: true })],
  }),
})
