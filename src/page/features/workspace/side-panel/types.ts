import type { ComponentType } from 'react'
import type { AppEvent, ForDocuments, NoParams } from '#page/core'

/** What can stand between the sheet and the right sidebar. */
export interface SidePanel extends ForDocuments {
  view: ComponentType
  /** Puts away what the panel shows, after another one took its place or nothing did. */
  closed: AppEvent
  /** On a phone the sidebar's tab of the same name shows it. */
  inTab?: true
}

declare module '#page/core' {
  interface Registries {
    sidePanels: Record<string, SidePanel>
  }
  interface Subscriptions {
    'side-panel': () => string | undefined
    'side-panel-width': () => number | undefined
  }
  interface Events {
    /** With `close` it goes only when it is the one that shows. */
    'switch-side-panel': { panel: string; close?: boolean }
    /** No width: as usual. */
    'resize-side-panel': { width?: number }
    /** For a document that has just been opened. */
    'reset-side-panel': NoParams
  }
}
