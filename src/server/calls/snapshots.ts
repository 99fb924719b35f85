/*
 * Takes, changes, lists and opens the snapshots of a draft, and keeps revision marks, the tracking
 * base and the locks of revision entries in step with them. Slow work such as filing a version or
 * comparing texts is done in a call's prepare, whose result its run receives. There the rows are
 * written first, then marks and tracking follow, since those helpers read the store again to see
 * which versions have a revision colour. Listeners are told through context.afterwards or the news
 * helpers.
 */
import { clearRevisedMarksOps, hiddenPlace, markRevisedAgainOps } from '#domain/compare'
import type { Document } from '#domain/document'
import { isNamedSnapshot } from '#domain/history'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import type { Id, Snapshot, Topic } from '#protocol'
import { flag, id, list, optional, position, record, textUpTo, tuple, wholeNumber } from '#protocol/shape'
import { color } from '#protocol/shapes/settings'
import { topic } from '#protocol/shapes/topics'
import { draftFor, onDraft, onTopic, writable } from '../access'
import { call, query } from '../call'
import { fittingAmong } from '../changes'
import type { Context } from '../context'
import { draftChanged, scriptChanged } from '../news'
import { notFound } from '../refusal'
import {
  type FiledVersion,
  fileBeside,
  filedDocument,
  fileOlderBeside,
  snapshotView,
  takeSnapshot,
  takeSnapshotAt,
} from '../scripts/snapshots'
import type { DraftRow, ScriptRow, SnapshotRow } from '../store/rows'
import { publishChange } from '../sync/publish'
import { draftInfoView, rightsOf } from '../views'

const description = optional(textUpTo(1000))

/**
 * Other listeners of the draft get the news without a request id. The asking connection is left
 * out of that push and gets its own, with the id, only if the caller passed one.
 */
export function tellSnapshot(
  context: Context,
  draft: DraftRow,
  row: SnapshotRow,
  { requestId, newRevision }: { requestId?: Id; newRevision?: true },
): void {
  const { connections, topics } = context.services
  const draftTopic: Topic = ['drafts', draft.id]
  const news = {
    topic: draftTopic,
    draftId: draft.id,
    snapshotId: row.id,
    snapshot: snapshotView(draft.scriptId, row),
    newRevision,
  }
  context.afterwards(() => {
    const asker = context.from.connection
    connections.push(topics.listeners(draftTopic, asker), 'snapshot-added', news)
    if (requestId) asker?.push('snapshot-added', { ...news, requestId })
  })
}

/**
 * Both ids must match. Rights are checked for the draft, so a snapshot of another draft counts as
 * not found.
 */
export function snapshotOf({ store }: Context, draftId: Id, snapshotId: Id): SnapshotRow {
  const [snapshot] = store.list('snapshots', 'id = ? AND draftId = ?', snapshotId, draftId)
  if (!snapshot) throw notFound()
  return snapshot
}

const snapshotsIn = ({ store }: Context, draft: DraftRow) =>
  store.list('snapshots', 'draftId = ? ORDER BY changeId DESC', draft.id)

/** Marks that are nobody's words, but for those who see them. Answers whether there are any. */
function changeMarks(context: Context, draft: DraftRow, ops: readonly ParagraphOp[]): boolean {
  const { drafts } = context.services
  if (ops.length === 0) return false
  const { accountId } = context
  // The ops are based on the draft's present version, so callers must work them out from the
  // present document just before, with nothing awaited in between.
  publishChange(context, draft, { messageId: newId(), accountId, baseId: drafts.version(draft.id), ops: [ops] })
  return true
}

/**
 * What is marked as revised goes out with the revision in work: then it is done with, or where marks are kept that
 * revision's own, until somebody takes the revision back. `filed`: the version itself, where it isn't the present one.
 */
