import {
  type AppEvent,
  at,
  defineEvents,
  defineSubscriptions,
  type EffectsMap,
  type EventContext,
  event,
  isForDocument,
  saveSetting,
  setting,
} from '#page/core'
import { showOnPhone } from '../phone/state'
import { branch, otherSide, restoredSidebars, roomForSidebars, setSidebar, sidebarState, tabId } from './state'
import type { Side } from './types'

const toggleEvent = { left: 'toggle-left-sidebar-pin', right: 'toggle-right-sidebar-pin' } as const
const closeEvent = { left: 'close-left-sidebar', right: 'close-right-sidebar' } as const
const measureAgain: AppEvent = event('layout-change', {})

function togglePin(
  { db, translate }: EventContext,
  side: Side,
  { open, close }: { open?: boolean; close?: boolean },
): EffectsMap {
  // There both float, whatever the account wants; once it is over, they stand as they did.
  if (db.ui.focusMode)
    return {
      dispatch: [event('set-focus-mode', { off: true }), event(toggleEvent[side], close ? { close } : { open: true })],
    }
  const unpinned = close || !(open || sidebarState(db, side).unpinned)
  const other = otherSide[side]
  const makesWay = !unpinned && !sidebarState(db, other).unpinned && roomForSidebars(db) < 2
  const text = translate(
    'sidebar.small-screen-text',
    'Your current screen size is too small to allow both sidebars to be pinned. We will unpin the other one for you.',
  )
  return {
    dbUpdates: [setSidebar(db, side, { unpinned, open: !unpinned })],
    dispatch: [
      saveSetting(setting(branch[side], 'unpinned'), unpinned),
      ...(makesWay
        ? [
            event('add-toast', {
              heading: translate('sidebar.small-screen', 'Small screen'),
              text,
              kind: 'info',
              duration: 8000,
            }),
            event(toggleEvent[other], { close: true }),
          ]
        : [measureAgain]),
    ],
  }
}

/** Turns the mode off that the right sidebar was in; who shows something else there has changed the sidebar already. */
function exitMode({ registry }: EventContext, mode: string | undefined, next?: string): AppEvent[] {
  const exit = mode === next || mode === undefined ? undefined : registry('sidebarModes')[mode]?.exit
  return exit
    ? [exit({ close: true, fromSidebar: true }), ...(next ? [] : [event('set-url-query', { key: 'mode' })])]
    : []
}

/** A pinned sidebar is always open: only one that floats can be closed. */
const close = ({ db }: EventContext, side: Side): EffectsMap | undefined =>
  sidebarState(db, side).unpinned && sidebarState(db, side).open
    ? { dbUpdates: [setSidebar(db, side, { open: false })] }
    : undefined

function selectTab(
  context: EventContext,
  side: Side,
  { tab, close: closing, selectOnly }: { tab: string; close?: boolean; selectOnly?: boolean },
): EffectsMap {
  const { open, mode, ...state } = sidebarState(context.db, side)
  if (tab === state.tab && !selectOnly) return { dispatch: [event(closeEvent[side])] }
  return {
    dispatchBefore: exitMode(context, mode),
    dbUpdates: [setSidebar(context.db, side, { tab, open: selectOnly ? open : !closing, mode: undefined })],
  }
}

/** On a phone the panel fills the screen. */
const onPhone = ({ read, registry }: EventContext, tab: string | undefined) =>
  tab !== undefined && read('narrow-screen?') && registry('sidebarTabs')[tab]?.phone ? [showOnPhone(tab)] : []

/** The right one makes way for the left, unless it has a visitor, who would be gone with it. */
function restored({ db, registry }: EventContext) {
  const { tab, open, unpinned } = sidebarState(db, 'right')
  const isVisited = open && !unpinned && tab !== undefined && registry('sidebarTabs')[tab]?.visiting
  return restoredSidebars(db, isVisited ? ['right', 'left'] : ['left', 'right'])
}

export const events = defineEvents({
  'go-to-sidebar-tab': ({ registry }, { tab }) => ({
    dispatch: [
      event(registry('sidebarTabs')[tab]?.side === 'right' ? 'show-right-sidebar-tab' : 'show-left-sidebar-tab', {
        tab,
      }),
      event('focus-element', { id: tabId(tab) }),
    ],
  }),
  'restore-sidebars': (context) => ({ dbUpdates: restored(context), dispatchAfter: [measureAgain] }),
  'window-size-changed': (context) =>
    context.db.ui.leftSidebar && { dbUpdates: restored(context), dispatch: [measureAgain] },
  'show-left-sidebar-tab': (context, { tab, pin }) => {
    const { db } = context
    const state = sidebarState(db, 'left')
    return {
      dbUpdates: [setSidebar(db, 'left', { open: true, tab: tab ?? state.tab }), ...onPhone(context, tab)],
      dispatch: pin && state.unpinned ? [event('toggle-left-sidebar-pin', {})] : [],
    }
  },
  'show-right-sidebar-tab': (context, { tab, options, pin, mode }) => {
    const { db } = context
    const state = { ...sidebarState(db, 'right'), ...options }
    const shown = tab ?? state.tab ?? state.lastTab
    return {
      dbUpdates: [
        setSidebar(db, 'right', { ...options, open: true, tab: shown, lastTab: shown, mode }),
        ...onPhone(context, shown),
      ],
      dispatch: [
        ...(options ? [measureAgain] : []),
        ...((mode || pin) && state.unpinned ? [event('toggle-right-sidebar-pin', {})] : []),
        ...exitMode(context, state.mode, mode),
      ],
    }
  },
  'leave-foreign-mode': (context) => {
    const { db, read, registry } = context
    const { mode } = sidebarState(db, 'right')
    const known = mode === undefined ? undefined : registry('sidebarModes')[mode]
    if (!known || isForDocument(known, read)) return undefined
    return { dbUpdates: [setSidebar(db, 'right', { mode: undefined })], dispatch: exitMode(context, mode) }
  },
  'select-left-sidebar-tab': (context, params) => selectTab(context, 'left', params),
  'select-right-sidebar-tab': (context, params) => selectTab(context, 'right', params),
  'close-left-sidebar': (context) => close(context, 'left'),
  'close-right-sidebar': (context) => close(context, 'right'),
  'toggle-left-sidebar-pin': (context, params) => togglePin(context, 'left', params),
  'toggle-right-sidebar-pin': (context, params) => togglePin(context, 'right', params),
})

export const subscriptions = defineSubscriptions({
  'left-sidebar': () => at('ui', 'leftSidebar'),
  'right-sidebar': () => at('ui', 'rightSidebar'),
})
