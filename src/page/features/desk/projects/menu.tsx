import { roleAtLeast } from '#domain/roles'
import { event, view } from '#page/core'
import { UiDropdown } from '#page/kit'
import type { Project } from '#protocol'
import { assignmentItems } from '../../assignments'

/** What can be done with a project: little for those who only write in it. */
export const ProjectMenu = view<{ project: Project }>('desk/project-menu', ({ project }, context) => {
  const { subscribe, translate } = context
  const { id: projectId, archived, role } = project
  const admin = roleAtLeast(role, 'admin')
  const teams = subscribe('working-teams')
  const pinned = subscribe('pinned-project-ids').has(projectId)
  return (
    <UiDropdown
      tooltip={translate('desk.more', 'More actions')}
      align="end"
      items={[
        admin && {
          icon: 'phosphor/pencil-simple',
          label: `${translate('desk.rename-item', 'Rename')}…`,
          event: event('ask-rename-project', { projectId }),
        },
        {
          icon: pinned ? 'phosphor/push-pin-slash' : 'phosphor/push-pin',
          label: pinned ? translate('desk.unpin', 'Unpin') : translate('desk.pin', 'Pin'),
          event: event('toggle-pin-project', { projectId }),
        },
        role === 'owner' &&
          teams.some(({ teamId }) => teamId !== project.teamId) && {
            icon: 'phosphor/users-three',
            label: translate('projects.to-team-menu', 'Move to Team…'),
            event: event('ask-transfer-project', { projectId }),
          },
        { separator: true },
        admin
          ? {
              icon: 'phosphor/users',
              label: translate('projects.members', 'Manage Members…'),
              event: event('open-share-dialog', { projectId }),
            }
          : {
              icon: 'phosphor/sign-out',
              label: translate('projects.leave', 'Leave Project'),
              event: event('leave-project', { projectId }),
              destructive: true,
            },
        ...(archived ? [] : assignmentItems(context, { projectId }, admin)),
        admin && { separator: true },
        admin && {
          icon: 'phosphor/archive',
          label: archived ? translate('desk.unarchive', 'Unarchive') : translate('desk.archive', 'Archive'),
          event: event(archived ? 'unarchive-project' : 'archive-project', { projectId }),
        },
        admin && {
          icon: 'phosphor/trash',
          label: translate('desk.delete', 'Delete'),
          event: event('ask-delete-project', { projectId }),
          destructive: true,
        },
      ]}
    />
  )
})
