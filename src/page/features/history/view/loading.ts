/*
 * Brings a history view from its topic to a marked document on the sheet. `load-version` runs
 * again as records arrive: it works out which two versions are compared, fetches what the cache
 * lacks, and once nothing is missing writes document, view and loading state together. For a
 * comparison with the present, `current-draft-read` puts the newer text into
 * `versionView.current`, and `read-current-draft` takes it away while a fresh reading is under
 * way. Failures end in a toast or, for a version that is gone, back at the draft.
 */
import { markDocumentChanges } from '#domain/compare'
import type { Document } from '#domain/document'
import { newestFirst } from '#domain/history'
import type { Id } from '#domain/ids'
import type { PathOp } from '#domain/operations'
import { valueAt } from '#domain/paths'
import { type AppDb, anyPlace, at, defineEvents, dissoc, event, set, setFields, type Topic } from '#page/core'
import { isAwaited, sameTopic } from '#page/sync'
import { remoteQuery } from '#protocol'
import type { DraftRecord } from '../../drafts'
import { type ComparedVersions, comparedVersions, spannedIds } from '../compared-versions'
import { isVersionTopic } from '../versions-of-topic'
import { askForCurrent } from './entering'

type Needed = ReturnType<typeof remoteQuery>

const isThere = (db: AppDb, { cachePath }: Needed) => valueAt(db, cachePath) !== undefined

/** What stands in the list of a draft's versions now. */
const versionsOf = (db: AppDb, draftId: Id) => newestFirst(db.draftSnapshots?.[draftId]?.byId)

const textOf = (draftId: Id, id: Id | undefined): Needed[] =>
  id === undefined ? [] : [remoteQuery('snapshots', id, draftId)]

/** Who changed what; asked for once it is known which version is the older one. */
function changesBetween(draftId: Id, { newerId, olderId }: ComparedVersions): Needed[] {
  if (olderId === undefined) return []
  return [
    newerId
      ? remoteQuery('history-changes', draftId, olderId, newerId)
      : remoteQuery('history-changes', draftId, olderId),
  ]
}

function neededRecords(db: AppDb, topic: Topic, compared: ComparedVersions | undefined): Needed[] {
  const [, id, draftId, otherId] = topic as readonly [string, Id, Id, Id?]
  // The script can be asked for only when the draft's info has named it, so the list of needed
  // records grows from one pass of `load-version` to the next.
  const scriptId = db.draftInfo?.[draftId]?.scriptId
  // Until the comparison is known, the ids in the topic itself are used, so the texts are fetched
  // alongside the list of versions instead of after it.
  const textIds = compared ? [compared.newerId, compared.olderId] : [id, otherId]
  // The list of versions has to stay first, because `load-version` takes it out by position.
  return [
    remoteQuery('draft-snapshots', draftId),
    remoteQuery('draft-info', draftId),
    ...(scriptId === undefined ? [] : [remoteQuery('scripts', scriptId)]),
    ...textIds.flatMap((textId) => textOf(draftId, textId)),
    ...(compared ? changesBetween(draftId, compared) : []),
  ]
}

function markedVersion(db: AppDb, { newerId, olderId }: ComparedVersions, newer: Document): Document {
  const older = olderId === undefined ? undefined : db.snapshots?.[olderId]?.document
  // With nothing to compare against, the newer text is shown without marks.
  if (!older) return newer
  const changes = db.historyChanges?.[olderId!]?.[newerId ?? 'now']
  const hiddenChanges = newerId && db.draftSnapshots?.[db.topic[2]!]?.byId[newerId]?.hiddenChanges
  return markDocumentChanges(older, newer, { ...changes, ...(hiddenChanges && { hiddenChanges }) })
}

/** The version with its changes marked, in place of whatever the sheet showed. */
function showVersion(db: AppDb, compared: ComparedVersions, newer: Document): PathOp[] {
  const [, , draftId] = db.topic as readonly [string, Id, Id]
  const marked = markedVersion(db, compared, newer)
  // These assertions rest on `load-version` calling this only when no needed record is missing,
  // the draft's info and its script among them.
  const { scriptId } = db.draftInfo![draftId]!
  const { mainDraftId, projectId } = db.scripts![scriptId]!
  return [
    set(['document'], marked),
    set(['ui', 'versionView'], {
      ...db.ui.versionView,
      ...compared,
      isStale: false,
      changes:
        compared.olderId === undefined ? undefined : db.historyChanges?.[compared.olderId]?.[compared.newerId ?? 'now'],
      spanned: spannedIds(versionsOf(db, draftId), compared),
    }),
    set(['ui', 'draft'], { ...db.ui.draft, id: draftId, scriptId, projectId, mainDraft: mainDraftId === draftId }),
    set(['ui', 'loading'], 'done'),
  ]
}

/** The view shows what others write a little later, once for many letters. */
const pauseOfOthers = 700

