import { newId } from '#domain/ids'
import { transformBatches } from '#domain/operations'
import {
  type Draft,
  encode,
  type Id,
  type Membership,
  type OpsAck,
  type OpsMessage,
  type RemoteSelection,
  type SyncSession,
  type Topic,
  type TopicJoined,
} from '#protocol'
import {
  anything,
  both,
  id,
  list,
  object,
  on,
  optional,
  position,
  record,
  type Shape,
  text,
  tuple,
  upTo,
  wholeNumber,
} from '#protocol/shape'
import { batches, paragraphOps } from '#protocol/shapes/operations'
import { topic } from '#protocol/shapes/topics'
import { draftFor, joinable, knownVersion, onTopic, openable, signedIn, writable } from '../access'
import { idOfSettled, keepForRecovery } from '../accounts/recoveries'
import { call, query } from '../call'
import type { Services } from '../context'
import { encodeLong } from '../long-transit'
import { outdated } from '../refusal'
import { historyChanges } from '../scripts/history'
import { noteWords, writtenIn } from '../scripts/writing-days'
import type { DraftRow } from '../store/rows'
import { opsOf } from '../sync/accept'
import { correctCarets, joinTopic, keepCaret, placeSince } from '../sync/carets'
import { leaveTopic } from '../sync/leave'
import { followBeside } from '../sync/long-absence'
import { publishChange } from '../sync/publish'
import { membershipIdsOn, type RecordRef, readRecord, rightsOf } from '../views'

const topicOf = (draftId: Id): Topic => ['drafts', draftId]

function draftRecord(services: Services, { id, scriptId, trackingBaseId }: DraftRow): Draft {
  const { drafts, store } = services
  const [baseVersion] = trackingBaseId ? store.column('snapshots', 'changeId', 'id = ?', trackingBaseId) : []
  return {
    id,
    scriptId,
    versionId: drafts.version(id),
    document: drafts.document(id),
    complete: true,
    trackingBaseId,
    ...(baseVersion !== undefined && { changeRecord: historyChanges(services, id, baseVersion) }),
  }
}

const opsMessage = call('ops-message', {
  params: record({ id, topic, baseId: wholeNumber, ops: batches, resend: optional(on) }) as Shape<OpsMessage>,
  right: knownVersion(writable()),
  prepare: ({ services, accountId }, message, { draft }) => followBeside(services, accountId, draft.id, message),
  run(context, message, { draft }, prepared): OpsAck {
    const { id: messageId, topic, resend } = message
    const { baseId, ops, others: before } = prepared ?? { ...message, others: [] }
    const { services, accountId, connection } = context
    const { drafts, topics } = services
    const answer = { id: messageId, topic }
    // Joined in the same step, so that nothing can happen between the answer and the first push.
    const join = () => {
      if (!resend) return {}
      context.include(...rightsOf(context.store, draft))
      joinTopic(services, topicOf(draft.id), connection)
      const participants = topics.participants(topicOf(draft.id))
      return { joined: true, participants, trackingBaseId: draft.trackingBaseId } as const
    }
    const known = drafts.changeOfMessage(draft.id, messageId, message.baseId)
    if (known) {
      const since = drafts.changesAfter(draft.id, baseId)
      if (!since) throw outdated()
      const index = since.findIndex(({ version }) => version === known.version)
      const [others] = transformBatches(opsOf(since.slice(0, Math.max(0, index))), ops)
      const later = opsOf(since.slice(index + 1))
      return { ...answer, ops: [...before, ...others, ...later], newBaseId: drafts.version(draft.id), ...join() }
    }
    const written = writtenIn(ops)
    const wordsBefore = drafts.words(draft.id, written)
    const { others, change } = publishChange(context, draft, { messageId, accountId, baseId, ops }, connection)
    noteWords(context, draft, drafts.words(draft.id, written) - wordsBefore)
    if (change.previous !== baseId) context.afterwards(() => correctCarets(services, topicOf(draft.id), connection))
    return { ...answer, ops: [...before, ...others], newBaseId: change.version, ...join() }
  },
})

const resumeTopic = call('resume-topic', {
  params: record({ topic, baseId: wholeNumber }),
  right: knownVersion(joinable('readonly')),
  prepare: ({ services, accountId }, { topic, baseId }, { draft }) =>
    topic[0] === 'reviews' ? undefined : followBeside(services, accountId, draft.id, { baseId, ops: [] }),
  run(context, { topic, baseId }, { draft, script }, prepared): TopicJoined {
    const { services, connection } = context
    const { drafts, topics } = services
    // A review shows what it was made of: its readers join to see each other, not to get changes.
    const isReview = topic[0] === 'reviews'
    const since = isReview ? [] : drafts.changesAfter(draft.id, prepared?.baseId ?? baseId)
    if (!since) throw outdated()
    const joined = isReview ? (topic.slice(0, 3) as unknown as Topic) : topicOf(draft.id)
    joinTopic(services, joined, connection)
    context.include(...rightsOf(context.store, draft))
    // Whoever was away while it was merged heard nothing of it, and would write where nobody writes any more.
    if (draft.mergedAt !== undefined && !isReview)
      connection.push('merge-done', { draftId: draft.id, mainDraftId: script.mainDraftId, finish: true })
    return {
      topic,
      ops: [...(prepared?.others ?? []), ...opsOf(since)],
      baseId,
      newBaseId: isReview ? baseId : drafts.version(draft.id),
      participants: topics.participants(joined),
      locked: false,
      scriptId: draft.scriptId,
      trackingBaseId: draft.trackingBaseId,
    }
  },
})

