import type { Id } from '#domain/ids'
import type { AppDb } from '#page/core'
import type { Folder } from '#protocol'
import type { FolderView } from './types'

/** The folder and all that it lies in, the outermost first. */
function ancestors(folders: AppDb['folders'], folderId: Id | undefined, below: readonly Folder[] = []): Folder[] {
  const folder = folderId === undefined ? undefined : folders?.[folderId]
  if (!folder || below.includes(folder)) return [...below]
  return ancestors(folders, folder.parentId, [folder, ...below])
}

/** Where in a project the writer is; outside projects there is nothing to say. */
export function folderView({ projects, folders }: AppDb, projectId?: Id, folderId?: Id): FolderView | undefined {
  if (projectId === undefined) return undefined
  const siblings = projects?.[projectId]?.folderIds ?? []
  return {
    folderId,
    folder: folderId === undefined ? undefined : folders?.[folderId],
    path: ancestors(folders, folderId),
    hasSubfolders: siblings.some((id) => folders?.[id] !== undefined && folders[id].parentId === folderId),
  }
}
