import type { ComponentType } from 'react'
import type { AppEvent, ForDocuments, NoParams, Subscribe } from '#page/core'
import type { SidebarState } from '#page/editor'
import type { IconId } from '#page/kit'

export type Side = 'left' | 'right'

/** A panel beside the page. */
export interface SidebarTab extends ForDocuments {
  side: Side
  label: string
  /** Its place among the tabs, from the left. */
  order: number
  panel: ComponentType
  /** In its row, behind the tabs. */
  tools?: ComponentType
  /** Shown until another one is chosen; else the first one is. */
  usual?: true
  hidden?: (subscribe: Subscribe) => boolean
  /** Opened from elsewhere, and one of the tabs as long as it is open. */
  visiting?: true
  disabled?: (subscribe: Subscribe) => boolean
  /** Shown beside the label when there is at least one. */
  count?: (subscribe: Subscribe) => number | undefined
  /** For a tab that opens something else than a panel. */
  event?: AppEvent
  /** On a phone it fills the screen, from a tab with this icon. */
  phone?: { icon: IconId; order: number }
}

/** What takes the right sidebar for itself, without tabs, until it is left. */
export interface SidebarMode extends ForDocuments {
  panel: ComponentType
  /** Turns the mode off; `fromSidebar`: the sidebar shows something else already. */
  exit: (options: { close: true; fromSidebar?: true }) => AppEvent
  /** In place of the formatting toolbar. */
  toolbar?: ComponentType
  /** The text can be selected, and not changed. */
  locksText?: true
}

declare module '#page/editor' {
  interface SidebarState {
    tab?: string
    /** The tab that was opened last from elsewhere. */
    lastTab?: string
    /** In place of the tabs that the document offers. */
    tabList?: readonly string[]
    /** It floats, whatever the account keeps: over a document that is only read, or while notes have the middle. */
    floats?: 'reading' | 'research'
    /** Of the right one. */
    mode?: string
  }
}

declare module '#page/core' {
  interface Registries {
    sidebarTabs: Record<string, SidebarTab>
    sidebarModes: Record<string, SidebarMode>
  }
  interface Subscriptions {
    'left-sidebar': () => SidebarState | undefined
    'right-sidebar': () => SidebarState | undefined
  }
  interface Events {
    /** Both stand as the account had them last, as far as the window has room for them. */
    'restore-sidebars': NoParams
    /** What has the right sidebar for itself goes with the kind of document that it is for. */
    'leave-foreign-mode': NoParams
    'window-size-changed': NoParams
    /** For whoever came by a key, and goes on by keys there. */
    'go-to-sidebar-tab': { tab: string }
    'show-left-sidebar-tab': { tab?: string; pin?: boolean }
    'show-right-sidebar-tab': { tab?: string; mode?: string; pin?: boolean; options?: Partial<SidebarState> }
    'select-left-sidebar-tab': { tab: string; close?: boolean; selectOnly?: boolean }
    'select-right-sidebar-tab': { tab: string; close?: boolean; selectOnly?: boolean }
    'close-left-sidebar': NoParams
    'close-right-sidebar': NoParams
    'toggle-left-sidebar-pin': { open?: boolean; close?: boolean }
    'toggle-right-sidebar-pin': { open?: boolean; close?: boolean }
  }
}
