/*
 * Files a snapshot of the open draft in steps, each an event of its own: wait until the edits are
 * synced, send the command, then deal with the answer. The topic travels along from step to step,
 * so what belongs to a draft that has been left meanwhile is dropped. Apart from that chain, the
 * list of snapshots is kept up to date when one is added or when a topic is joined again.
 */
import { isNamedSnapshot } from '#domain/history'
import { type AppEvent, defineEvents, event, paramsOf, type System, set } from '#page/core'
import { isAwaited, isSynced, sameTopic } from '#page/sync'
import { remoteQuery } from '#protocol'

/**
 * How long to wait for the sync, in the same unit as `now`.
 */
const patience = 10_000

/** Fields show a letter before they send it, and a version should have it. */
export function bringTypedWords({ components }: System, [name]: AppEvent): void {
  if (name === 'once-sent') components.fields?.flush()
}

/** Only those who are there hear of what is filed: whoever comes, or comes back, asks what was filed meanwhile. */
export function askForMissed({ db, dispatch }: System, arrived: AppEvent): void {
  // The answer to a join can come with either of these events. One without participants, or for a
  // topic that isn't open now, is passed over; after that a fetch is forced only for a draft whose
  // snapshots are already held.
  const answer = (paramsOf(arrived, 'topic-joined') ?? paramsOf(arrived, 'ops-ack'))?.response
  if (!answer || !('participants' in answer) || !sameTopic(answer.topic, db.topic)) return
  const [, draftId] = answer.topic
  if (draftId && db.draftSnapshots?.[draftId])
    dispatch(event('remote-query-fetch', { ...remoteQuery('draft-snapshots', draftId), force: true }))
}

export const events = defineEvents({
  'once-sent': ({ db, now, translate }, params) => {
    // The default counts for the first run alone, as later runs get the deadline with their
    // params. Begun at 5,000 it is 15,000, and a run at 9,000 has 6,000 left; without handing it
    // on, each run would start the wait afresh.
    const { topic, next, otherwise, deadline = now + patience } = params
    const instead = otherwise ? [otherwise] : []
    // Somebody has moved to another topic: `next` is dropped, and just the alternative, if there
    // is one, goes out.
    if (!sameTopic(topic, db.topic)) return { dispatch: instead }
    // No connection fails at once, even if all is synced. With a connection, being unsynced fails
    // only from the deadline on, and a sync that is complete by then still goes ahead.
    if (!db.env.connected || (!isSynced(db) && now >= deadline)) {
      const text = translate('history.offline', 'Could not connect to backend. Reconnect and try again.')
      return { awaitText: 'nowhere', dispatch: [event('add-toast', { kind: 'error', text }), ...instead] }
    }
    return isSynced(db)
      ? { dispatchAfter: [next] }
      : { whenSynced: { event: event('once-sent', { ...params, deadline }), longest: deadline - now } }
  },
  'take-snapshot': ({ db }, params) =>
    db.topic[0] === 'drafts'
      ? {
          // Its dialog asks for a name.
          ...(!params.next && { awaitText: 'here' }),
          dispatchAfter: [event('once-sent', { topic: db.topic, next: event('send-snapshot', params) })],
        }
      : undefined,
  'send-snapshot': ({ db, newId, read }, { next, fallbackName, asRevision, ...params }) => {
    const { topic, syncSession } = db
    // A snapshot filed at the very change that the session is based on. If it has a name already,
    // the fallback name isn't sent.
    const there = read('draft-snapshots', topic[1]!).find(({ changeId }) => changeId === syncSession?.baseId)
    // When this is false, spreading it below adds nothing. The params are spread after it, so a
    // description among them wins.
    const name = fallbackName && !(there && isNamedSnapshot(there)) && { description: fallbackName }
    return {
      channelMessages: [
        {
          command: ['take-snapshot', { topic, requestId: newId(), ...name, ...params }],
          onSuccess: event('snapshot-taken', { topic, next, asRevision }),
          onFailure: event('snapshot-refused'),
        },
      ],
    }
  },
  /** The answer itself brings what follows: another version that is filed meanwhile can't be taken for this one. */
  'snapshot-taken': ({ db }, { topic, next, asRevision, response }) => {
    if (!sameTopic(topic, db.topic) || !response) return undefined
    const { snapshotId, draftId } = response
    // The caller's own event gets the ids of the new snapshot; without one, the revision dialog
    // opens for it.
    const follows = next
      ? event(next, { snapshotId, draftId })
      : event('open-revision-dialog', { snapshotId, draftId, isNew: true, asRevision })
    return { dispatchAfter: [follows] }
  },
  'snapshot-refused': ({ translate }, { error }) => {
    const text = error?.message ?? translate('history.not-taken', 'Could not add or edit draft')
    return { awaitText: 'nowhere', dispatch: [event('add-toast', { kind: 'error', text })] }
  },
  'snapshot-added': ({ db, translate }, { draftId, snapshotId, snapshot, newRevision, requestId }) => {
    // The notice further down is for the draft on show alone; the list is updated for other drafts
    // too.
    const isOpen = db.topic[0] === 'drafts' && db.topic[1] === draftId
    const known = db.draftSnapshots?.[draftId]?.byId
    const list = remoteQuery('draft-snapshots', draftId)
    // An answer that is on its way may have been written before.
    const isOld = isAwaited(db, list.cachePath) || (known && !snapshot)
    // A snapshot is put in place only if the draft's list is already held and the event brings it
    // along. The list is fetched anew if its answer is still awaited, or if it is held but the
    // snapshot didn't come. The toast leaves out events with a requestId and snapshots by the
    // current account.
    return {
      dbUpdates: known && snapshot ? [set(['draftSnapshots', draftId, 'byId', snapshotId], snapshot)] : [],
      remoteFetches: isOld ? [{ ...list, force: true }] : [],
      dispatch:
        newRevision && requestId === undefined && isOpen && snapshot?.authorId !== db.currentAccount?.id
          ? [
              event('add-toast', {
                kind: 'warn',
                heading: translate('history.new-revision', 'A new revision was added'),
                text: translate('history.new-revision-text', 'Reload to highlight changes (recommended)'),
                action: {
                  label: translate('drafts.reload', 'Reload'),
                  event: event('follow-tracking-base'),
                },
              }),
            ]
          : [],
    }
  },
})
