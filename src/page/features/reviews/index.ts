/*
 * Registers all that reviews add to the app: two topics, their screens, a sidebar tab, menu
 * entries, overlays and a command. Views come in through dynamic imports and most events through a
 * later one, while the handlers for entering and leaving a topic and the subscriptions are
 * imported directly and are there from the start. An open review and an invitation are separate
 * topics, 'reviews' and 'reviews-pre', which share the workspace screen and the handler for
 * leaving.
 */
import { defineFeature, event, type Subscribe } from '#page/core'
import { lazyPart, shownWhen } from '#page/kit'
import { WorkspaceContainer } from '../workspace'
import * as reading from './reading'
import { subscriptions } from './subscriptions'
import './types'

/**
 * The import stands inside the function, so the module is fetched when the part is first loaded; a
 * static import of the same view here would pull it into this module's own bundle.
 */
const ReviewsPanel = lazyPart(async () => (await import('./views/panel')).ReviewsPanel)
const RequestedReviews = lazyPart(async () => (await import('./views/desk-section')).RequestedReviews)
const ReviewBar = lazyPart(async () => (await import('./views/bar')).ReviewBar)
const ReviewSheet = lazyPart(
  async () => (await import('./views/sheet')).ReviewSheet,
  (subscribe) => subscribe('review-sheet').open === true,
)
const QuickIntro = lazyPart(
  async () => (await import('./views/reading')).QuickIntro,
  () => false,
)
const PrintBlock = lazyPart(
  async () => (await import('./views/reading')).PrintBlock,
  () => false,
)
const ReviewedOutline = lazyPart(async () => (await import('./views/outline')).ReviewedOutline)

/**
 * The prefix matches 'reviews' and 'reviews-pre' alike, so the bar and the overlays serve an
 * invitation as well. Another topic whose name begins this way would get them too.
 */
const isReview = (subscribe: Subscribe) => subscribe('topic')[0].startsWith('reviews')

/** Others read the script, say what they think of it, and the writer hears it when they are done. */
export const reviews = defineFeature({
  name: 'reviews',
  // These handlers exist only after their module has arrived, so what is needed on entering a
  // topic belongs in `reading` instead.
  laterEvents: async () => (await import('./later-events')).events,
  subscriptions,
  enterTopic: { reviews: reading.enterReview, 'reviews-pre': reading.enterInvitation },
  leaveTopic: { reviews: reading.leaveReview, 'reviews-pre': reading.leaveReview },
  topicOnline: { reviews: () => ({}), 'reviews-pre': () => ({}) },
  screens: { reviews: WorkspaceContainer, 'reviews-pre': WorkspaceContainer },
  deskPages: { reviews: RequestedReviews },
  dashboardSections: { reviews: { order: 50, view: RequestedReviews } },
  sidebarTabs: {
    reviews: {
      side: 'right',
      label: 'Reviews',
      order: 60,
      panel: ReviewsPanel,
      visiting: true,
    },
  },
  documentMenu: {
    reviews: {
      order: 90,
      // Whoever lacks the role gets undefined in place of an item.
      item: ({ subscribe, translate }) =>
        subscribe('script-editor-role?')
          ? {
              label: translate('reviews.reviews', 'Reviews'),
              icon: 'phosphor/clipboard-text',
              event: event('open-reviews'),
            }
          : undefined,
    },
  },
  workspaceParts: {
    'review-bar': { place: 'nav-bar', order: 10, view: ReviewBar, when: isReview },
    'reviewed-outline': {
      place: 'center',
      order: 5,
      view: ReviewedOutline,
      // Compared with true, because there may be no current review yet; until it is known to be an
      // outline this part stays away from the center.
      when: (subscribe) => isReview(subscribe) && subscribe('current-review')?.outline === true,
    },
  },
  overlays: {
    'review-sheet': shownWhen(isReview, ReviewSheet),
    'review-intro': shownWhen(isReview, QuickIntro),
    'review-print': shownWhen(isReview, PrintBlock),
  },
  commands: {
    reviews: [
      {
        id: 'reviews',
        labels: ['Reviews', 'Ask for a review', 'Show Reviews sidebar'],
        icon: 'phosphor/clipboard-text',
        events: [event('open-reviews')],
        whenAny: ['editable-document'],
        // The same role as for the entry in the document menu, so the two ways to open reviews
        // should change together.
        visible: (read) => read('script-editor-role?'),
      },
    ],
  },
})