const findLostVersions = call('find-lost-versions', {
  params: record({ versions: upTo(1000, list(wholeNumber)) }),
  right: signedIn,
  run: ({ store }, { versions }) => ({ versions: versions.filter((version) => !store.knowsVersion(version)) }),
})

const openDraft = call('open-draft', {
  params: record({ topic, requestId: id }),
  right: openable('readonly'),
  run(context, { topic, requestId }, { draft }) {
    const { services, viewer } = context
    const membershipIds = membershipIdsOn(viewer.store, { draftId: draft.id })
    const shares = membershipIds.map((membershipId) => readRecord(viewer, ['memberships', membershipId]))
    // Who they are comes along: each page would ask for each of them.
    const people = shares.flatMap(([, membership]) => (membership as Membership | undefined)?.accountId ?? [])
    context.include(...[...new Set(people)].map((id): RecordRef => ['accounts', id]))
    return {
      topic,
      requestId,
      versionId: services.drafts.version(draft.id),
      data: [
        [topicOf(draft.id), draftRecord(services, draft)],
        readRecord(viewer, ['draftInfo', draft.id]),
        readRecord(viewer, ['scripts', draft.scriptId]),
        // Somebody who has a share in this draft only doesn't get to see the others'.
        ...shares.filter(([, membership]) => membership !== undefined),
      ],
    }
  },
})

const leave = call('leave-topic', {
  params: record({ topic }),
  right: signedIn,
  run({ services, connection }, { topic }) {
    leaveTopic(services, topic, connection)
  },
})

const watch = call('watch-topic', {
  params: record({ topic }),
  right: onTopic('readonly'),
  run({ services, connection }, { topic }, { draft }) {
    services.topics.watch(topic, connection)
    return { versionId: services.drafts.version(draft.id) }
  },
})

const unwatch = call('unwatch-topic', {
  params: record({ topic }),
  right: signedIn,
  run({ services, connection }, { topic }) {
    services.topics.unwatch(topic, connection)
  },
})

const applyOps = call('apply-ops', {
  params: record({ topic, ops: paragraphOps, baseId: wholeNumber }),
  right: writable(),
  prepare: ({ services, accountId }, { baseId, ops }, { draft }) =>
    followBeside(services, accountId, draft.id, { baseId, ops: [ops] }),
  run(context, params, { draft }, prepared) {
    const { baseId, ops } = prepared ?? { ...params, ops: [params.ops] }
    const newChange = { messageId: newId(), accountId: context.accountId, baseId, ops }
    const { change } = publishChange(context, draft, newChange)
    return { newBaseId: change.version }
  },
})

const forkRequest = call('fork-request', {
  params: record({ topic, syncSession: object as Shape<SyncSession>, draft: anything }),
  right: onTopic('author'),
  prepare: (_context, { topic, syncSession, draft }) => encodeLong({ topic, syncSession, draft }),
  run: ({ services, accountId }, { topic, syncSession }, _found, work) => ({
    reference: keepForRecovery(services, accountId, 'fork', work, idOfSettled(accountId, topic, syncSession)),
  }),
})

const selection: Shape<RemoteSelection> = record({
  paragraphId: id,
  field: optional(text),
  orderPath: list(text),
  offset: position,
  length: position,
  block: anything,
  anchorId: optional(id),
  pointerId: optional(id),
})

/** Everybody who has the draft open gets it as it came. */
const short: Shape<object> = {
  fault: (value) => (encode(value).length > 5000 ? ': a short selection expected' : undefined),
}

const selectionBroadcast = call('selection-broadcast', {
  params: record({ topic, selection: both(selection, short), baseId: optional(wholeNumber) }),
  right: signedIn,
  run(context, { topic, selection, baseId }) {
    const { services, connection, accountId } = context
    const { topics, connections, drafts } = services
    if (!topics.isJoined(topic, connection)) return
    const [kind, draftId] = topic
    const isInText = kind === 'drafts' && baseId !== undefined && drafts.isAwake(draftId!)
    // What was written meanwhile has moved it: pages hold back where a caret is, but no letters.
    const since = isInText ? drafts.recentAfter(draftId!, baseId) : []
    const place = since && placeSince(since, accountId, selection)
    if (!place || place.isLost) return
    // It counts letters that the others may only just be told of.
    context.afterwards(() => {
      keepCaret(connection, topic, place)
      const others = [...topics.present(topic)].filter((other) => other !== connection)
      connections.push(others, 'remote-selection-received', { topic, accountId, selection: place.selection })
    })
  },
})

export const syncCalls = [
  opsMessage,
  resumeTopic,
  findLostVersions,
  openDraft,
  leave,
  watch,
  unwatch,
  applyOps,
  forkRequest,
  selectionBroadcast,
]

export const syncQueries = [
  query('drafts', tuple(id), async ({ store, services, accountId }, draftId) => {
    const { draft } = draftFor(store, accountId, draftId, 'readonly')
    await services.drafts.wake(draftId)
    return draftRecord(services, draft)
  }),
]
