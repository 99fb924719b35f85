import { flag, id, optional, record, tuple } from '#protocol/shape'
import { draftFor } from '../access'
import { call, query } from '../call'
import { historyEntry, paragraphHistory } from '../history'
import { notFound } from '../refusal'
import { onDraft } from '../rights'

export const historyCalls = [
  call('load-edit-history', {
    params: record({ snapshotId: id, draftId: id, single: optional(flag) }),
    right: onDraft('readonly'),
    run({ store }, { snapshotId, draftId, single }) {
      const snapshot = store.first('snapshots', 'id = ? AND draftId = ?', snapshotId, draftId)
      if (!snapshot) throw notFound()
      const previous = snapshot.previousId ? store.find('snapshots', snapshot.previousId) : undefined
      const from = single ? (previous?.changeId ?? 0) : 0
      const between = 'draftId = ? AND version > ? AND version <= ? ORDER BY version'
      return { entries: store.list('changes', between, draftId, from, snapshot.changeId).map(historyEntry) }
    },
  }),
]

export const historyQueries = [
  query('paragraph-history-query', tuple(record({ paragraphId: id, draftId: id })), (context, asked) => {
    draftFor(context.store, context.accountId, asked.draftId, 'readonly')
    return { entries: paragraphHistory(context, asked.draftId, asked.paragraphId) }
  }),
]
