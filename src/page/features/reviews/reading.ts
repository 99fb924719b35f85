import { markDocumentChanges } from '#domain/compare'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  type EffectsMap,
  event,
  set,
  type Topic,
  type TopicEffects,
  topicPath,
} from '#page/core'
import { sameTopic } from '#page/sync'
import { remoteQuery } from '#protocol'
import { survivingUi } from '../drafts'

const patience = 15_000

/** Readers have the script's contents and what they say of it beside the page, and nothing of its writers'. */
const readersTabs = ['nav', 'comments']

const away = { floats: true, unpinned: true, open: false, mode: undefined } as const

const emptySheet = ({ ui }: AppDb, draftId: string | undefined) => [
  set(['ui'], {
    ...survivingUi(ui),
    readOnly: true,
    loading: 'draft-load',
    draft: draftId === undefined ? undefined : { id: draftId },
    leftSidebar: { ...ui.leftSidebar, ...away, tabList: readersTabs, tab: 'nav' },
    rightSidebar: { ...ui.rightSidebar, ...away, tabList: [], tab: undefined, lastTab: undefined },
  }),
  set(['document'], undefined),
  set(['syncSession'], undefined),
]

const asked = (topic: Topic, query: ReturnType<typeof remoteQuery>, onSuccess: AppEvent) => ({
  ...query,
  timeout: patience,
  noOfflineCache: true,
  onSuccess,
  onFailure: event('review-not-loaded', { topic }),
})

export const enterInvitation: TopicEffects = ({ db }, topic) => {
  const [, token = ''] = topic
  const loaded: AppEvent = event('review-invitation-loaded', { topic })
  return {
    navigate: { path: topicPath(topic), topic },
    dbUpdates: [...emptySheet(db, undefined), set(['ui', 'reviewSheet'], { open: true })],
    remoteFetches: [{ ...asked(topic, remoteQuery('reviews-pre', token), loaded), force: true }],
  }
}

export const enterReview: TopicEffects = ({ db }, topic) => {
  const [, reviewId = '', draftId = ''] = topic
  if (!reviewId || !draftId) return { dispatchAfter: [event('switch-topic', { topic: ['desk'], force: true })] }
  const loaded: AppEvent = event('review-loaded', { topic })
  const cameByLink = db.topic[0] === 'reviews-pre'
  return {
    navigate: { path: topicPath(topic), topic },
    dbUpdates: [...emptySheet(db, draftId), set(['ui', 'reviewSheet'], { open: !cameByLink, introOpen: cameByLink })],
    remoteFetches: [
      { ...asked(topic, remoteQuery('reviews', reviewId), loaded), force: true },
      asked(topic, remoteQuery('review-payloads', reviewId), loaded),
    ],
  }
}

/** The writer's own panels come back with the writer's own drafts. */
export const leaveReview: TopicEffects = ({ db }) => ({
  dbUpdates: [
    set(['document'], undefined),
    set(['ui', 'leftSidebar'], { ...db.ui.leftSidebar, tabList: undefined, floats: false }),
    set(['ui', 'rightSidebar'], { ...db.ui.rightSidebar, tabList: undefined, floats: false }),
  ],
})

const conclusionsKey = 'review-conclusions'

/** Last words that weren't sent yet, by their reviews: also from an earlier visit. */
const conclusions = ({ env }: AppDb): Readonly<Record<string, string>> =>
  env.conclusions ?? (env.storedValues?.[conclusionsKey] as Readonly<Record<string, string>> | undefined) ?? {}

function keepConclusion(db: AppDb, text: string | undefined): EffectsMap {
  const { [db.topic[1] ?? '']: _before, ...others } = conclusions(db)
  const all = text ? { ...others, [db.topic[1] ?? '']: text } : others
  return {
    dbUpdates: [set(['ui', 'reviewConclusion'], text), set(['env', 'conclusions'], all)],
    storage: { current: { [conclusionsKey]: all } },
  }
}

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
    if (!sameTopic(topic, db.topic) || !review || !('id' in review)) return undefined
    if (review.reviewerId !== undefined && review.reviewerId === db.currentAccount?.id)
      return { dispatch: [event('switch-topic', { topic: ['reviews', review.id, review.draftId] })] }
    const payload = remoteQuery('review-payloads', review.id, token)
    return { remoteFetches: [{ ...asked(topic, payload, event('review-loaded', { topic })), force: true }] }
  },
  'review-loaded': ({ db }, { topic }) => {
    if (!sameTopic(topic, db.topic)) return undefined
    const [kind, id = ''] = topic
    const review = kind === 'reviews' ? db.reviews?.[id] : db.reviewsPre?.[id]
    if (!review || !('id' in review) || !db.reviewPayloads?.[review.id]?.document) return undefined
    const { previousReviewId } = review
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
    if (!sameTopic(topic, db.topic)) return undefined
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
