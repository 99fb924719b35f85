import { type ComponentProps, type DragEvent, type ReactNode, useState } from 'react'
import type { Id } from '#domain/ids'
import { roleAtLeast } from '#domain/roles'
import { event, type Topic, useViewContext, view } from '#page/core'
import { TopicLink } from '#page/features/account'
import { cn, UiDropdown, UiIcon, UiKitButton } from '#page/kit'
import type { Folder, Project } from '#protocol'
import { beginDrag, carryLabel, dragKind } from '../drag'
import { deskPath } from '../routes'
import { folderItems } from './menu-items'
import { canMoveInto } from './tree'

type Handlers = Pick<ComponentProps<'li'>, 'onDragEnter' | 'onDragOver' | 'onDragLeave' | 'onDrop'>

/** A folder takes scripts and other folders, as long as it doesn't lie in them. */
function useFolderDrop({ id: projectId }: Project, folderId: Id | undefined, dragged: Folder | undefined) {
  const { subscribe, dispatch } = useViewContext()
  const [isTarget, setTarget] = useState(false)
  const take = (event: DragEvent) => {
    const { types } = event.dataTransfer
    const fits =
      types.includes(dragKind) &&
      (!types.includes('folder-id') ||
        (dragged && canMoveInto(subscribe('project-folders', projectId), dragged, folderId)))
    if (!fits) return
    event.preventDefault()
    event.stopPropagation()
    event.dataTransfer.dropEffect = 'move'
    setTarget(true)
  }
  const handlers: Handlers = {
    onDragEnter: take,
    onDragOver: take,
    onDragLeave: ({ currentTarget, relatedTarget }) =>
      setTarget(relatedTarget instanceof Node && currentTarget.contains(relatedTarget)),
    onDrop: (dragEvent) => {
      setTarget(false)
      const scriptId = dragEvent.dataTransfer.getData('script-id')
      const movedId = dragEvent.dataTransfer.getData('folder-id')
      if (!scriptId && !movedId) return
      dragEvent.preventDefault()
      dragEvent.stopPropagation()
      if (scriptId) dispatch(event('move-script-to-folder', { scriptId, folderId }))
      else dispatch(event('move-folder', { folderId: movedId, parentId: folderId }))
    },
  }
  return { isTarget, handlers }
}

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
          label: translate('folders.move', 'Move to Folder'),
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
  dragged: Folder | undefined
  onDragged: (folder: Folder | undefined) => void
}

/** A place in the project: a click opens it, and what is dropped there goes into it. */
export const FolderItem = view<FolderItemProps>('desk/folder-item', (props, context) => {
  const { project, folder, depth, count, dragged, onDragged } = props
  const { subscribe, translate } = context
  const { isTarget, handlers } = useFolderDrop(project, folder?.id, dragged)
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
        isTarget ? 'tw:bg-ui-off tw:text-foreground' : 'tw:hover:bg-light-ui-off',
        dragged && dragged.id === folder?.id && 'tw:opacity-40',
      )}
      style={{ paddingLeft: 12 + depth * 20 }}
      draggable={canChange && folder !== undefined}
      onDragStart={(event) => {
        event.stopPropagation()
        if (!canChange || !folder) return event.preventDefault()
        beginDrag(event, 'folder', folder.id)
        carryLabel(event, name)
        onDragged(folder)
      }}
      onDragEnd={() => onDragged(undefined)}
      {...(canChange && handlers)}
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
