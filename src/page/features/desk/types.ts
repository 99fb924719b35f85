import type { ComponentType } from 'react'
import type { Id } from '#domain/ids'
import type { Path } from '#domain/paths'
import type { Cached, NoParams } from '#page/core'
import type { Refused } from '#page/sync/types'
import type { CreateScriptAnswer, DeskData, Folder, Project, Script } from '#protocol'

/** The pages of the desk; the name stands in the address behind "/desk". */
export type DeskSection = 'dashboard' | 'documents' | 'starred' | 'projects' | 'assignments' | 'teams' | 'reviews'

/** How a section lists its scripts. */
export interface ListSettings {
  search?: string
  tab: 'all' | 'my' | 'others' | 'archived'
  sort: 'last-updated' | 'title' | 'episode'
  view: 'list' | 'card'
}

/** A section's scripts in their order, and how many there are without search and tab. */
export interface ScriptList {
  scripts: readonly Script[]
  total: number
  filteredOut: number
}

/** Where in a project the writer is. */
export interface FolderView {
  folderId?: Id
  folder?: Folder
  /** The folder and all that it lies in, the outermost first. */
  path: readonly Folder[]
  hasSubfolders: boolean
}

export interface DeskUi {
  section?: DeskSection
  lastSection?: DeskSection
  projectId?: Id
  folderView?: FolderView
  listSettings?: Readonly<Partial<Record<DeskSection, Partial<ListSettings>>>>
  /** The script that the dialog asks about. */
  pendingDelete?: Id
}

/** What a new script is made of; whatever is absent is left to the server. */
export interface NewScript {
  projectId?: Id
  file?: File
  importLink?: string
  /** Copies this script. */
  scriptId?: Id
  title?: string
}

declare module '#page/core' {
  interface AppDb {
    deskUi?: DeskUi
  }
  interface Forms {
    'delete-script': { confirmation: string }
    'new-script': {
      id: Id
      title: string
      subtitle: string
      writtenBy: string
      pageTarget: number
      projectId: Id
      templateId: Id
      importLink: string
      fileName: string
      busy: boolean
      error: string
    }
  }
  interface UiValues {
    'script-title': string
    'script-subtitle': string
    'project-choice': Id
  }
  interface Registries {
    /** What the desk shows for a section. */
    deskPages: Partial<Record<DeskSection, ComponentType>>
    /** What waits for the writer on the desk's first page; each draws nothing while there is nothing. */
    dashboardSections: Record<string, ComponentType>
  }
  interface Subscriptions {
    'desk-ui': () => DeskUi | undefined
    'desk-data': () => Cached<DeskData> | undefined
    /** As the desk lists it, or as it was opened; never fetched. */
    'known-script': (id: Id) => Script | undefined
    'desk-script-entry': (id: Id) => Script | undefined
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
    'script-by-id': (id: Id) => Cached<Script> | undefined
    'project-by-id': (id: Id) => Cached<Project> | undefined
    /** These three belong to the open document. */
    'current-script-id': () => Id | undefined
    'current-script': () => Cached<Script> | undefined
    'current-project-id': () => Id | undefined
  }
  interface Events {
    'fetch-desk': { force?: boolean; maxAge?: number }
    'desk-loaded': NoParams
    'set-desk-search': { section: DeskSection; text?: string }
    'set-desk-tab': { section: DeskSection; tab: ListSettings['tab'] }
    'set-desk-sort': { section: DeskSection; sort: ListSettings['sort'] }
    'set-desk-view': { section: DeskSection; view: ListSettings['view'] }

    'open-new-script-dialog': { projectId?: Id; import?: boolean; importLink?: string }
    'close-new-script-dialog': NoParams
    'check-import-file': { fileName?: string }
    'create-or-import-script': NewScript
    'script-created': { response?: CreateScriptAnswer }
    'create-script-failed': Refused

    'script-change-refused': { scriptId: Id; before: Readonly<Partial<Script>>; failure: string } & Refused
    'duplicate-script': { scriptId: Id; title: string }
    'toggle-pin-script': { scriptId: Id }
    'archive-script': { scriptId: Id }
    'unarchive-script': { scriptId: Id }
    'rename-script': { scriptId: Id }
    'save-script-title': { scriptId: Id }
    'move-script-to-project': { scriptId: Id }
    'save-script-project': { scriptId: Id }
    'move-script': { scriptId: Id; projectId?: Id }
    'ask-delete-script': { scriptId: Id }
    'cancel-delete-script': NoParams
    'delete-script': NoParams
    'script-deleted': { scriptId: Id }
    'reset-offline-cache': { scriptId: Id; quiet?: boolean }
    'update-script-record': { scriptId: Id; changes: Readonly<Partial<Script>> }
    /** Shared by all who work on the script. */
    'update-script-settings': { scriptId: Id; changes: readonly (readonly [path: Path, value: unknown])[] }
    'add-script-tag': { scriptId: Id; tag: string }
    'remove-script-tag': { scriptId: Id; tag: string }
  }
}
