/*
 * Follows the caret into the title of a beat, once with a pinned sidebar and once with a floating
 * one. The beat is selected both times, but the sidebar's tab is asked for only when pinned.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { beatOrder, newBeat } from '#domain/outline'
import { event, set } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { events } from './events'

test.each([
  ['comes along with the caret', false, 1],
  ['stays away where it was put away, and would lie over the cards', true, 0],
])('the panel of a beat %s', (_what, unpinned, shown) => {
  const document = newDocument('velmorapro', [newParagraph('scene', { withId: 'scene' })])
  const page = testPage(
    { events },
    { document: { ...document, paragraphs: { ...document.paragraphs, toll: newBeat({ withId: 'toll' }) } } },
  )
  page.change(
    set(['ui', 'leftSidebar'], { unpinned }),
    set(['ui', 'focusState'], {
      ...{ paragraphId: 'toll', orderPath: beatOrder, place: 'beats' },
      ...{ field: 'title', offset: 0, length: 0, marks: {} },
    }),
  )
  // The page has the events but not the feature's path watcher, so moving the caret alone wouldn't
  // send this.
  page.run(event('follow-beat', {}))
  expect(page.db.ui.selectedBeat).toBe('toll')
  expect(page.heard('show-left-sidebar-tab')).toHaveLength(shown)
})