function settleRevisedMarks(
  context: Context,
  draft: DraftRow,
  [{ info: before }, { changeId, info }]: readonly [SnapshotRow, SnapshotRow],
  { filed, areKept }: { filed: Document | undefined; areKept: boolean },
): void {
  const { revisionColor } = info
  // Only having a colour or not counts here. Blue to pink changes no marks; none to blue, or blue
  // to none, goes on.
  if (!before.revisionColor === !revisionColor) return
  const document = context.services.drafts.document(draft.id)
  if (revisionColor) {
    const own = { ...(areKept && { revision: revisionColor }), ...(filed && { filed }) }
    changeMarks(context, draft, clearRevisedMarksOps(document, own))
    return
  }
  // Marks come back only for the latest coloured version. With coloured ones at changes 40 and 90,
  // taking back 90 restores its marks, while taking back 40 leaves the text alone because 90 went
  // out after it.
  const isLast = !snapshotsIn(context, draft).some((other) => other.info.revisionColor && other.changeId > changeId)
  if (isLast && filed) changeMarks(context, draft, markRevisedAgainOps(filed, document))
}

/** Where pages have no colours, what was marked as revised belongs to the changes that were told until now. */
const clearRevisedMarks = (context: Context, draft: DraftRow): boolean =>
  !snapshotsIn(context, draft).some(({ info }) => info.revisionColor) &&
  changeMarks(context, draft, clearRevisedMarksOps(context.services.drafts.document(draft.id)))

/**
 * The new base may be undefined, which is stored as it is. Marks are cleared first, and only while
 * no snapshot of the draft has a revision colour.
 */
function trackFrom(context: Context, draft: DraftRow, trackingBaseId: Id | undefined): void {
  clearRevisedMarks(context, draft)
  context.store.update('drafts', draft.id, { trackingBaseId })
  draftChanged(context, draft)
}

/** A revision that was filed too early is in work again, with all that was marked before it. */
function takeUpAgain(context: Context, draft: DraftRow, { changeId }: SnapshotRow): void {
  const older = context.store.list(
    'snapshots',
    'draftId = ? AND changeId < ? ORDER BY changeId DESC',
    draft.id,
    changeId,
  )
  // Newest first, so this is the nearest earlier revision. If 50 is taken back, with coloured
  // versions at 10 and 30 and a plain one at 40, the base becomes 30. With none before it, the
  // base stays where it is.
  const trackingBaseId = older.find(({ info }) => info.revisionColor)?.id
  if (!trackingBaseId) return
  context.store.update('drafts', draft.id, { trackingBaseId })
  draftChanged(context, draft)
  const { connections, topics } = context.services
  const topic: Topic = ['drafts', draft.id]
  // Whoever did it follows by themselves.
  const others = () => [...topics.listeners(topic)].filter(({ accountId }) => accountId !== context.accountId)
  // Listeners are gathered when this runs, not when it is handed over. Every connection of the
  // acting account is left out, not just the asking one.
  context.afterwards(() => connections.push(others(), 'tracking-changed', { topic, trackingBaseId }))
}

/** A revision that is filed can't be renamed or taken away any more; one that was taken back can. */
function lockRevisions(context: Context, script: ScriptRow, changed: readonly (Id | undefined)[]): void {
  const { settings } = script.info
  const { revisionOrder } = settings
  // Ids without an entry add nothing. When the old and the new id are the same, the entry comes
  // twice, and Object.fromEntries folds the two into one below.
  const entries = changed.flatMap((entryId) => revisionOrder?.entries[entryId ?? ''] ?? [])
  if (!revisionOrder || entries.length === 0) return
  const ofScript = 'draftId IN (SELECT id FROM drafts WHERE scriptId = ?)'
  // Looks through all drafts of the script, so an entry stays locked while any snapshot still
  // bears it. The snapshot's row must be stored before this is read.
  const filed = new Set(
    context.store.list('snapshots', ofScript, script.id).map(({ info }) => info.info.revisionEntryId),
  )
  // A missing locked counts as false. Entries whose lock is already right are dropped, and with
  // none left the script is neither written nor announced.
  const news = entries.filter(({ id, locked = false }) => filed.has(id) !== locked)
  if (news.length === 0) return
  // Unlocking removes the key instead of storing false.
  const kept = news.map(({ locked: _before, ...entry }) => [
    entry.id,
    filed.has(entry.id) ? { ...entry, locked: true } : entry,
  ])
  const order = { ...revisionOrder, entries: { ...revisionOrder.entries, ...Object.fromEntries(kept) } }
  context.store.update('scripts', script.id, {
    info: { ...script.info, settings: { ...settings, revisionOrder: order } },
  })
  scriptChanged(context, script)
}

