import type { ReactNode } from 'react'
import { roleAtLeast } from '#domain/roles'
import { event, type Topic, view } from '#page/core'
import { carryName, cn, dragSource, isDragged, TopicLink, UiDropdown, UiIcon, UiKitButton } from '#page/kit'
import type { Folder, Project } from '#protocol'
import { deskPath } from '../routes'
import { folderItems } from './menu-items'
import { canMoveInto } from './tree'

const FolderMenu = view<{ folder: Folder }>('desk/folder-menu', ({ folder }, context) => {
  const { subscribe, translate } = context
  const { id: folderId, projectId, parentId } = folder
  const folders = subscribe('project-folders', projectId)
  return (
    <UiDropdown
      size="xs"
      iconSize={16}
      tooltip={translate('desk.more', 'More actions')}
      items={[
        {
          icon: 'phosphor/folder-plus',
          label: translate('folders.add', 'Add folder'),
          event: event('add-folder', { projectId, parentId: folderId }),
        },
        {
          icon: 'phosphor/pencil-simple',
          label: translate('desk.rename-item', 'Rename'),
          event: event('ask-rename-folder', { folderId }),
        },
        {
          icon: 'phosphor/folder',
          label: translate('folders.move', 'Move to folder'),
          items: folderItems(context, {
            projectId,
            current: parentId,
            canGo: (place) => canMoveInto(folders, folder, place),
            event: (place) => event('move-folder', { folderId, parentId: place }),
          }),
        },
        { separator: true },
        {
          icon: 'phosphor/trash',
          label: translate('desk.delete', 'Delete'),
          event: event('ask-delete-folder', { folderId }),
          destructive: true,
        },
      ]}
    />
  )
})

interface FolderItemProps {
  project: Project
  /** None for the project itself. */
  folder?: Folder
  depth: number
  count: number
}

/** A place in the project: a click opens it, and what is dropped there goes into it. */
export const FolderItem = view<FolderItemProps>('desk/folder-item', (props, context) => {
  const { project, folder, depth, count } = props
  const { subscribe, translate } = context
  const isCurrent = subscribe('open-folder')?.id === folder?.id
  const canChange = roleAtLeast(project.role, 'author')
  const name = folder?.name ?? project.name
  const topic: Topic = folder ? ['desk/project-folder', project.id, folder.id] : ['desk', 'projects', project.id]
  const href = folder ? deskPath('projects', project.id, 'folders', folder.id) : deskPath('projects', project.id)
  let tool: ReactNode = null
  if (canChange)
    tool = folder ? (
      <FolderMenu folder={folder} />
    ) : (
      <UiKitButton
        variant="quiet"
        size="xs"
        icon="phosphor/plus"
        iconSize={16}
        tooltip={translate('folders.add', 'Add folder')}
        event={event('add-folder', { projectId: project.id })}
      />
    )
  return (
    <li
      className={cn(
        'folder-item',
        isCurrent ? 'tw:text-foreground' : 'tw:text-muted-foreground',
        'tw:hover:bg-light-ui-off tw:data-drop-here:bg-ui-off tw:data-drop-here:text-foreground',
        folder && isDragged(folder.id) && 'tw:opacity-40',
      )}
      style={{ paddingLeft: 12 + depth * 20 }}
      data-folder={folder?.id ?? project.id}
      {...dragSource(context, canChange && folder && { kind: 'folder', id: folder.id, name, picture: carryName })}
    >
      <UiIcon icon={isCurrent ? 'phosphor/folder-open' : 'phosphor/folder'} className="tw:text-icon" />
      <TopicLink
        topic={topic}
        href={href}
        title={name}
        aria-current={isCurrent ? 'location' : undefined}
        className="tw:written tw:truncate tw:outline-none tw:after:absolute tw:after:inset-0 tw:after:rounded-md tw:focus-visible:after:outline-2 tw:focus-visible:after:outline-ring"
      >
        {name}
      </TopicLink>
      <span className="tw:text-xs tw:text-faint-foreground">{count}</span>
      <span className="tw:relative">{tool}</span>
    </li>
  )
})
