import './folders.css'
import type { Id } from '#domain/ids'
import { roleAtLeast } from '#domain/roles'
import { event, type ViewContext, view } from '#page/core'
import { type DropArea, dropArea, stepThrough } from '#page/kit'
import type { Project } from '#protocol'
import { FolderItem } from './folder-item'
import { canMoveInto, folderTree } from './tree'

/** A folder takes scripts and other folders, as long as it doesn't lie in them. The project itself is one, too. */
function folderArea({ subscribe, dispatch }: ViewContext, { id: projectId }: Project): DropArea {
  const folders = subscribe('project-folders', projectId)
  const folderOf = (rowId: Id | undefined) => (rowId === projectId ? undefined : rowId)
  return {
    takes: ['script', 'folder'],
    rows: 'folder',
    sides: ({ kind, ids }, { rowId }) => {
      const moved = kind === 'folder' ? folders.find(({ id }) => id === ids[0]) : undefined
      return rowId && (!moved || canMoveInto(folders, moved, folderOf(rowId))) ? ['inside'] : []
    },
    drop: ({ kind, ids: [id] }, { rowId }) => {
      if (!id) return
      if (kind === 'folder') dispatch(event('move-folder', { folderId: id, parentId: folderOf(rowId) }))
      else dispatch(event('move-script-to-folder', { scriptId: id, folderId: folderOf(rowId) }))
    },
  }
}

/** The project's folders as they lie in each other, each with the number of its scripts. */
export const FolderPanel = view<{ project: Project }>('desk/folder-panel', ({ project }, context) => {
  const { subscribe, translate } = context
  const places = [undefined, ...folderTree(subscribe('project-folders', project.id))]
  const scripts = subscribe('desk-scripts').filter(({ projectId, archived }) => projectId === project.id && !archived)
  return (
    <nav id="project-folder-panel" aria-label={translate('folders.folders', 'Folders')} className="folder-panel">
      <ul
        ref={roleAtLeast(project.role, 'author') ? dropArea(folderArea(context, project)) : undefined}
        onKeyDown={stepThrough('a', ['ArrowUp', 'ArrowDown'])}
      >
        {places.map((place) => (
          <FolderItem
            key={place?.folder.id ?? project.id}
            project={project}
            {...(place && { folder: place.folder })}
            depth={place?.depth ?? 0}
            count={scripts.filter(({ folderId }) => folderId === place?.folder.id).length}
          />
        ))}
      </ul>
    </nav>
  )
})
