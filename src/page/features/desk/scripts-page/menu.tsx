import { documentTitle } from '#domain/document'
import { roleAtLeast } from '#domain/roles'
import { event, saveSetting, setting, type ViewContext, view } from '#page/core'
import { type MenuItem, type MenuItems, UiDropdown, UiDropdownContent } from '#page/kit'
import type { Script } from '#protocol'
import { assignmentItems } from '../../assignments'
import { folderItems } from '../folders/menu-items'
import { draftToOpen } from '../script-actions/draft-to-open'
import { statusesOf } from '../status/statuses'

/** What is on this machine is compared with the server's version only while somebody looks at the menu. */
function offlineItem(script: Script, { subscribe, translate }: ViewContext): MenuItem | undefined {
  const draftId = draftToOpen(script, subscribe('user-setting', setting('lastEditedDraft')))
  const { versionId, loading } = subscribe('offline-draft', draftId)
  const present = subscribe('draft-info', draftId)?.versionId
  if (script.archived || subscribe('env').sessionOnly || !subscribe('disk-usable?')) return undefined
  const fetching = {
    event: event('fetch-offline-draft', { draftId }),
    loading,
    disabled: !subscribe('online?'),
  } as const
  if (versionId === undefined)
    return {
      ...fetching,
      icon: 'phosphor/tray-arrow-down',
      label: translate('desk.make-offline', 'Make available offline'),
    }
  if (present === undefined || present === versionId) return undefined
  return {
    ...fetching,
    icon: 'phosphor/arrows-clockwise',
    label: translate('desk.sync-latest', 'Sync latest'),
    title: translate('desk.sync-latest-version', 'Sync latest version'),
  }
}

function statusItems(context: ViewContext, { id: scriptId, projectId, workflow }: Script): MenuItems {
  const { translate } = context
  return [
    ...statusesOf(context, projectId).map(
      ({ key, label, color }): MenuItem => ({
        key,
        label,
        color,
        radio: true,
        checked: key === workflow?.status,
        event: event('set-script-status', { scriptId, status: key }),
      }),
    ),
    workflow?.status !== undefined && {
      label: translate('desk.no-status', 'No status'),
      event: event('set-script-status', { scriptId }),
    },
    { separator: true },
    { label: translate('status.change-item', 'Change status…'), event: event('open-change-status', { scriptId }) },
  ]
}

/** What the writer's role forbids stays in place and says why. */
const ScriptMenuItems = view<{ script: Script }>('desk/script-menu-items', (props, context) => {
  const { script } = props
  const { subscribe, translate, appId } = context
  const { id: scriptId, archived } = script
  const role = subscribe('script-role', scriptId)
  const author = roleAtLeast(role, 'author')
  const admin = roleAtLeast(role, 'admin')
  const adminOnly = { disabled: !admin, description: admin ? undefined : translate('desk.admin-only', 'Admin only') }
  const isOwn = script.ownerId === subscribe('current-account')?.id
  const pinned = subscribe('pinned-script-ids').has(scriptId)
  const isMonth = subscribe('user-setting', setting('goals', 'monthScriptId')) === scriptId
  const title = `${documentTitle(script, { withSubtitle: false, translate })} (copy)`
  return (
    <UiDropdownContent
      items={[
        !archived && {
          icon: 'phosphor/pencil-simple',
          label: `${translate('desk.rename-item', 'Rename')}…`,
          event: event('rename-script', { scriptId }),
          disabled: !author,
          description: author ? undefined : translate('desk.author-needed', 'Author access required'),
        },
        {
          icon: 'phosphor/copy',
          label: translate('desk.duplicate', 'Duplicate'),
          event: event('duplicate-script', { scriptId, title }),
          disabled: !admin,
        },
        !archived && {
          icon: pinned ? 'phosphor/push-pin-slash' : 'phosphor/push-pin',
          label: pinned ? translate('desk.unpin', 'Unpin') : translate('desk.pin', 'Pin'),
          event: event('toggle-pin-script', { scriptId }),
        },
        !archived && {
          icon: 'phosphor/circle-half',
          label: translate('desk.status', 'Status'),
          disabled: !author,
          items: statusItems(context, script),
        },
        !archived && {
          icon: 'phosphor/folder',
          label: translate('desk.move-item', 'Move to Project…'),
          event: event('move-script-to-project', { scriptId }),
          disabled: !admin || !(script.projectId || subscribe('desk-data')?.projectIds.length),
        },
        !archived &&
          script.projectId !== undefined &&
          subscribe('project-folders', script.projectId).length > 0 && {
            icon: 'phosphor/folder-open',
            label: translate('folders.move', 'Move to folder'),
            disabled: !author,
            items: folderItems(context, {
              projectId: script.projectId,
              current: script.folderId,
              event: (folderId) => event('move-script-to-folder', { scriptId, folderId }),
            }),
          },
        !archived && {
          icon: 'phosphor/calendar-check',
          label: translate('desk.month', 'Count for %1', [subscribe('writing-month')?.name ?? '…']),
          checked: isMonth,
          event: isMonth
            ? saveSetting(setting('goals', 'monthScriptId'))
            : event('mark-writing-month-document', { scriptId }),
          disabled: !author,
        },
        offlineItem(script, context),
        !archived &&
          appId === 'quorvel' && {
            icon: 'phosphor/export',
            label: translate('desk.export', 'Export'),
            event: event('export-script', { scriptId }),
          },
        { separator: true },
        ...(archived ? [] : assignmentItems(context, { scriptId }, admin)),
        archived
          ? {
              icon: 'phosphor/archive',
              label: translate('desk.unarchive', 'Unarchive'),
              event: event('unarchive-script', { scriptId }),
            }
          : {
              icon: 'phosphor/archive',
              label: translate('desk.archive', 'Archive'),
              event: event('archive-script', { scriptId }),
              ...adminOnly,
            },
        !archived && {
          icon: 'phosphor/trash',
          label: translate('desk.delete', 'Delete'),
          event: event('ask-delete-script', { scriptId }),
          destructive: true,
          disabled: !isOwn,
          description: isOwn ? undefined : translate('desk.owner-only', 'Owner only'),
        },
      ]}
    />
  )
})

/** What can be done with a script. */
export const ScriptMenu = view<{ script: Script }>('desk/script-menu', ({ script }, context) => {
  const { archived, accessScope, settings } = script
  if (settings.seriesBible || settings.schedule || (accessScope === 'draft' && !archived)) return null
  return (
    <UiDropdown
      tooltip={context.translate('desk.more', 'More actions')}
      align="end"
      content={<ScriptMenuItems script={script} />}
    />
  )
})
