import type { Id } from '#domain/ids'
import { answeredName, defineEvents, type EventContext, event, set, uiValue } from '#page/core'
import { longestName } from '#protocol'
import { changeScript, scriptOf } from '../script-actions/change-script'
import { canMoveInto } from './tree'

/** What keeps a folder from having this name beside the others. */
function nameFault({ read, translate }: EventContext, typed: string, projectId: Id, parentId?: Id, self?: Id) {
  const name = typed.trim()
  if (!name) return translate('folders.no-name', 'Folder name is required')
  const taken = read('project-folders', projectId).some(
    (other) =>
      other.parentId === parentId && other.id !== self && other.name.trim().toLowerCase() === name.toLowerCase(),
  )
  return taken ? translate('folders.name-taken', 'Folder name already exists') : undefined
}

const folderTopic = (projectId: Id, folderId: Id | undefined) =>
  folderId === undefined
    ? (['desk', 'projects', projectId] as const)
    : (['desk/project-folder', projectId, folderId] as const)

export const events = defineEvents({
  'toggle-project-folder-panel': ({ db, read }) => {
    const { projectId, folderId } = db.deskUi ?? {}
    if (projectId === undefined) return undefined
    const open = !read('folder-panel-open?')
    return {
      dbUpdates: [set(['deskUi', 'folderPanels', projectId], open)],
      // Without the panel the whole project is shown, and new scripts go where one sees them.
      dispatch:
        open || folderId === undefined ? [] : [event('switch-topic', { topic: folderTopic(projectId, undefined) })],
    }
  },
  'add-folder': (context, place) => ({
    dispatch: [
      event('open-prompt', {
        message: context.translate('folders.new', 'New folder'),
        inputs: [
          {
            label: context.translate('folders.name', 'Folder name'),
            valueKey: 'new-folder-name',
            maxLength: longestName,
            faultOf: (name) => nameFault(context, name, place.projectId, place.parentId),
          },
        ],
        okLabel: context.translate('folders.create', 'Create folder'),
        okEvent: event('create-folder', place),
      }),
    ],
  }),
  'create-folder': ({ db, newId, translate }, { projectId, parentId }) => {
    const name = uiValue(db, 'new-folder-name')?.trim()
    if (!name) return undefined
    return {
      backendRequests: [
        {
          request: ['create-folder', { id: newId(), projectId, parentId, name }],
          errorNotice: { text: translate('folders.not-created', 'The folder could not be created. Please try again.') },
        },
      ],
    }
  },
  'ask-rename-folder': (context, { folderId }) => {
    const { db, translate } = context
    const folder = db.folders?.[folderId]
    if (!folder) return undefined
    return {
      dispatch: [
        event('open-prompt', {
          message: translate('folders.rename', 'Rename folder'),
          inputs: [
            {
              label: translate('folders.name', 'Folder name'),
              valueKey: 'folder-name',
              default: folder.name,
              maxLength: longestName,
              faultOf: (name) => nameFault(context, name, folder.projectId, folder.parentId, folderId),
            },
          ],
          okLabel: translate('desk.rename-ok', 'Rename'),
          okEvent: event('rename-folder', { folderId }),
        }),
      ],
    }
  },
  'rename-folder': ({ db, translate }, { folderId }) => {
    const now = db.folders?.[folderId]?.name
    const name = answeredName(db, 'folder-name', now)
    if (!name || name === now) return undefined
    return {
      backendRequests: [
        {
          request: ['rename-folder', { folderId, name }],
          errorNotice: { text: translate('folders.not-renamed', 'The folder could not be renamed. Please try again.') },
        },
      ],
    }
  },
  'ask-delete-folder': ({ db, translate }, { folderId }) => {
    const folder = db.folders?.[folderId]
    if (!folder) return undefined
    const around = folder.parentId ? db.folders?.[folder.parentId] : db.projects?.[folder.projectId]
    return {
      dispatch: [
        event('open-prompt', {
          severity: 'warn',
          message: translate('folders.delete', 'Delete folder "%1"?', [folder.name]),
          info: translate(
            'folders.delete-text',
            'Its scripts and subfolders will be moved to "%1". Nothing inside will be deleted.',
            [around?.name ?? ''],
          ),
          okLabel: translate('desk.delete', 'Delete'),
          okEvent: event('delete-folder', { folderId }),
        }),
      ],
    }
  },
  'delete-folder': ({ db, translate }, { folderId }) => ({
    backendRequests: [
      {
        request: ['delete-folder', { folderId }],
        onSuccess: event('folder-deleted', { folderId, parentId: db.folders?.[folderId]?.parentId }),
        errorNotice: { text: translate('folders.not-deleted', 'The folder could not be deleted. Please try again.') },
      },
    ],
  }),
  'folder-deleted': ({ db, translate }, { folderId, parentId }) => {
    const { projectId, folderId: openId } = db.deskUi ?? {}
    return {
      dispatch: [
        event('add-toast', {
          bubble: true,
          icon: 'phosphor/trash',
          text: translate('folders.deleted', 'Folder deleted'),
          duration: 2000,
        }),
        ...(openId === folderId && projectId !== undefined
          ? [event('switch-topic', { topic: folderTopic(projectId, parentId) })]
          : []),
      ],
    }
  },

  'move-folder': ({ db, read }, { folderId, parentId }) => {
    const folder = db.folders?.[folderId]
    if (!folder || !canMoveInto(read('project-folders', folder.projectId), folder, parentId)) return undefined
    return {
      dbUpdates: [set(['folders', folderId, 'parentId'], parentId)],
      backendRequests: [
        {
          request: ['move-folder', { folderId, parentId }],
          requestKey: `move-folder ${folderId}`,
          onFailure: event('folder-not-moved', { folderId, parentId: folder.parentId }),
        },
      ],
    }
  },
  'folder-not-moved': ({ translate }, { folderId, parentId, error, told }) => {
    const text = error?.message ?? translate('folders.not-moved', 'The folder could not be moved. Please try again.')
    return {
      dbUpdates: [set(['folders', folderId, 'parentId'], parentId)],
      dispatch: told ? [] : [event('add-toast', { kind: 'error', text })],
    }
  },
  'move-script-to-folder': ({ db, translate }, { scriptId, folderId }) => {
    const script = scriptOf(db, scriptId)
    if (script?.projectId === undefined || script.folderId === folderId) return undefined
    return changeScript(
      db,
      scriptId,
      { folderId },
      ['move-script-to-folder', { scriptId, folderId }],
      translate('desk.move-failed', 'The script could not be moved. Please try again.'),
    )
  },
})
