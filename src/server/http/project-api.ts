import type { Id } from '#protocol'
import { demandExport, findDraft } from '../access'
import { hashToken } from '../accounts/tokens'
import type { Context } from '../context'
import { notFound, Refusal } from '../refusal'
import type { ProjectRow } from '../store/rows'
import { plain } from './replies'
import type { Route } from './routes'

/** The project that the request's key opens, and who made the key. */
function openedByKey({ store, from }: Context): { project: ProjectRow; makerId: Id } {
  const key = store.first('apiKeys', 'keyHash = ? AND revokedAt IS NULL', hashToken(from.apiKey ?? ''))
  const project = key && store.find('projects', key.projectId)
  if (!project || project.deletedAt !== undefined || !project.info.settings.apiSettings?.enabled)
    throw new Refusal('account-needed', 'This API key is not valid.')
  store.update('apiKeys', key.id, { lastUsedAt: Date.now() })
  return { project, makerId: key.makerId }
}

const json = (value: object) => plain(JSON.stringify(value), 'application/json')

/** For outside programs: plain JSON, read only, one project for each key. */
export const projectApiRoutes: Route[] = [
  {
    method: 'GET',
    path: '/api/projects/:',
    handle({ context, parts: [name] }) {
      const { store } = context
      const { id, name: projectName } = openedByKey(context).project
      if (name !== `project_${id}`) throw notFound()
      const scripts = store.list('scripts', 'projectId = ? AND deletedAt IS NULL ORDER BY createdAt', id)
      return json({
        id,
        name: projectName,
        scripts: scripts.map(({ id: scriptId, title, mainDraftId }) => ({
          id: scriptId,
          title,
          snapshots: store
            .list('snapshots', 'draftId = ? ORDER BY changeId DESC', mainDraftId)
            .map(({ id: snapshotId, info, createdAt }) => ({
              id: snapshotId,
              description: info.description,
              createdAt,
            })),
        })),
      })
    },
  },
  {
    method: 'GET',
    path: '/api/snapshots/:',
    async handle({ context, parts: [snapshotId = ''], query }) {
      const { store, services } = context
      const { project, makerId } = openedByKey(context)
      const [snapshot] = store.list('snapshots', 'id = ?', snapshotId)
      if (!snapshot) throw notFound()
      const found = findDraft(store, snapshot.draftId)
      // The same versions as in the list: those of main drafts. Copies are for the people whom they are shared with.
      if (found?.script.projectId !== project.id || found.draft.id !== found.script.mainDraftId) throw notFound()
      demandExport(store, makerId, found.script)
      const format = query.get('format') ?? 'json'
      if (format === 'json' || format === 'fountain') {
        const document = services.drafts.stored(snapshot.draftId, snapshot.changeId)
        const text = await services.workers.run(project.id, 'write-text', { format, document })
        return plain(text, format === 'json' ? 'application/json' : 'text/plain; charset=utf-8')
      }
      throw new Refusal('not-available', `This server cannot write "${format}" yet.`)
    },
  },
]