export const events = defineEvents({
  'load-version': ({ db }) => {
    const { topic } = db
    const { loading, versionView } = db.ui
    // Due on the first load, or when a stale view has its new text. `read-current-draft` sets
    // `isStale` and clears `current` together, so records that arrive in between don't redraw the
    // sheet with the old text, and a view that is done is left alone.
    const isDue = loading === 'draft-load' || (versionView?.isStale && versionView.current !== undefined)
    if (!isVersionTopic(topic) || !isDue) return undefined
    const draftId = topic[2]!
    const compared = comparedVersions(topic, versionsOf(db, draftId))
    const needed = neededRecords(db, topic, compared)
    const [list] = needed
    // A list that is still being fetched may be about to change, so the version counts as gone
    // only when the list is here, nothing more of it is awaited and it still yields no comparison.
    if (isThere(db, list!) && !isAwaited(db, list!.cachePath) && !compared)
      return { dispatchAfter: [event('version-gone', { topic })] }
    const missing = needed.filter((record) => !isThere(db, record))
    const newer = compared?.newerId ? db.snapshots?.[compared.newerId]?.document : db.ui.versionView?.current?.document
    // `newer` is checked on its own because the present text isn't among the needed records: with
    // `newerId` undefined, `missing` can be empty while `versionView.current` hasn't come yet.
    if (missing.length === 0 && compared && newer) {
      const { title } = db.scripts![db.draftInfo![draftId]!.scriptId]!
      // The waiting events are dispatched and cleared in the same step, so they run once. Comments
      // are loaded on the first showing only; when a stale view is redrawn, `loading` is already
      // 'done'.
      return {
        dbUpdates: [...showVersion(db, compared, newer), set(['ui', 'afterLoadEvents'], undefined)],
        windowTitle: title || db.env.appName,
        dispatch: [...(db.ui.afterLoadEvents ?? []), ...(loading === 'done' ? [] : [event('load-comments', {})])],
      }
    }
    const onFailure = event('version-not-loaded', { topic })
    // This handler runs anew whenever a record comes, so those already under way are left out, or
    // they would be requested again each time.
    return {
      remoteFetches: missing
        .filter(({ cachePath }) => !isAwaited(db, cachePath))
        .map((query) => ({ ...query, onFailure })),
    }
  },
  'read-current-draft': ({ db, newId }) => {
    const { topic } = db
    if (topic[0] !== 'snapshots/compare-current') return undefined
    // Dropping the changes up to 'now' makes them count as missing, so `load-version` fetches them
    // again once the new text is there, and old marks aren't laid over it.
    return {
      ...askForCurrent(topic, newId()),
      dbUpdates: [
        dissoc(['historyChanges', topic[1]!], 'now'),
        ...setFields(at('ui', 'versionView'), { current: undefined, isStale: true, isChanged: false }),
      ],
    }
  },
  'current-draft-changed': ({ db }) =>
    db.ui.versionView?.isChanged
      ? undefined
      : {
          dbUpdates: [set(['ui', 'versionView', 'isChanged'], true)],
          dispatch: [{ event: event('read-current-draft'), delayMs: pauseOfOthers }],
        },
  'current-draft-read': ({ db }, { topic, response }) => {
    // An answer for a view that has been left meanwhile must not touch the one now open.
    if (!sameTopic(topic, db.topic) || !response) return undefined
    const { versionId, data } = response
    const place: Topic = ['drafts', topic[2]!]
    // The answer holds pairs of path and value. The draft's own entry is stored here, and the
    // remaining ones go on as ordinary query results.
    const isDraft = ([path]: (typeof data)[number]) => sameTopic(path as unknown as Topic, place)
    const draft = { ...(data.find(isDraft)?.[1] as DraftRecord), fresh: true }
    return {
      dbUpdates: [
        set(anyPlace(place), draft),
        set(['ui', 'versionView'], {
          spanned: new Set<Id>(),
          ...db.ui.versionView,
          current: { document: draft.document, versionId },
        }),
      ],
      dispatchAfter: [event('remote-query-result', { results: data.filter((entry) => !isDraft(entry)) })],
    }
  },
  /** The draft says by itself when it is gone, too. */
  'version-gone': ({ db, translate }, { topic }) =>
    sameTopic(topic, db.topic)
      ? {
          dispatch: [
            event('switch-topic', { topic: ['drafts', topic[2]!] }),
            event('add-toast', { kind: 'info', text: translate('history.gone', 'This version isn’t kept any more.') }),
          ],
        }
      : undefined,
  'version-not-loaded': ({ db, translate }, { topic, error }) =>
    error?.code === 'not-found'
      ? { dispatchAfter: [event('version-gone', { topic })] }
      : sameTopic(topic, db.topic)
        ? {
            dispatch: [
              event('add-toast', {
                kind: 'error',
                text: translate(
                  'history.not-loaded',
                  'Error loading snapshot. Check your internet connection and try again or contact support.',
                ),
                action: {
                  label: translate('history.try-again', 'Try again'),
                  event: event('switch-topic', { topic, force: true }),
                },
                contactSupport: true,
              }),
            ],
          }
        : undefined,
})
