import type { ComponentType } from 'react'
import type { Id, Time } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { FoundWork } from '#page/sync'
import type { DeskData, Project, Script } from '#protocol'

/** The pages of the desk; the name stands in the address behind "/desk". */
export const deskSections = [
  'dashboard',
  'documents',
  'starred',
  'projects',
  'assignments',
  'teams',
  'reviews',
] as const
export type DeskSection = (typeof deskSections)[number]

/** How a section lists its scripts. */
export interface ListSettings {
  search?: string
  tab: 'all' | 'my' | 'others' | 'archived'
  sort: 'last-updated' | 'title' | 'episode'
  view: 'list' | 'card' | 'kanban'
}

/** A section's scripts in their order, and how many there are without search and tab. */
export interface ScriptList {
  scripts: readonly Script[]
  total: number
  filteredOut: number
}

export interface DeskUi {
  section?: DeskSection
  lastSection?: DeskSection
  projectId?: Id
  /** The folder of the project that the address names. */
  folderId?: Id
  /** Of which projects the folders are shown or not; absent: as it suits. */
  folderPanels?: Readonly<Record<Id, boolean>>
  listSettings?: Readonly<Partial<Record<DeskSection, Partial<ListSettings>>>>
  /** Drafts with work on this machine that the server hasn't confirmed. */
  unsyncedDraftIds?: readonly Id[]
  /** The script that the dialog asks about. */
  pendingDelete?: Id
  /** Somebody wanted to begin one for the writing month. */
  monthDocumentWantedAt?: Time
}

declare module '#page/core' {
  interface AppDb {
    deskUi?: DeskUi
  }
  interface Registries {
    /** What the desk shows for a section. */
    deskPages: Partial<Record<DeskSection, ComponentType>>
    /** What waits for the writer on the desk's first page; each draws nothing while there is nothing. */
    dashboardSections: Record<string, { order: number; view: ComponentType }>
  }
  interface Subscriptions {
    'desk-ui': () => DeskUi | undefined
    'desk-data': () => DeskData | undefined
    /** As the desk lists it, or as it was opened; never fetched. */
    'known-script': (id: Id) => Script | undefined
    /** As the desk lists it. */
    'desk-script-entry': (id: Id) => Script | undefined
    /** As it was opened. */
    'script-record': (id: Id) => Script | undefined
    'desk-section': () => DeskSection
    'list-settings': (section: DeskSection) => ListSettings
    /** All scripts that the desk lists, in the server's order. */
    'desk-scripts': () => readonly Script[]
    'desk-script-list': (section: DeskSection, unfiltered?: boolean) => ScriptList
    /** Where a new script may go, the newest project first. */
    'open-projects': () => readonly Project[]
    'project-record': (id: Id) => Project | undefined
    'pinned-script-ids': () => ReadonlySet<Id>
    /** These two are fetched where they are missing or old. */
    'script-by-id': (id: Id) => Script | undefined
    'project-by-id': (id: Id) => Project | undefined
    /** These three belong to the open document. */
    'current-script-id': () => Id | undefined
    'current-script': () => Script | undefined
    'current-project-id': () => Id | undefined
  }
  interface Events {
    /** `maxAge` 0 takes no copy for the present state, but shows one until the server has answered. */
    'fetch-desk': { force?: boolean; maxAge?: 0 }
    'fetch-desk-later': NoParams
    'desk-loaded': NoParams
    'leave-missing': NoParams
    'look-for-unsynced-work': NoParams
    'unsynced-work-found': { value?: readonly FoundWork[] }
    'set-desk-search': { section: DeskSection; text?: string }
    'set-desk-tab': { section: DeskSection; tab: ListSettings['tab'] }
    'set-desk-sort': { section: DeskSection; sort: ListSettings['sort'] }
    'set-desk-view': { section: DeskSection; view: ListSettings['view'] }
  }
}
