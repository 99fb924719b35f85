import { type Document, documentEdition } from '#domain/document'
import { id, record, tuple } from '#protocol/shape'
import { document } from '#protocol/shapes/operations'
import { call, query } from '../call'
import type { Context } from '../context'
import { scriptChanged } from '../news'
import { invalid, notFound } from '../refusal'
import { signedIn } from '../rights'
import { createScript } from '../scripts'
import type { RecoveryRow } from '../store/rows'

/** The document as its writer had it, where it came along whole. */
function documentIn({ data }: RecoveryRow): Document | undefined {
  const { draft } = (data ?? {}) as { draft?: { document?: unknown } }
  return draft?.document !== undefined && document.fault(draft.document) === undefined
    ? (draft.document as Document)
    : undefined
}

/** What it belonged to, if that is still there and known to the writer. */
function titleOf({ store }: Context, { data }: RecoveryRow): string {
  const { topic = [] } = (data ?? {}) as { topic?: readonly string[] }
  const draft = store.find('drafts', topic.at(-1) ?? '')
  return (draft && store.find('scripts', draft.scriptId)?.title) ?? ''
}

export const recoveryQueries = [
  query('recoveries', tuple(), (context) => {
    const { id: accountId } = signedIn(context)
    const rows = context.store.list('recoveries', 'accountId = ? ORDER BY time DESC', accountId)
    return {
      list: rows
        .filter(documentIn)
        .map((row) => ({ id: row.id, reference: row.reference, time: row.time, title: titleOf(context, row) })),
    }
  }),
]

export const recoveryCalls = [
  call('recover-work', {
    params: record({ recoveryId: id }),
    right(context, { recoveryId }) {
      const account = signedIn(context)
      const row = context.store.find('recoveries', recoveryId)
      if (row?.accountId !== account.id) throw notFound()
      return { account, row }
    },
    run(context, _params, { account, row }) {
      const found = documentIn(row)
      if (!found) throw invalid('There is no text in this.')
      const created = createScript(context.services, account, {
        edition: documentEdition(found),
        meta: { title: titleOf(context, row) },
        document: found,
      })
      context.store.remove('recoveries', 'id = ?', row.id)
      scriptChanged(context, { id: created.scriptId }, true)
      context.include(['draftInfo', created.draftId])
      return created
    },
  }),
]
