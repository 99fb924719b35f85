import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Folder } from '#protocol'

declare module '#page/core' {
  interface UiValues {
    'new-folder-name': string
    'folder-name': string
  }
  interface Subscriptions {
    'folder-record': (id: Id) => Folder | undefined
    'project-folders': (projectId: Id) => readonly Folder[]
    /** The folder of the shown project that the writer is in; none at the project's root. */
    'open-folder': () => Folder | undefined
    'folder-panel-open?': () => boolean
  }
  interface Events {
    'toggle-project-folder-panel': NoParams
    'add-folder': { projectId: Id; parentId?: Id }
    'create-folder': { projectId: Id; parentId?: Id }
    'ask-rename-folder': { folderId: Id }
    'rename-folder': { folderId: Id }
    'ask-delete-folder': { folderId: Id }
    'delete-folder': { folderId: Id }
    'folder-deleted': { folderId: Id; parentId?: Id }
    'move-folder': { folderId: Id; parentId?: Id }
    'folder-not-moved': { folderId: Id; parentId?: Id; error?: { message?: string }; told?: boolean }
    'move-script-to-folder': { scriptId: Id; folderId?: Id }
  }
}
