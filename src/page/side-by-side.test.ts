import { expect, test } from 'vitest'
import { at, event } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { events } from './features/comments/events/loading'
import * as sidebars from './features/workspace/sidebars/events'

test.each([
  [1600, true],
  [1520, false],
  [1440, false],
  [1280, false],
])('a list of comments beside the reviews in a window of %i px comes to rest', (width, hasMargin) => {
  const page = testPage(
    {
      events: { ...sidebars.events, ...events },
      subscriptions: {
        ...sidebars.subscriptions,
        'comments-shown?': () => (subscribe) => {
          const { open, tab } = subscribe('left-sidebar') ?? {}
          return open === true && tab === 'comments'
        },
      },
      sidebarTabs: { reviews: { side: 'right', label: 'Reviews', order: 1, panel: () => null, visiting: true } },
      pathWatchers: { margin: { paths: [at('ui', 'leftSidebar')], event: event('fit-comment-margin') } },
    },
    { topic: ['drafts', 'd'], env: { window: { size: [width, 800], narrow: false } } },
  )
  page.send('restore-sidebars')
  page.send('show-right-sidebar-tab', { tab: 'reviews' })
  page.send('show-left-sidebar-tab', { tab: 'comments' })
  const { leftSidebar, rightSidebar, commentMarginWanted = false } = page.db.ui
  expect([leftSidebar?.open, rightSidebar?.open, commentMarginWanted]).toEqual([true, true, hasMargin])
})
