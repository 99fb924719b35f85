import { type Document, documentEdition } from '#domain/document'
import type { Id } from '#protocol'
import { id, list, matches, object, record, tuple } from '#protocol/shape'
import { signedIn } from '../access'
import { call, query } from '../call'
import type { Context } from '../context'
import { decodeLong } from '../long-transit'
import { scriptChanged } from '../news'
import { invalid, notFound } from '../refusal'
import { createScript, firstVersion } from '../scripts/scripts'

interface Work {
  topic?: readonly string[]
  draft?: { document?: Document }
}

/** What it belonged to, if that is still there and known to the writer. */
function titleOf({ store }: Context, { topic = [] }: Work): string {
  const draft = store.find('drafts', topic.at(-1) ?? '')
  return (draft && store.find('scripts', draft.scriptId)?.title) ?? ''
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
      if (kept) found.push({ id, reference, time, title: titleOf(context, kept.work) })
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
      return { edition: documentEdition(kept.document), meta: { title: titleOf(context, kept.work) }, first }
    },
    run(context, { recoveryId }, account, begun) {
      const created = createScript(context.services, account, begun)
      context.store.remove('recoveries', 'id = ?', recoveryId)
      scriptChanged(context, { id: created.scriptId }, true)
      context.include(['draftInfo', created.draftId])
      return created
    },
  }),
]
