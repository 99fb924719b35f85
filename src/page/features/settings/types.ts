import type { ComponentType } from 'react'
import type { Id } from '#domain/ids'
import type { ForDocuments, NoParams, Subscribe } from '#page/core'

export type SettingsSection = 'account' | 'document' | 'elements' | 'project' | 'production'

export type SettingsPageKey =
  | 'account/about'
  | 'account/ai-preferences'
  | 'account/app'
  | 'account/backups'
  | 'account/notifications'
  | 'account/profile'
  | 'account/security'
  | 'account/templates'
  | 'display-preferences'
  | 'document/layout'
  | 'headers-footers'
  | 'info'
  | 'kind-format'
  | 'notes'
  | 'page'
  | 'production/breakdown-tags'
  | 'production/distribution'
  | 'production/locked-pages'
  | 'production/revisions'
  | 'production/scene-numbers'
  | 'production/slugline-colors'
  | 'project/api-keys'
  | 'project/contacts'
  | 'project/export'
  | 'project/general'
  | 'statuses'
  | 'statuses/project'
  | 'title-page'

/** A page, or a section, whose first page is meant. */
export type SettingsPlace = SettingsPageKey | SettingsSection

export interface SettingsPage extends ForDocuments {
  section: SettingsSection
  /** What it is called; a function where that depends on whose it is. */
  label: string | ((subscribe: Subscribe) => string)
  /** Its place in the section's list; the first one that is offered opens with the section. */
  order: number
  view: ComponentType
  /** Beside its title. */
  tools?: ComponentType
  /** Where one page is about several things: what stands in place of its label, in the list and above the page. */
  entries?: ComponentType
  title?: ComponentType
  /** Absent: always. */
  when?: (subscribe: Subscribe) => boolean
}

declare module '#page/core' {
  interface Registries {
    settingsPages: Partial<Record<SettingsPageKey, SettingsPage>>
  }
  interface Modals {
    'settings-dialog': undefined
  }
  interface UiState {
    settings?: {
      page?: string
      projectId?: Id
      /** What the page is about, where it has several entries. */
      subSection?: string
    }
  }
  interface Subscriptions {
    'settings-state': () => UiState['settings']
    /** Those of all scripts that the account may read. */
    'known-tags': () => { tags: readonly string[] } | undefined
  }
  interface Events {
    /** Opens the dialog. */
    'open-settings': { page?: SettingsPlace; projectId?: Id }
    'show-settings-page': { page: SettingsPlace; subSection?: string }
    /** An address that names a page of the settings leads there once its document is on screen. */
    'open-linked-settings': NoParams
  }
}
