import { documentTitle } from '#domain/document'
import { roleAtLeast } from '#domain/roles'
import { view } from '#page/core'
import { UiDropdown } from '#page/kit'
import type { Script } from '#protocol'
import { scriptStatuses } from '../status/statuses'

/** What can be done with a script. What the writer's role forbids stays in place and says why. */
export const ScriptMenu = view<{ script: Script }>('editor.components.desk/script-menu', ({ script }, context) => {
  const { subscribe, translate } = context
  const { id: scriptId, archived, accessScope } = script
  const { schedule, seriesBible } = script.settings
  const role = subscribe('script-role', scriptId)
  const author = roleAtLeast(role, 'author')
  const admin = roleAtLeast(role, 'admin')
  const adminOnly = { disabled: !admin, description: admin ? undefined : translate('desk.admin-only', 'Admin only') }
  const pinned = subscribe('pinned-script-ids').has(scriptId)
  const project = script.projectId === undefined ? undefined : subscribe('project-record', script.projectId)
  const statuses = scriptStatuses(project?.settings.statuses, translate)
  const title = `${documentTitle(script, { withSubtitle: false, translate })} (copy)`
  if (seriesBible || schedule || (accessScope === 'draft' && !archived)) return null
  return (
    <UiDropdown
      tooltip={translate('desk.more', 'More actions')}
      align="end"
      items={[
        !archived && {
          icon: 'phosphor/pencil-simple',
          label: `${translate('desk.rename-item', 'Rename')}…`,
          event: ['rename-script', { scriptId }],
          disabled: !author,
          description: author ? undefined : translate('desk.author-needed', 'Author access required'),
        },
        {
          icon: 'phosphor/copy',
          label: translate('desk.duplicate', 'Duplicate'),
          event: ['duplicate-script', { scriptId, title }],
          disabled: !admin,
        },
        !archived && {
          icon: pinned ? 'phosphor/push-pin-slash' : 'phosphor/push-pin',
          label: pinned ? translate('desk.unpin', 'Unpin') : translate('desk.pin', 'Pin'),
          event: ['toggle-pin-script', { scriptId }],
        },
        !archived && {
          icon: 'phosphor/circle-half',
          label: translate('desk.status', 'Status'),
          disabled: !author,
          items: [
            ...statuses.map(({ key, label, color }) => ({
              key,
              label,
              color,
              radio: true,
              checked: key === script.workflow?.status,
              event: ['set-script-status', { scriptId, status: key }] as const,
            })),
            script.workflow?.status !== undefined && {
              label: translate('desk.no-status', 'No status'),
              event: ['set-script-status', { scriptId }],
            },
          ],
        },
        !archived && {
          icon: 'phosphor/folder',
          label: translate('desk.move-item', 'Move to Project…'),
          event: ['move-script-to-project', { scriptId }],
          disabled: !admin || !subscribe('desk-data')?.projectIds.length,
        },
        { separator: true },
        archived
          ? {
              icon: 'phosphor/archive',
              label: translate('desk.unarchive', 'Unarchive'),
              event: ['unarchive-script', { scriptId }],
            }
          : {
              icon: 'phosphor/archive',
              label: translate('desk.archive', 'Archive'),
              event: ['archive-script', { scriptId }],
              ...adminOnly,
            },
        !archived && {
          icon: 'phosphor/trash',
          label: translate('desk.delete', 'Delete'),
          event: ['ask-delete-script', { scriptId }],
          destructive: true,
          ...adminOnly,
        },
      ]}
    />
  )
})
