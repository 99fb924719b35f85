import { set } from '#domain/operations'
import { type AppDb, defineEvents, defineSubscriptions, type EffectsMap } from '#page/core'
import type { Side, SidebarState } from '../types'

const branch = { left: 'leftSidebar', right: 'rightSidebar' } as const
const settingPath = { left: ['leftSidebar', 'unpinned'], right: ['rightSidebar', 'unpinned'] } as const

const fallback = { left: { tab: 'nav', open: true }, right: { tab: 'story-elements', open: true } } as const

export const sidebarState = (db: AppDb, side: Side): SidebarState => ({
  ...fallback[side],
  unpinned: db.currentAccount?.userSettings[branch[side]]?.unpinned,
  ...db.ui[branch[side]],
})

const showTab = (side: Side, tab: string, pin?: boolean): EffectsMap => ({
  dbUpdates: [
    set(['ui', branch[side], 'tab'], tab),
    set(['ui', branch[side], 'open'], true),
    ...(pin ? [set(['ui', branch[side], 'unpinned'], false)] : []),
  ],
  dispatch: [['layout-change']],
})

function togglePin(db: AppDb, side: Side, { open, close }: { open?: boolean; close?: boolean }): EffectsMap {
  const unpinned = open ? false : close ? true : !sidebarState(db, side).unpinned
  return {
    dbUpdates: [set(['ui', branch[side], 'unpinned'], unpinned)],
    dispatch: [['set-user-setting', { path: [...settingPath[side]], value: unpinned }], ['layout-change']],
  }
}

export const events = defineEvents({
  'show-left-sidebar-tab': (_context, { tab, pin }) => showTab('left', tab, pin),
  'show-right-sidebar-tab': (_context, { tab = fallback.right.tab, pin }) => showTab('right', tab, pin),
  'toggle-left-sidebar-pin': ({ db }, params) => togglePin(db, 'left', params),
  'toggle-right-sidebar-pin': ({ db }, params) => togglePin(db, 'right', params),
})

export const subscriptions = defineSubscriptions({
  'left-sidebar': () => (subscribe) => ({
    ...fallback.left,
    unpinned: subscribe('user-setting', settingPath.left) === true,
    ...subscribe('sidebar-changes', 'left'),
  }),
  'right-sidebar': () => (subscribe) => ({
    ...fallback.right,
    unpinned: subscribe('user-setting', settingPath.right) === true,
    ...subscribe('sidebar-changes', 'right'),
  }),
  'sidebar-changes': (side) => ['ui', branch[side]],
})
