import { expect, test } from 'vitest'
import { newSchedule } from '#domain/document'
import { at, event } from '#page/core'
import { type Part, testPage } from '#page/core/testing/page'
import type { UserSettings } from '#protocol'
import { events, subscriptions } from './events'
import type { SidebarMode } from './types'

const exits: object[] = []

/** The sidebars alone, in a window of a width. */
function open(width: number, userSettings: Part<UserSettings> = {}) {
  const chat: SidebarMode = {
    panel: () => null,
    exit: (options) => {
      exits.push(options)
      return event('noop')
    },
  }
  const page = testPage(
    {
      events,
      subscriptions: { ...subscriptions, 'document-kind': () => at('document', 'kind') },
      sidebarModes: { chat },
      sidebarTabs: { reviews: { side: 'right', label: 'Reviews', order: 1, panel: () => null, visiting: true } },
    },
    { env: { window: { size: [width, 800], narrow: width <= 768 } }, currentAccount: { id: 'a', userSettings } },
  )
  const pinned = () => [page.db.ui.leftSidebar, page.db.ui.rightSidebar].map((bar) => !bar?.unpinned)
  return Object.assign(page, { pinned })
}

test.each([
  ['as the account has them', 1440, { leftSidebar: { unpinned: true } }, [false, true]],
  ['both where there is room', 1440, {}, [true, true]],
  ['one in a small window', 1024, {}, [true, false]],
  ['the right one, when the left floats anyway', 1024, { leftSidebar: { unpinned: true } }, [false, true]],
  ['none where the sheet would be tiny', 800, {}, [false, false]],
  ['none in a narrow window', 700, {}, [false, false]],
])('they stand beside the page: %s', (_name, width, settings, expected) => {
  const page = open(width, settings)
  page.send('restore-sidebars')
  expect(page.pinned()).toEqual(expected)
})

test('in a small window pinning one lets the other float, and the account remembers both', () => {
  const page = open(1000)
  page.send('restore-sidebars')
  page.send('toggle-right-sidebar-pin', {})
  expect(page.pinned()).toEqual([false, true])
  expect(page.db.currentAccount?.userSettings).toMatchObject({
    leftSidebar: { unpinned: true },
    rightSidebar: { unpinned: false },
  })
  expect(Object.values(page.db.ui.toasts ?? {})).toHaveLength(1)
})

test('where comments leave room for one sidebar, it is the one that somebody opened for a while', () => {
  const page = open(1440)
  page.send('restore-sidebars')
  page.send('show-right-sidebar-tab', { tab: 'reviews' })
  page.change({ path: ['ui', 'commentMarginWanted'], set: true })
  page.send('restore-sidebars')
  expect(page.pinned()).toEqual([false, true])
  page.send('select-right-sidebar-tab', { tab: 'stash' })
  page.send('restore-sidebars')
  expect(page.pinned()).toEqual([true, false])
})

test('a window that grows again gives a sidebar its place back', () => {
  const page = open(1000)
  page.send('restore-sidebars')
  page.change({ path: ['env', 'window'], set: { size: [1440, 800], narrow: false } })
  page.send('window-size-changed')
  expect(page.pinned()).toEqual([true, true])
})

test('a tablet that is turned while a panel is open keeps its sidebars away from the script', () => {
  const page = open(768)
  page.send('restore-sidebars')
  page.change(
    { path: ['ui', 'sidePanelState'], set: { open: true } },
    { path: ['env', 'window'], set: { size: [1024, 768], narrow: false } },
  )
  page.send('window-size-changed')
  expect(page.pinned()).toEqual([false, false])
})

test('a mode takes the right sidebar until a tab is chosen there', () => {
  const page = open(1440, { rightSidebar: { unpinned: true } })
  page.send('restore-sidebars')
  page.send('show-right-sidebar-tab', { mode: 'chat' })
  expect(page.db.ui.rightSidebar).toMatchObject({ mode: 'chat', open: true, unpinned: false })
  page.send('select-right-sidebar-tab', { tab: 'stash' })
  expect(page.db.ui.rightSidebar).toMatchObject({ mode: undefined, tab: 'stash', open: true })
  expect(exits).toEqual([{ close: true, fromSidebar: true }])
})

test('what belongs to scripts leaves the sidebar when a schedule opens', () => {
  const page = open(1440)
  page.send('restore-sidebars')
  page.send('show-right-sidebar-tab', { mode: 'chat' })
  page.send('leave-foreign-mode')
  expect(page.db.ui.rightSidebar?.mode).toBe('chat')
  page.change({ path: ['document'], set: newSchedule() })
  page.send('leave-foreign-mode')
  expect(page.db.ui.rightSidebar?.mode).toBeUndefined()
})

test('choosing the open tab of a floating sidebar closes it, of a pinned one changes nothing', () => {
  const page = open(1440, { leftSidebar: { unpinned: true } })
  page.send('restore-sidebars')
  page.send('show-left-sidebar-tab', { tab: 'nav' })
  page.send('select-left-sidebar-tab', { tab: 'nav' })
  expect(page.db.ui.leftSidebar?.open).toBe(false)
  page.send('show-right-sidebar-tab', { tab: 'stash' })
  page.send('select-right-sidebar-tab', { tab: 'stash' })
  expect(page.db.ui.rightSidebar?.open).toBe(true)
})