export const snapshotCalls = [
  call('take-snapshot', {
    params: record({
      topic,
      requestId: id,
      description,
      revisionColor: optional(color),
      startTracking: optional(flag),
    }),
    right: onTopic('author'),
    prepare: ({ services, accountId }, _params, { draft }) => fileBeside(services, accountId, draft.id),
    run(context, { requestId, description, revisionColor, startTracking }, { draft }, made) {
      const details = { authorId: context.accountId, description, revisionColor }
      // Marks go before the snapshot is taken, so that it holds the text without them. Clearing
      // them publishes a change, and what was filed in prepare then belongs to the text before it,
      // so it isn't passed on.
      const isCleared = startTracking && clearRevisedMarks(context, draft)
      const { row, isNew } = takeSnapshot(context.services, draft.id, details, isCleared ? undefined : made)
      if (startTracking) trackFrom(context, draft, row.id)
      // A snapshot that was there already is told of without newRevision, even when a colour was
      // asked for.
      tellSnapshot(context, draft, row, { requestId, newRevision: isNew && revisionColor ? true : undefined })
      return { snapshotId: row.id, draftId: draft.id }
    },
  }),
  call('save-snapshot', {
    params: record({
      snapshotId: optional(id),
      changeId: optional(wholeNumber),
      draftId: id,
      description,
      revisionEntryId: optional(id),
      revisionColor: optional(color),
      markChanges: optional(flag),
      keepMarks: optional(flag),
    }),
    right: onDraft('author'),
    async prepare(
      context,
      { snapshotId, changeId, ...params },
      { draft },
    ): Promise<{ made?: FiledVersion; filed?: Document }> {
      const { services, accountId } = context
      if (changeId !== undefined) return { made: await fileOlderBeside(services, accountId, draft.id, changeId) }
      if (!snapshotId) return { made: await fileBeside(services, accountId, draft.id) }
      const { info } = snapshotOf(context, draft.id, snapshotId)
      // The filed document is needed only when a colour is gained or lost, the same test
      // settleRevisedMarks makes. A call that doesn't name revisionColor loads nothing.
      const isOther = 'revisionColor' in params && !params.revisionColor !== !info.revisionColor
      return isOther ? { filed: await filedDocument(services, snapshotId) } : {}
    },
    run(context, params, { draft, script }, { made, filed }) {
      const { snapshotId, changeId, description, revisionEntryId, revisionColor, markChanges, keepMarks } = params
      const { services, store, accountId } = context
      const before = snapshotId
        ? snapshotOf(context, draft.id, snapshotId)
        : changeId === undefined
          ? takeSnapshot(services, draft.id, { authorId: accountId }, made).row
          : takeSnapshotAt(services, draft.id, changeId, accountId, made)
      // Tells a key that is absent from one that is present but undefined. Without revisionColor
      // the old colour stays; with revisionColor undefined it is removed, which takes the revision
      // back.
      const given = (key: keyof typeof params) => key in params
      const info = {
        ...before.info,
        ...(given('description') && { description }),
        ...(given('revisionColor') && { revisionColor }),
        ...(given('revisionEntryId') && { info: { ...before.info.info, revisionEntryId } }),
      }
      // Nobody is the author of what was kept by itself; it is whoever makes a snapshot of it.
      const authorId = before.authorId ?? accountId
      const row = { ...before, info, authorId }
      store.update('snapshots', row.id, { info, authorId })
      // Has to follow the update above, because the locks are worked out from stored snapshots.
      // Both entries are passed: the old one may come free while the new one gets locked.
      lockRevisions(context, script, [before.info.info.revisionEntryId, info.info.revisionEntryId])
      // A change from one colour to another counts as a new revision too; sending the same colour
      // again doesn't.
      const isRevision = revisionColor !== undefined && revisionColor !== before.info.revisionColor
      // keepMarks holds marking back only where the draft already has a tracking base. Without
      // one, markChanges begins it here all the same.
      const beginsMarks = markChanges && !(keepMarks && draft.trackingBaseId)
      const isTakenBack = before.info.revisionColor !== undefined && info.revisionColor === undefined
      if (changeId === undefined) settleRevisedMarks(context, draft, [before, row], { filed, areKept: !beginsMarks })
      if (beginsMarks) trackFrom(context, draft, row.id)
      // Tracking moves back only if it started from this very snapshot; a base set elsewhere is
      // left alone.
      if (isTakenBack && draft.trackingBaseId === row.id) takeUpAgain(context, draft, row)
      tellSnapshot(context, draft, row, { newRevision: isRevision ? true : undefined })
      return { snapshotId: row.id }
    },
  }),
  call('set-tracking-base', {
    params: record({ draftId: id, snapshotId: optional(id) }),
    right: onDraft('author'),
    run(context, { snapshotId }, { draft }) {
      // Without a snapshotId the base is set to undefined. A given one must belong to this draft,
      // or the call ends as not found.
      trackFrom(context, draft, snapshotId && snapshotOf(context, draft.id, snapshotId).id)
    },
  }),
  call('reset-to-snapshot', {
    params: record({ topic, snapshotId: id, requestId: id, description }),
    right: writable(),
    async prepare(context, { snapshotId }, { draft }) {
      const { services, accountId } = context
      const older = services.drafts.stored(draft.id, snapshotOf(context, draft.id, snapshotId).changeId)
      const made = await fileBeside(services, accountId, draft.id)
      // Read after the filing is awaited, and the current text is taken at this same version. The
      // ops made from it therefore fit baseId, which run publishes them against even if the draft
      // has moved on while the worker was busy.
      const baseId = services.drafts.version(draft.id)
      const current = services.drafts.stored(draft.id, baseId)
      return { baseId, made, ops: await services.workers.run(accountId, 'reset', { older, current }) }
    },
    run(context, { requestId, description = 'Saved draft' }, { draft }, { baseId, made, ops }) {
      const { services, accountId } = context
      // The change below is published under requestId as its message id. A request that comes
      // again finds it here and gets that version, with no second reset.
      const known = services.drafts.changeOfMessage(draft.id, requestId, baseId)
      if (known) return { newBaseId: known.version }
      // Both texts are alike, so neither a snapshot nor a change is made.
      if (ops.length === 0) return { newBaseId: services.drafts.version(draft.id), unchanged: true }
      // The text about to be replaced is kept before the reset is published. If the snapshot taken
      // here is already a named one, it keeps its name; otherwise it is taken again with the
      // description, 'Saved draft' unless one was sent.
      const { row } = takeSnapshot(services, draft.id, { authorId: accountId }, made)
      const filed = isNamedSnapshot(row.info)
        ? row
        : takeSnapshot(services, draft.id, { authorId: accountId, description }, made).row
      tellSnapshot(context, draft, filed, {})
      const { change } = publishChange(context, draft, { messageId: requestId, accountId, baseId, ops: [ops] })
      return { newBaseId: change.version }
    },
  }),
  call('tracking-changed', {
    params: record({ topic }),
    right: onTopic('author'),
    // Writes nothing: it passes the base already stored on the draft to the other listeners.
    run({ services, connection }, { topic }, { draft }) {
      const { connections, topics } = services
      const others = topics.listeners(topic, connection)
      connections.push(others, 'tracking-changed', { topic, trackingBaseId: draft.trackingBaseId })
    },
  }),
  call('hide-changes', {
    params: record({
      snapshotId: id,
      draftId: id,
      paragraphIds: optional(list(id)),
      paragraphId: optional(id),
      field: optional(textUpTo(100)),
      inserted: optional(list(tuple(position, position))),
      deleted: optional(list(tuple(position, position))),
    }),
    right: onDraft('author'),
    run(
      context,
      { snapshotId, paragraphIds = [], paragraphId, field = 'content', inserted = [], deleted = [] },
      { draft },
    ) {
      const snapshot = snapshotOf(context, draft.id, snapshotId)
      // A copy, so the stored info isn't altered while entries are put in; the lists below are
      // likewise built anew.
      const hidden: NonNullable<Snapshot['hiddenChanges']> = { ...snapshot.info.hiddenChanges }
      // A paragraph hidden whole loses the single spans noted under its id.
      for (const whole of paragraphIds) hidden[whole] = { inserted: [], deleted: [], whole: true }
      if (paragraphId) {
        const place = hiddenPlace(paragraphId, field)
        // Spans are added to those hidden before: inserted [[0, 4]] and a new [10, 12] give [[0,
        // 4], [10, 12]]. Repeated or overlapping ones aren't merged, and a whole flag already
        // there stays.
        const old = hidden[place] ?? { inserted: [], deleted: [] }
        hidden[place] = {
          ...old,
          inserted: [...old.inserted, ...inserted],
          deleted: [...old.deleted, ...deleted],
        }
      }
      const info = { ...snapshot.info, hiddenChanges: hidden }
      // The condition leaves out this snapshot, whose stored info is about to be replaced by the
      // one passed along.
      fittingAmong(context, ['snapshots', 'info'], 'draftId = ? AND id != ?', [draft.id, snapshotId], info)
      context.store.update('snapshots', snapshotId, { info })
      // No requestId is given, so the asking connection gets no push.
      tellSnapshot(context, draft, { ...snapshot, info }, {})
    },
  }),
]

