/*
 * Keeps the folders of a project as a tree, in which parentId points upwards and is undefined at
 * the top. Each call first makes sure that the folders it is given belong to the same project,
 * then that the name is free among the siblings, and only then stores and tells the people of the
 * project. Deleting a folder keeps what is in it, by moving it one level up.
 */
import { newId } from '#domain/ids'
import type { Id } from '#protocol'
import { freshId, id, optional, record } from '#protocol/shape'
import { onProject, onScript, projectFor } from '../access'
import { call } from '../call'
import type { Context } from '../context'
import { name, named } from '../names'
import { scriptChanged } from '../news'
import { invalid, notFound, Refusal } from '../refusal'
import type { FolderRow } from '../store/rows'
import { peopleOfProject } from '../views'

/**
 * The caller names only the folder, so the project whose rights count is taken from the stored
 * row.
 */
const onFolder = (context: Context, { folderId }: { folderId: Id }): FolderRow => {
  const folder = context.store.find('folders', folderId)
  if (!folder) throw notFound()
  projectFor(context.store, context.accountId, folder.projectId, 'author')
  return folder
}

function freeFolderName(
  { store }: Context,
  projectId: Id,
  parentId: Id | undefined,
  wanted: string,
  self?: Id,
): string {
  const folderName = named(wanted)
  // IS is needed for the top level: in SQL, a comparison with NULL by = doesn't match.
  const siblings = store.list('folders', 'projectId = ? AND parentId IS ?', projectId, parentId)
  // Capitals don't make a name different, so "Notes" is taken if there is "notes". The folder
  // itself is left out by self, so it can be renamed from "notes" to "Notes".
  const taken = siblings.some((other) => other.id !== self && other.name.toLowerCase() === folderName.toLowerCase())
  if (taken) throw new Refusal('name-taken', ['There is a folder named "%1" already.', folderName])
  return folderName
}

function folderOf({ store }: Context, projectId: Id, folderId: Id | undefined): Id | undefined {
  // No folder means the top level and is fine. A folder that doesn't exist is refused here too, as
  // its projectId is undefined.
  if (folderId !== undefined && store.find('folders', folderId)?.projectId !== projectId) {
    throw invalid('This folder belongs to another project.')
  }
  return folderId
}

/**
 * The path starts with the folder itself: for C in B in A it is C, B, A. It ends only because no
 * folder lies within itself, which move-folder has to ensure.
 */
function pathUp(context: Context, folderId: Id | undefined): Id[] {
  const parent = folderId ? context.store.find('folders', folderId)?.parentId : undefined
  return folderId ? [folderId, ...pathUp(context, parent)] : []
}

const peopleOf = ({ store }: Context, projectId: Id) => peopleOfProject(store, projectId)

export const folderCalls = [
  call('move-script-to-folder', {
    params: record({ scriptId: id, folderId: optional(id) }),
    right: onScript('author'),
    run(context, { folderId }, script) {
      context.store.update('scripts', script.id, { folderId: folderOf(context, script.projectId ?? '', folderId) })
      scriptChanged(context, script)
    },
  }),
  call('create-folder', {
    params: record({ id: optional(freshId), projectId: id, parentId: optional(id), name }),
    right: onProject('author'),
    run(context, { id: folderId = newId(), projectId, parentId, name }) {
      const { store } = context
      const known = store.find('folders', folderId)
      if (known && known.projectId !== projectId) throw notFound()
      // The same request sent twice creates one folder; the second time it only tells people
      // again.
      if (!known) {
        const folderName = freeFolderName(context, projectId, folderOf(context, projectId, parentId), name)
        store.insert('folders', { id: folderId, name: folderName, projectId, parentId })
      }
      context.changed(peopleOf(context, projectId), ['folders', folderId], ['projects', projectId])
    },
  }),
  call('rename-folder', {
    params: record({ folderId: id, name }),
    right: onFolder,
    run(context, { folderId, name }, { projectId, parentId }) {
      context.store.update('folders', folderId, { name: freeFolderName(context, projectId, parentId, name, folderId) })
      context.changed(peopleOf(context, projectId), ['folders', folderId])
    },
  }),
  call('move-folder', {
    params: record({ folderId: id, parentId: optional(id) }),
    right: onFolder,
    run(context, { folderId, parentId }, { projectId, name }) {
      // Moving A into C, with C in B in A, finds A on the path of C and is refused, as is moving A
      // into A. Otherwise the branch would be a loop, cut off from the top.
      if (pathUp(context, folderOf(context, projectId, parentId)).includes(folderId)) {
        throw invalid('A folder cannot be moved into itself.')
      }
      // Called for its refusal alone: the name stays, but must be free in the new place.
      freeFolderName(context, projectId, parentId, name, folderId)
      context.store.update('folders', folderId, { parentId })
      context.changed(peopleOf(context, projectId), ['folders', folderId])
    },
  }),
  call('delete-folder', {
    params: record({ folderId: id }),
    right: onFolder,
    run(context, { folderId }, { projectId, parentId }) {
      const { store } = context
      // Both lists must be read before the updates, which change the very columns they are found
      // by; they are needed again for telling people and for the answer.
      const movedScriptIds = store.column('scripts', 'id', 'folderId = ?', folderId)
      const movedFolderIds = store.column('folders', 'id', 'parentId = ?', folderId)
      // At the top level parentId is undefined, so the contents end up outside any folder.
      for (const scriptId of movedScriptIds) store.update('scripts', scriptId, { folderId: parentId })
      for (const inner of movedFolderIds) store.update('folders', inner, { parentId })
      store.remove('folders', 'id = ?', folderId)
      context.changed(
        peopleOf(context, projectId),
        ['folders', folderId],
        ['projects', projectId],
        ...movedFolderIds.map((inner) => ['folders', inner] as const),
        ...movedScriptIds.flatMap(
          (scriptId) =>
            [
              ['scripts', scriptId],
              ['deskScriptEntries', scriptId],
            ] as const,
        ),
      )
      return { extraParams: { folderId, projectId, parentId, movedScriptIds } }
    },
  }),
]
