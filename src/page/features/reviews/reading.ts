/*
 * Builds the effects for entering and leaving the topics under which a review is read. Entering
 * resets the sheet and the document first, then fetches by the token or review id found in the
 * topic. The answer and failure events carry that topic along, so their handlers can tell which
 * visit they belong to. Leaving clears the document again and lifts the tab lists and the floating
 * that were set on entry.
 */
import { type AppDb, type AppEvent, event, set, type Topic, type TopicEffects, topicPath } from '#page/core'
import { remoteQuery } from '#protocol'
import { survivingUi } from '../drafts'

const patience = 15_000

/** Readers have the script's contents and what they say of it beside the page, and nothing of its writers'. */
const readersTabs = ['nav', 'comments']

const away = { floats: 'reading', unpinned: true, open: false, mode: undefined } as const

/**
 * Replaces the whole of 'ui', so callers put it ahead of their own update of 'reviewSheet'. An
 * invitation passes no draft id, as its topic holds just a token.
 */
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

export const asked = (topic: Topic, query: ReturnType<typeof remoteQuery>, onSuccess: AppEvent) => ({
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
  // Both ids are needed: ['reviews', 'r1'] without a draft id goes to the desk, with nothing reset
  // or fetched.
  if (!reviewId || !draftId) return { dispatchAfter: [event('switch-topic', { topic: ['desk'], force: true })] }
  const loaded: AppEvent = event('review-loaded', { topic })
  // Here db.topic is still the topic being left. Coming from an invitation opens the intro and
  // keeps the sheet closed; any other way in does the reverse.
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
    set(['ui', 'leftSidebar'], { ...db.ui.leftSidebar, tabList: undefined, floats: undefined }),
    set(['ui', 'rightSidebar'], { ...db.ui.rightSidebar, tabList: undefined, floats: undefined }),
  ],
})
