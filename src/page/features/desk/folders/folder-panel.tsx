import './folders.css'
import { useState } from 'react'
import { view } from '#page/core'
import type { Folder, Project } from '#protocol'
import { stepThrough } from '../scripts-page/arrow-keys'
import { FolderItem } from './folder-item'
import { folderTree } from './tree'

/** The project's folders as they lie in each other, each with the number of its scripts. */
export const FolderPanel = view<{ project: Project }>('desk/folder-panel', ({ project }, context) => {
  const { subscribe, translate } = context
  const [dragged, setDragged] = useState<Folder>()
  const places = [undefined, ...folderTree(subscribe('project-folders', project.id))]
  const scripts = subscribe('desk-scripts').filter(({ projectId, archived }) => projectId === project.id && !archived)
  return (
    <nav id="project-folder-panel" aria-label={translate('folders.folders', 'Folders')} className="folder-panel">
      <ul onKeyDown={stepThrough('a', ['ArrowUp', 'ArrowDown'])}>
        {places.map((place) => (
          <FolderItem
            key={place?.folder.id ?? project.id}
            project={project}
            {...(place && { folder: place.folder })}
            depth={place?.depth ?? 0}
            count={scripts.filter(({ folderId }) => folderId === place?.folder.id).length}
            dragged={dragged}
            onDragged={setDragged}
          />
        ))}
      </ul>
    </nav>
  )
})
