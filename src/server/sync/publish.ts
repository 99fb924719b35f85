/*
 * Carries one change through a transaction: the log takes it, the edit times and notifications are
 * written with it, and only what goes out to connections waits in `afterwards`.
 */
import { scopeFault } from '#domain/copies'
import type { Topic } from '#protocol'
import type { Context } from '../context'
import { notifyOfBeats } from '../notifications'
import { forbidden } from '../refusal'
import type { Connection } from '../socket/connections'
import type { DraftRow } from '../store/rows'
import { acceptChange, type NewChange } from './accept'
import { moveCarets } from './carets'

/** Accepts a change and tells it to everybody who hears of the draft, once it is on the disk. */
export function publishChange(
  context: Context,
  { id: draftId, scriptId, branchScope }: Pick<DraftRow, 'id' | 'scriptId' | 'branchScope'>,
  newChange: NewChange,
  except?: Connection,
) {
  const { store, services } = context
  // Taken before the change, as the scope is judged against the old document; drafts without a
  // scope are spared this.
  const before = branchScope && services.drafts.document(draftId)
  const accepted = acceptChange(services.drafts, draftId, newChange)
  const { ops, previous, version, accountId, time } = accepted.change
  // By now the change is in the log and in memory, so refusing it relies on the transaction being
  // undone and on `discardUnstored`.
  if (before && scopeFault(before, ops.flat(), branchScope))
    throw forbidden('This copy holds only a part of the script.')
  store.update('drafts', draftId, { lastEditedAt: time })
  store.update('scripts', scriptId, { lastUpdated: time })
  notifyOfBeats(context, draftId, ops.flat())
  const topic: Topic = ['drafts', draftId]
  context.afterwards(() => {
    moveCarets(services, topic, accepted.change)
    // A listener that stands on `previous` comes to `version` with these operations.
    const message = { topic, ops, baseId: previous, newBaseId: version, sender: accountId }
    services.connections.push(services.topics.listeners(topic, except), 'remote-ops-message', message)
  })
  return accepted
}
