import type { Id } from '#protocol'
import { flag, id, optional, record, tuple, wholeNumber } from '#protocol/shape'
import { draftFor, onDraft } from '../access'
import { call, query } from '../call'
import { notFound } from '../refusal'
import { editHistory, historyChanges } from '../scripts/history'

export const historyCalls = [
  call('load-edit-history', {
    params: record({ snapshotId: id, draftId: id, single: optional(flag), from: optional(wholeNumber) }),
    right: onDraft('readonly'),
    run({ store }, { snapshotId, draftId, single, from = 0 }) {
      const [snapshot] = store.list('snapshots', 'id = ? AND draftId = ?', snapshotId, draftId)
      if (!snapshot) throw notFound()
      const [before = 0] = store.column('snapshots', 'changeId', 'id = ?', snapshot.previousId ?? '')
      return editHistory(store, draftId, Math.max(from, single ? before : 0), snapshot.changeId)
    },
  }),
]

export const historyQueries = [
  query('history-changes', tuple(id, id, optional(id)), ({ store, accountId, services }, draftId, olderId, newerId) => {
    draftFor(store, accountId, draftId, 'readonly')
    const versionOf = (snapshotId: Id) => {
      const [changeId] = store.column('snapshots', 'changeId', 'id = ? AND draftId = ?', snapshotId, draftId)
      if (changeId === undefined) throw notFound()
      return changeId
    }
    return historyChanges(services, draftId, versionOf(olderId), newerId === undefined ? undefined : versionOf(newerId))
  }),
  query('issued-pages', tuple(id, id, optional(flag)), (context, draftId, snapshotId, continuedMarks = false) => {
    const { store, accountId, services } = context
    draftFor(store, accountId, draftId, 'readonly')
    const all = store.list('snapshots', 'draftId = ? ORDER BY changeId', draftId)
    const last = all.findIndex((own) => own.id === snapshotId)
    if (last < 0) throw notFound()
    const finished = all.slice(0, last + 1).filter(({ info }) => info.revisionColor)
    const versions = finished.map((own) => ({ id: own.id, version: services.drafts.stored(draftId, own.changeId) }))
    return services.workers.run(accountId, 'issued-pages', { versions, edition: services.edition, continuedMarks })
  }),
  query(
    'paragraph-history-query',
    tuple(record({ paragraphId: id, draftId: id, before: optional(wholeNumber) })),
    ({ store, accountId, services: { drafts, workers } }, { draftId, ...asked }) => {
      draftFor(store, accountId, draftId, 'readonly')
      return workers.run(accountId, 'paragraph-history', { ...asked, stored: drafts.stored(draftId) })
    },
  ),
]
