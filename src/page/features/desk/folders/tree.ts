import type { Id } from '#domain/ids'
import type { Folder } from '#protocol'
import { byText } from '../script-list'

export interface FolderPlace {
  folder: Folder
  /** The project itself has 0. */
  depth: number
}

/** All folders from top to bottom, each before what lies in it. */
export function folderTree(folders: readonly Folder[], parentId?: Id, depth = 1): FolderPlace[] {
  return folders
    .filter((folder) => folder.parentId === parentId)
    .toSorted((a, b) => byText(a.name, b.name))
    .flatMap((folder) => [{ folder, depth }, ...folderTree(folders, folder.id, depth + 1)])
}

/** The folder and all that it lies in, the outermost first. */
function folderPath(folders: readonly Folder[], folderId: Id | undefined, below: Folder[] = []): Folder[] {
  const folder = folders.find(({ id }) => id === folderId)
  return !folder || below.includes(folder) ? below : folderPath(folders, folder.parentId, [folder, ...below])
}

/** A folder can go anywhere but into itself and what lies in it; where it is already, nothing would happen. */
export const canMoveInto = (folders: readonly Folder[], folder: Folder, parentId: Id | undefined): boolean =>
  folder.parentId !== parentId && !folderPath(folders, parentId).includes(folder)
