/*
 * Compares a copy of a draft with its main draft, collects what reviewers decide about the
 * differences, and merges the copy into the main draft. Comparing hands out the changes on both
 * sides since the copy branched off; applying takes the two compared version numbers back and
 * refuses when the drafts no longer match them. The operations are worked out by a worker in
 * `prepare`, and `run` then publishes them as one change to the main draft. Decisions are kept in
 * one row per copy, which all the calls here read and the merge finally deletes.
 */
import { equal } from '#domain/equal'
import { newId } from '#domain/ids'
import { type MergeDecision, type MergeResolution, withDecisions } from '#domain/merge'
import type { Id, Topic, Version } from '#protocol'
import { flag, id, list, oneOf, optional, record, type Shape, text, textUpTo, wholeNumber } from '#protocol/shape'
import { topic } from '#protocol/shapes/topics'
import { draftFor, writable } from '../access'
import { call } from '../call'
import { fitting } from '../changes'
import { commentChanged, openThreads } from '../comments/comments'
import type { Context } from '../context'
import { draftChanged } from '../news'
import { forbidden, notFound, Refusal } from '../refusal'
import { historyChanges } from '../scripts/history'
import { takeSnapshot } from '../scripts/snapshots'
import type { DraftRow } from '../store/rows'
import { publishChange } from '../sync/publish'

const action = oneOf('keep', 'drop', 'alt', 'alt-master')
const decisions: Shape<MergeDecision[]> = list(
  record({
    target: text,
    kind: oneOf('insert', 'remove', 'change', 'move'),
    action: optional(action),
    changeId: wholeNumber,
  }),
)
const resolution: Shape<MergeResolution> = record({ conflict: action, other: action })

/**
 * `branchVersion` is repeated beside the row because the row may lack it; a `Pair` exists only
 * once `pairOf` has found it defined.
 */
interface Pair {
  main: DraftRow
  copy: DraftRow
  branchVersion: Version
}

/** The copy and the main draft that it is merged into, where the asker has the right on both. */
function pairOf({ store, accountId }: Context, copyId: Id, role: 'readonly' | 'author'): Pair {
  const { draft: copy, script } = draftFor(store, accountId, copyId, role)
  // A draft without a branch version was not branched off as a copy, so there is nothing to
  // compare it with.
  if (copy.branchVersion === undefined) throw notFound()
  // The main draft is taken from the copy's own script and needs the same role, so a right on the
  // copy alone isn't enough.
  const { draft: main } = draftFor(store, accountId, script.mainDraftId, role)
  return { main, copy, branchVersion: copy.branchVersion }
}

/** Both drafts stand where they were compared; otherwise whoever merges has to look again. */
function mustBeCompared(context: Context, { main, copy }: Pair, mainChangeId: Version, copyChangeId: Version): void {
  const { drafts } = context.services
  // The current versions go out with the push, so the asker learns which state has to be compared
  // next. Without a connection there is only the refusal.
  const now = { mergeId: copy.id, copyChangeId: drafts.version(copy.id), mainChangeId: drafts.version(main.id) }
  if (now.copyChangeId === copyChangeId && now.mainChangeId === mainChangeId) return
  context.from.connection?.push('merge-outdated', now)
  throw new Refusal('outdated', 'The drafts have changed since they were compared.')
}

/**
 * A copy nobody has decided on yet gives an empty list, so callers needn't tell a missing row from
 * an empty one.
 */
const decisionsOn = ({ store }: Context, copyId: Id): MergeDecision[] =>
  store.find('mergeDecisions', copyId)?.data ?? []

