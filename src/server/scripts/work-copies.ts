import { idMadeOf, newId } from '#domain/ids'
import type { Id } from '#protocol'
import type { Services } from '../context'
import type { AccountRow, FolderRow, ProjectRow, ScriptRow } from '../store/rows'
import type { StoredVersion } from '../sync/stored-version'
import { copyOfDraft, createScript, type NewScript } from './scripts'
import type { FiledVersion } from './snapshots'

/** What people work on: a script, or a project with all that lies in it. */
export type Work = { scriptId: Id } | { projectId: Id }

export const workId = (work: Work): Id => ('scriptId' in work ? work.scriptId : work.projectId)

interface ScriptCopy {
  id: Id
  original: ScriptRow
  made: Omit<NewScript, 'edition' | 'id'>
}

/** All that took long to make of a copy. Its ids follow from the first one, so that it can't be made twice. */
export interface PreparedWork {
  id: Id
  project?: ProjectRow
  folders: readonly FolderRow[]
  scripts: readonly ScriptCopy[]
}

type File = (begun: StoredVersion) => Promise<FiledVersion>

/** A schedule is about the scripts of its own project and their versions: it stays there, as do scripts in the archive. */
const copied = 'projectId = ? AND deletedAt IS NULL AND archivedAt IS NULL ORDER BY createdAt'

export const scriptsToCopy = ({ store }: Pick<Services, 'store'>, work: Work): ScriptRow[] =>
  'scriptId' in work
    ? store.list('scripts', 'id = ?', work.scriptId)
    : store.list('scripts', copied, work.projectId).filter(({ info }) => !info.settings.schedule)

async function prepareScript(
  services: Pick<Services, 'store' | 'drafts'>,
  id: Id,
  original: ScriptRow,
  draftId: Id | undefined,
  file: File,
): Promise<ScriptCopy> {
  const { begun, ...made } = copyOfDraft(services, original, draftId)
  return { id, original, made: { ...made, first: await file(begun) } }
}

export async function prepareWork(
  services: Pick<Services, 'store' | 'drafts'>,
  id: Id,
  work: Work & { draftId?: Id },
  file: File,
): Promise<PreparedWork> {
  const { store } = services
  const originals = scriptsToCopy(services, work)
  if ('scriptId' in work) {
    const scripts = await Promise.all(originals.map((each) => prepareScript(services, id, each, work.draftId, file)))
    return { id, folders: [], scripts }
  }
  const project = store.find('projects', work.projectId)!
  const folders = store.list('folders', 'projectId = ? ORDER BY rowid', project.id)
  const scripts: ScriptCopy[] = []
  // One after the other: however many there are, others get their turns between them.
  for (const each of originals)
    scripts.push(await prepareScript(services, idMadeOf(id, each.id), each, undefined, file))
  return { id, project, folders, scripts }
}

function insertProject({ store }: Pick<Services, 'store'>, owner: AccountRow, { id, project, folders }: PreparedWork) {
  if (!project) return
  const { name, kind, info } = project
  const createdAt = Date.now()
  const bible = info.seriesBible && idMadeOf(id, info.seriesBible)
  store.insert('projects', {
    id,
    name,
    kind,
    ownerId: owner.id,
    createdAt,
    info: { settings: { ...info.settings, apiSettings: undefined }, ...(bible && { seriesBible: bible }) },
  })
  store.insert('memberships', { id: newId(), accountId: owner.id, role: 'owner', projectId: id, createdAt })
  // Those inside of others follow them in the table, unless somebody moved them.
  const copyOf = (folderId: Id | undefined) => folderId && idMadeOf(id, folderId)
  for (const folder of folders) store.insert('folders', { id: copyOf(folder.id)!, name: folder.name, projectId: id })
  for (const { id: folderId, parentId } of folders)
    if (parentId) store.update('folders', copyOf(folderId)!, { parentId: copyOf(parentId) })
}

/** Stores the copy as the account's own. The main draft is that of a copied script. */
export function storeWork(
  services: Pick<Services, 'store' | 'drafts' | 'edition' | 'pictures'>,
  owner: AccountRow,
  prepared: PreparedWork,
): Work & { draftId?: Id } {
  const { id, project, scripts } = prepared
  insertProject(services, owner, prepared)
  const drafts = scripts.map(({ id: scriptId, original, made }) => {
    const folderId = project && original.folderId && idMadeOf(id, original.folderId)
    // Among the same others it keeps its place.
    const place = project && { projectId: id, ...(folderId && { folderId }), settings: original.info.settings }
    const { draftId } = createScript(services, owner, { ...made, ...place, id: scriptId, edition: services.edition })
    services.pictures.copyAll(services.store, original.id, scriptId)
    return draftId
  })
  return project ? { projectId: id } : { scriptId: id, ...(drafts[0] && { draftId: drafts[0] }) }
}