export const snapshotQueries = [
  query('draft-snapshots', tuple(id), (context, draftId) => {
    const { store, accountId } = context
    const { draft } = draftFor(store, accountId, draftId, 'readonly')
    // A version may be opened by its address, with nothing of its draft there.
    context.include(...rightsOf(store, draft))
    const rows = store.list('snapshots', 'draftId = ? ORDER BY changeId DESC', draftId)
    return { byId: Object.fromEntries(rows.map((row) => [row.id, snapshotView(draft.scriptId, row)])) }
  }),
  query('snapshots', tuple(id, id), async (context, snapshotId, draftId) => {
    draftFor(context.store, context.accountId, draftId, 'readonly')
    // The lookup ties the snapshot to the draft that was just checked for reading, before its
    // document is loaded.
    const { changeId } = snapshotOf(context, draftId, snapshotId)
    return { id: snapshotId, draftId, changeId, document: await filedDocument(context, snapshotId) }
  }),
  query('script-drafts', tuple(id), (context, scriptId) => {
    // Drafts that give this viewer no info are dropped. If none remain, the answer is the same as
    // for a script without drafts, so it doesn't show that there are any.
    const ids = context.store
      .column('drafts', 'id', 'scriptId = ? ORDER BY createdAt', scriptId)
      .filter((draftId) => draftInfoView(context.viewer, draftId))
    if (ids.length === 0) throw notFound()
    context.include(...ids.map((draftId) => ['draftInfo', draftId] as const))
    return { ids }
  }),
]