export const mergeCalls = [
  call('merge-compare', {
    params: record({ topic, mergeId: id }),
    right: (context, { mergeId }) => pairOf(context, mergeId, 'readonly'),
    run(context, { mergeId }, { main, copy, branchVersion }) {
      const { services, store } = context
      // Newest first, and including a snapshot taken exactly at the branch version.
      const versionsOf = (draftId: Id) =>
        store.column('snapshots', 'id', 'draftId = ? AND changeId >= ? ORDER BY changeId DESC', draftId, branchVersion)
      return {
        mergeId,
        copyVersions: versionsOf(copy.id),
        mainVersions: versionsOf(main.id),
        decisions: decisionsOn(context, copy.id),
        copyChanges: historyChanges(services, copy.id, branchVersion),
        mainChanges: historyChanges(services, main.id, branchVersion),
        openThreads: openThreads(context, copy.id).length,
      }
    },
  }),
  call('merge-decisions', {
    params: record({ topic, decisions }),
    right: writable(),
    run(context, { decisions: made }, { draft }) {
      const { store, services } = context
      // The list is read, joined with the new decisions and written back without an await, so two
      // calls can't overwrite each other's decisions halfway.
      const data = fitting(withDecisions(decisionsOn(context, draft.id), made))
      // Removing first makes the insert work both for the first decision and for later ones.
      store.remove('mergeDecisions', 'id = ?', draft.id)
      store.insert('mergeDecisions', { id: draft.id, data })
      // Also to whoever made them: where two decide on the same change, the last one that came here counts.
      context.afterwards(() => {
        const reviewers = services.topics.listeners(['merge', draft.id])
        services.connections.push(reviewers, 'merge-decided', { mergeId: draft.id, decisions: data })
      })
    },
  }),
  call('merge-apply', {
    params: record({
      topic,
      mergeId: id,
      copyChangeId: wholeNumber,
      mainChangeId: wholeNumber,
      resolution,
      resolveComments: optional(flag),
      description: optional(textUpTo(1000)),
    }),
    // Asks for the right to write on the copy and on the main draft named by the topic, then hands
    // the pair on to `prepare` and `run`.
    right(context, { topic: mainTopic, mergeId }) {
      writable()(context, { topic: ['merge', mergeId] })
      const { draft } = writable()(context, { topic: mainTopic })
      const pair = pairOf(context, mergeId, 'author')
      // The topic comes from the asker while `pair.main` comes from the copy's script; they must
      // be the same draft, or the right would be checked on one draft and the change published to
      // another.
      if (pair.main.id !== draft.id) throw forbidden('A copy is merged into its own main draft.')
      return pair
    },
    async prepare(context, params, pair) {
      const { main, copy, branchVersion } = pair
      const { mainChangeId, copyChangeId } = params
      // Refuses outdated numbers before any work is given to a worker.
      mustBeCompared(context, pair, mainChangeId, copyChangeId)
      const { services, accountId } = context
      const { drafts, workers } = services
      // All of this is pinned to the compared versions, so it stays valid through every round of
      // the loop below; only the decisions are read again.
      const versions = {
        base: drafts.stored(copy.id, branchVersion),
        main: drafts.stored(main.id, mainChangeId),
        copy: drafts.stored(copy.id, copyChangeId),
        mainChanges: historyChanges(services, main.id, branchVersion, mainChangeId),
        copyChanges: historyChanges(services, copy.id, branchVersion, copyChangeId),
      }
      // What other reviewers decide while this is worked out counts, too.
      for (;;) {
        const decisions = decisionsOn(context, copy.id)
        // If the list held one decision when the worker started and a second arrives meanwhile,
        // the comparison below fails and another round runs with both. The operations returned
        // thus match the decisions stored at that moment.
        const ops = await workers.run(accountId, 'merge', { ...versions, decisions, resolution: params.resolution })
        if (equal(decisions, decisionsOn(context, copy.id))) return ops
      }
    },
    run(context, { mainChangeId, copyChangeId, resolveComments, description }, pair, ops) {
      const { services, store, accountId } = context
      // Only a changed copy stops the merge here. Compared at main 40 and copy 12, it goes on with
      // main now at 43, but is refused with the copy at 13.
      const { main, copy } = pair
      // Others may have written on in the main draft while this was worked out: theirs stays, as with every change.
      if (services.drafts.version(copy.id) !== copyChangeId) mustBeCompared(context, pair, mainChangeId, copyChangeId)
      takeSnapshot(services, main.id)
      // The base is the compared version and not the current one, since the operations were worked
      // out against that text.
      const newChange = { messageId: newId(), accountId, baseId: mainChangeId, ops: [ops] }
      const { change } = publishChange(context, main, newChange)
      // The second snapshot follows the published change and carries the author and description;
      // the first, above, comes before it, so the two lie on either side of the merge.
      takeSnapshot(services, main.id, { authorId: accountId, description })
      store.update('drafts', copy.id, { mergedAt: Date.now() })
      store.remove('mergeDecisions', 'id = ?', copy.id)
      // Without `resolveComments` the loop runs over an empty list and the copy's threads stay
      // open.
      for (const thread of resolveComments ? openThreads(context, copy.id) : []) {
        store.update('comments', thread.id, { resolvedAt: Date.now() })
        commentChanged(context, thread)
      }
      draftChanged(context, copy)
      draftChanged(context, main)
      context.afterwards(() => {
        const { topics, connections } = services
        const heard: Topic[] = [
          ['merge', copy.id],
          ['drafts', copy.id],
        ]
        // A set, so a connection listening to both topics is told once. The asker's own connection
        // is added even if it listens to neither.
        const listeners = new Set(heard.flatMap((each) => [...topics.listeners(each)]))
        if (context.from.connection) listeners.add(context.from.connection)
        connections.push(listeners, 'merge-done', { draftId: copy.id, mainDraftId: main.id, finish: true })
      })
      return { newBaseId: change.version }
    },
  }),
]
