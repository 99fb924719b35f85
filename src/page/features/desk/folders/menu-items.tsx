import type { Id } from '#domain/ids'
import type { AppEvent, ViewContext } from '#page/core'
import type { MenuItem } from '#page/kit'
import { folderTree } from './tree'

interface Places {
  projectId: Id
  current: Id | undefined
  canGo?: (folderId: Id | undefined) => boolean
  event: (folderId: Id | undefined) => AppEvent
}

/** The project and its folders as they lie in each other, to choose a place among them. */
export function folderItems({ subscribe }: ViewContext, { projectId, current, canGo, event }: Places): MenuItem[] {
  const places = [
    { id: undefined, name: subscribe('project-record', projectId)?.name ?? '', depth: 0 },
    ...folderTree(subscribe('project-folders', projectId)).map(({ folder, depth }) => ({ ...folder, depth })),
  ]
  return places.map(({ id, name, depth }) => ({
    key: id ?? projectId,
    label: <span style={{ paddingLeft: depth * 16 }}>{name}</span>,
    written: true,
    radio: true,
    checked: id === current,
    disabled: id !== current && canGo?.(id) === false,
    event: event(id),
  }))
}
