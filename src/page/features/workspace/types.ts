import type { ComponentType } from 'react'
import type { NoParams } from '#page/core'
import type { IconId } from '#page/kit'

export interface SidebarState {
  tab?: string
  lastTab?: string
  open?: boolean
  /** Lies over the page and goes away again. */
  unpinned?: boolean
  width?: number
}

export type Side = 'left' | 'right'

/** A panel beside the page. */
export interface SidebarTab {
  side: Side
  label: string
  /** Its place among the tabs, from the left. */
  order: number
  panel: ComponentType
  icon?: IconId
}

declare module '#page/core' {
  interface Registries {
    /** Panels of the document screen; features add theirs. */
    sidebarTabs: Record<string, SidebarTab>
  }
  interface Subscriptions {
    'left-sidebar': () => SidebarState
    'right-sidebar': () => SidebarState
    /** What was changed since the page started. */
    'sidebar-changes': (side: Side) => SidebarState | undefined
  }
  interface Events {
    'show-left-sidebar-tab': { tab: string; pin?: boolean }
    'show-right-sidebar-tab': { tab?: string; mode?: string; pin?: boolean }
    'toggle-left-sidebar-pin': { open?: boolean; close?: boolean }
    'toggle-right-sidebar-pin': { open?: boolean; close?: boolean }
    'focus-nav-bar': NoParams
  }
}
