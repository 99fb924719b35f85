import { expect, test } from 'vitest'
import { newSchedule } from '#domain/document'
import {
  type AppDb,
  type AppEvent,
  at,
  core,
  defineEffects,
  defineEvents,
  defineFeature,
  defineSubscriptions,
  event,
  System,
  uiState,
} from '#page/core'
import { events, subscriptions } from './events'

const exits: object[] = []

/** The sidebars alone, in a window of a width; what follows them is only heard. */
function open(width: number, userSettings: object = {}) {
  const sidebars = defineFeature({
    name: 'sidebars',
    events: { ...events, ...defineEvents({ 'layout-change': () => undefined }) },
    subscriptions: {
      ...subscriptions,
      ...defineSubscriptions({ 'document-kind': () => at('document', 'kind') }),
    },
    sidebarModes: {
      chat: {
        panel: () => null,
        exit: (options) => {
          exits.push(options)
          return event('noop')
        },
      },
    },
    effects: defineEffects({ backendRequests: () => undefined, urlQuery: () => undefined }),
  })
  const system = new System({
    features: [{ ...core, effects: {}, start: () => undefined }, uiState, sidebars],
    db: {
      topic: ['drafts', 'd'],
      appId: 'velmorapro',
      env: { platform: 'mac', appName: '', version: '', window: { size: [width, 800], narrow: width <= 768 } },
      currentAccount: { id: 'a', userSettings } as unknown as AppDb['currentAccount'],
      ui: {},
    },
  })
  const send = async (event: AppEvent) => {
    system.dispatch(event)
    await new Promise((resolve) => setTimeout(resolve))
    system.flush() // a slow machine lets the page paint in between
  }
  const pinned = () => [system.db.ui.leftSidebar, system.db.ui.rightSidebar].map((bar) => !bar?.unpinned)
  return { system, send, pinned }
}

test.each([
  ['as the account has them', 1440, { leftSidebar: { unpinned: true } }, [false, true]],
  ['both where there is room', 1440, {}, [true, true]],
  ['one in a small window', 1024, {}, [true, false]],
  ['the right one, when the left floats anyway', 1024, { leftSidebar: { unpinned: true } }, [false, true]],
  ['none where the sheet would be tiny', 800, {}, [false, false]],
  ['none in a narrow window', 700, {}, [false, false]],
])('they stand beside the page: %s', async (_name, width, settings, expected) => {
  const { send, pinned } = open(width, settings)
  await send(event('restore-sidebars'))
  expect(pinned()).toEqual(expected)
})

test('in a small window pinning one lets the other float, and the account remembers both', async () => {
  const { system, send, pinned } = open(1000)
  await send(event('restore-sidebars'))
  await send(event('toggle-right-sidebar-pin', {}))
  expect(pinned()).toEqual([false, true])
  expect(system.db.currentAccount?.userSettings).toMatchObject({
    leftSidebar: { unpinned: true },
    rightSidebar: { unpinned: false },
  })
  expect(Object.values(system.db.ui.toasts ?? {})).toHaveLength(1)
})

test('a window that grows again gives a sidebar its place back', async () => {
  const { system, send, pinned } = open(1000)
  await send(event('restore-sidebars'))
  system.store.apply([{ path: ['env', 'window'], set: { size: [1440, 800], narrow: false } }])
  await send(event('window-size-changed'))
  expect(pinned()).toEqual([true, true])
})

test('a tablet that is turned while a panel is open keeps its sidebars away from the script', async () => {
  const { system, send, pinned } = open(768)
  await send(event('restore-sidebars'))
  system.store.apply([
    { path: ['ui', 'sidePanelState'], set: { open: true } },
    { path: ['env', 'window'], set: { size: [1024, 768], narrow: false } },
  ])
  await send(event('window-size-changed'))
  expect(pinned()).toEqual([false, false])
})

test('a mode takes the right sidebar until a tab is chosen there', async () => {
  const { system, send } = open(1440, { rightSidebar: { unpinned: true } })
  await send(event('restore-sidebars'))
  await send(event('show-right-sidebar-tab', { mode: 'chat' }))
  expect(system.db.ui.rightSidebar).toMatchObject({ mode: 'chat', open: true, unpinned: false })
  await send(event('select-right-sidebar-tab', { tab: 'stash' }))
  expect(system.db.ui.rightSidebar).toMatchObject({ mode: undefined, tab: 'stash', open: true })
  expect(exits).toEqual([{ close: true, fromSidebar: true }])
})

test('what belongs to scripts leaves the sidebar when a schedule opens', async () => {
  const { system, send } = open(1440)
  await send(event('restore-sidebars'))
  await send(event('show-right-sidebar-tab', { mode: 'chat' }))
  await send(event('leave-foreign-mode'))
  expect(system.db.ui.rightSidebar?.mode).toBe('chat')
  system.store.apply([{ path: ['document'], set: newSchedule() }])
  await send(event('leave-foreign-mode'))
  expect(system.db.ui.rightSidebar?.mode).toBeUndefined()
})

test('choosing the open tab of a floating sidebar closes it, of a pinned one changes nothing', async () => {
  const { system, send } = open(1440, { leftSidebar: { unpinned: true } })
  await send(event('restore-sidebars'))
  await send(event('show-left-sidebar-tab', { tab: 'nav' }))
  await send(event('select-left-sidebar-tab', { tab: 'nav' }))
  expect(system.db.ui.leftSidebar?.open).toBe(false)
  await send(event('show-right-sidebar-tab', { tab: 'stash' }))
  await send(event('select-right-sidebar-tab', { tab: 'stash' }))
  expect(system.db.ui.rightSidebar?.open).toBe(true)
})
