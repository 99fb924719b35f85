import { type Document, documentEdition } from '#domain/document'
import { roleAtLeast } from '#domain/roles'
import type { Id } from '#protocol'
import { id, list, matches, object, record, tuple } from '#protocol/shape'
import { projectRole, signedIn } from '../access'
import { call, query } from '../call'
import type { Context } from '../context'
import { decodeLong } from '../long-transit'
import { scriptChanged } from '../news'
import { invalid, notFound } from '../refusal'
import { createScript, firstVersion, type NewScript } from '../scripts/scripts'

interface Work {
  topic?: readonly string[]
  title?: string
  draft?: { document?: Document }
}

/** What it belonged to, if that is still there: a copy has a name of its own, and a schedule that of its project. */
function originOf({ store }: Context, { topic = [], title = '' }: Work) {
  const draft = store.find('drafts', topic[1] ?? '')
  const script = draft && store.find('scripts', draft.scriptId)
  const project = script?.projectId === undefined ? undefined : store.find('projects', script.projectId)
  return { script, project, title: draft?.name || script?.title || project?.name || title }
}

/** Where it comes back to. A schedule is nothing without the categories of its project. */
function placeOf(context: Context, accountId: Id, work: Work): Pick<NewScript, 'projectId' | 'settings'> {
  const { script, project } = originOf(context, work)
  if (!script?.info.settings.schedule) return {}
  const mayWrite = project && roleAtLeast(projectRole(context.store, accountId, project.id), 'author')
  return { settings: { schedule: true }, ...(mayWrite && { projectId: project.id }) }
}

/** Work as it came, with the document as its writer had it; nothing where that didn't come along whole. */
async function workIn({ store }: Context, recoveryId: Id) {
  const work = (await decodeLong(store.bytes('recoveries', 'data', 'id = ?', recoveryId)!)) as Work
  const document = work.draft?.document
  return matches(record({ order: list(id), paragraphs: object }), document) ? { work, document } : undefined
}

export const recoveryQueries = [
  query('recoveries', tuple(), async (context) => {
    const { id: accountId } = signedIn(context)
    const rows = context.store.listWithout(
      'recoveries',
      'data',
      'accountId = ? ORDER BY time DESC LIMIT 1000',
      accountId,
    )
    const found = []
    for (const { id, reference, time } of rows) {
      const kept = await workIn(context, id)
      if (kept) found.push({ id, reference, time, title: originOf(context, kept.work).title })
    }
    return { list: found }
  }),
]

export const recoveryCalls = [
  call('recover-work', {
    params: record({ recoveryId: id }),
    right(context, { recoveryId }) {
      const account = signedIn(context)
      const [owner] = context.store.column('recoveries', 'accountId', 'id = ?', recoveryId)
      if (owner !== account.id) throw notFound()
      return account
    },
    async prepare(context, { recoveryId }, { id: accountId }) {
      const kept = await workIn(context, recoveryId)
      if (!kept) throw invalid('There is no text in this.')
      const first = await firstVersion(context.services, accountId, kept.document)
      const { title } = originOf(context, kept.work)
      return {
        // So that nobody is offered it once more when another machine brings the same.
        id: recoveryId,
        edition: documentEdition(kept.document),
        meta: { title },
        first,
        ...placeOf(context, accountId, kept.work),
      }
    },
    run(context, { recoveryId }, account, begun) {
      const created = createScript(context.services, account, begun)
      context.store.remove('recoveries', 'id = ?', recoveryId)
      scriptChanged(context, { id: created.scriptId, projectId: begun.projectId }, true)
      context.include(['draftInfo', created.draftId])
      return created
    },
  }),
]
