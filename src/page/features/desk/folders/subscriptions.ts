import { at, defineSubscriptions } from '#page/core'
import './types'

export const subscriptions = defineSubscriptions({
  'folder-record': (id) => at('folders', id),
  'project-folders': (projectId) => (subscribe) =>
    (subscribe('project-record', projectId)?.folderIds ?? [])
      .map((id) => subscribe('folder-record', id))
      .filter((folder) => folder !== undefined),
  'open-folder': () => (subscribe) => {
    const { folderId } = subscribe('desk-ui') ?? {}
    return folderId === undefined ? undefined : subscribe('folder-record', folderId)
  },
  'folder-panel-open?': () => (subscribe) => {
    const { projectId, folderPanels } = subscribe('desk-ui') ?? {}
    if (projectId === undefined) return false
    const isWorthIt = !subscribe('narrow-window?') && subscribe('project-folders', projectId).length > 0
    return folderPanels?.[projectId] ?? (isWorthIt || subscribe('open-folder') !== undefined)
  },
})
