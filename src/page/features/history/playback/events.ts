/*
 * Steps the sheet through the edits behind a version. 'play-version' switches to the snapshot's
 * topic, then 'load-edit-history' fetches page after page until an answer has no `next`, and
 * 'edit-history-loaded' stores the steps in ui.playback. From there the stepping events go through
 * show, which moves the document and the position together. The two must agree, because each move
 * is worked out from the present document by applying or inverting the edits in between.
 */
import type { Document } from '#domain/document'
import { writingSteps } from '#domain/history'
import type { Id } from '#domain/ids'
import { applyOps, invertOps, type ParagraphOp } from '#domain/operations'
import { type AppDb, at, defineEvents, type EffectsMap, event, type NoParams, set, setFields } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import { type HistoryEntry, remoteQuery, type Version } from '#protocol'
import type { VersionPlace } from '../types'

/** The edits that led to a version, and how many of them the sheet shows. */
export interface Playback {
  snapshotId: Id
  entries?: readonly HistoryEntry[]
  /**
   * From 0, before the first edit, to entries.length, after the last. The edit on show is
   * therefore entries[position - 1].
   */
  position: number
  /** What the edit on show changed. */
  touched: ReadonlySet<Id>
}

/**
 * Merges into the interfaces of the core module, so the state, the subscription and the events
 * below are typed wherever core is used.
 */
declare module '#page/core' {
  interface UiState {
    playback?: Playback
  }
  interface Subscriptions {
    playback: () => Playback | undefined
  }
  interface Events {
    /** Of the open draft as it is now, or of the version on show; once more ends it. */
    'browse-changes': NoParams
    'play-version': VersionPlace
    'load-edit-history': { snapshotId: Id; draftId: Id; known?: readonly HistoryEntry[]; from?: Version }
    'edit-history-loaded': { snapshotId: Id; draftId: Id; known: readonly HistoryEntry[] } & Answered<{
      entries: HistoryEntry[]
      /**
       * Where the next page starts; it is sent back as `from`. Absent on the last page.
       */
      next?: Version
    }>
    'edit-history-failed': Refused
    /** Shows the document as it was after so many edits. */
    'step-edit-history': { position: number }
    'step-playback': { by: 1 | -1 }
    /** Files the draft as it is on show, and asks for a name. */
    'file-played-edit': NoParams
    'played-edit-filed': { draftId: Id } & Answered<{ snapshotId: Id }>
    /** The next version at which somebody stopped, before or after what is on show. */
    'play-neighbour': { later?: boolean }
  }
}

const touchedBy = (ops: readonly ParagraphOp[]): Id[] =>
  ops.flatMap(([kind, params]) => {
    // An insertion touches the paragraphs it brings, whose ids lie inside params.paragraphs. Other
    // operations count by their own id, and those without a string id touch nothing.
    if (kind === 'insert-paragraphs-after') return params.paragraphs.map(({ id }) => id)
    return 'id' in params && typeof params.id === 'string' ? [params.id] : []
  })

/** The document at another place of its history. */
function moved(document: Document, entries: readonly HistoryEntry[], from: number, to: number): Document {
  // The document must be the one after `from` edits. Going from 5 to 3 takes the fourth and fifth
  // edits and applies their inverse; going from 3 to 5 applies the same two forwards.
  const passed = entries.slice(Math.min(from, to), Math.max(from, to)).flatMap(({ ops }) => ops)
  return applyOps({ document }, to < from ? invertOps(passed) : passed).document
}

function show({ document, ui }: AppDb, position: number): EffectsMap | undefined {
  const { entries, position: before } = ui.playback ?? { position: 0 }
  // Positions out of range are dropped here, which is why 'step-playback' can add or subtract 1
  // without looking at the ends.
  if (
    ui.loading !== 'done' ||
    !document ||
    !entries ||
    position === before ||
    position < 0 ||
    position > entries.length
  )
    return undefined
  const next = moved(document, entries, before, position)
  // Paragraphs that are not in the document at the new position, such as ones the edit removed,
  // are left out, so there is no scrolling to them. At position 0 there is no edit on show and
  // nothing is touched.
  const touched = touchedBy(entries[position - 1]?.ops ?? []).filter((id) => next.paragraphs[id])
  // Takes the topmost touched paragraph in the order of the document, not the first in the order
  // of the operations.
  const first = next.order.find((id) => touched.includes(id))
  return {
    dbUpdates: [set(['document'], next), ...setFields(at('ui', 'playback'), { position, touched: new Set(touched) })],
    dispatch: first ? [event('scroll-to-paragraph', { paragraphId: first })] : [],
  }
}

export const events = defineEvents({
  'browse-changes': ({ db }) => {
    const [kind, id, draftId] = db.topic as readonly [string, Id, Id]
    // With a playback in the state, this switches to the snapshot topic with the same ids instead
    // of starting a second one.
    if (db.ui.playback) return { dispatch: [event('switch-topic', { topic: ['snapshots', id, draftId], force: true })] }
    // An open draft is first saved as a snapshot, with 'play-version' named as what comes next; a
    // version on show already has the id to play.
    return {
      dispatchAfter: [
        kind === 'drafts'
          ? event('take-snapshot', { next: 'play-version' })
          : event('play-version', { snapshotId: id, draftId }),
      ],
    }
  },
  'play-version': (_context, { snapshotId, draftId }) => ({
    dispatch: [event('switch-topic', { topic: ['snapshots', snapshotId, draftId], force: true })],
    dispatchAfter: [event('load-edit-history', { snapshotId, draftId })],
  }),
  'load-edit-history': ({ db }, { snapshotId, draftId, known = [], from }) => {
    const single = db.ui.draftsPanel?.fullHistory !== true
    // The edits gathered so far travel in the success event, so each answer arrives with the pages
    // before it and nothing half loaded is put in the state.
    return {
      backendRequests: [
        {
          request: ['load-edit-history', { snapshotId, draftId, single, from }],
          onSuccess: event('edit-history-loaded', { snapshotId, draftId, known }),
          onFailure: event('edit-history-failed'),
        },
      ],
    }
  },
  'edit-history-loaded': ({ db }, { snapshotId, draftId, known, response }) => {
    // The user may have gone elsewhere before the answer came. Dropping it here also ends the
    // chain of requests, since the next page is asked for only below.
    if (db.topic[0] !== 'snapshots' || db.topic[1] !== snapshotId || !response) return undefined
    const entries = [...known, ...response.entries]
    if (response.next !== undefined)
      return { dispatch: [event('load-edit-history', { snapshotId, draftId, known: entries, from: response.next })] }
    // Runs on the complete list, so no step is worked out from a single page. Positions count
    // these steps and not the raw entries.
    const steps = writingSteps(entries)
    // Starts after the last step, because the version on show is the outcome of all of them; the
    // first move goes backwards from there.
    return {
      dbUpdates: [
        set(['ui', 'playback'], { snapshotId, entries: steps, position: steps.length, touched: new Set<Id>() }),
      ],
    }
  },
  'edit-history-failed': ({ translate }, { error }) => {
    const text = error?.message ?? translate('history.not-read', 'Could not load history')
    return { dispatch: [event('add-toast', { kind: 'error', text, contactSupport: true })] }
  },
  'step-edit-history': ({ db }, { position }) => show(db, position),
  'step-playback': ({ db }, { by }) => show(db, (db.ui.playback?.position ?? 0) + by),
  'file-played-edit': ({ db: { topic, ui }, translate }) => {
    const { entries = [], position } = ui.playback ?? { position: 0 }
    const entry = entries[position - 1]
    const draftId = topic[2]
    // At position 0, or without a playback, there is no edit to file the snapshot at, so nothing
    // is requested.
    if (!entry || draftId === undefined) return undefined
    // PlaybackBar watches the same requestKey for its loading state; change the two together. The
    // snapshots are fetched again before the dialog opens for the new one.
    return {
      backendRequests: [
        {
          request: ['save-snapshot', { draftId, changeId: Number(entry.id) }],
          requestKey: 'save-snapshot of-playback',
          errorNotice: { text: translate('history.not-taken', 'Could not add or edit draft') },
          onSuccess: event('played-edit-filed', { draftId }),
        },
      ],
    }
  },
  'played-edit-filed': (_context, { draftId, response }) =>
    response && {
      remoteFetches: [
        {
          ...remoteQuery('draft-snapshots', draftId),
          force: true,
          onSuccess: event('open-revision-dialog', { snapshotId: response.snapshotId, draftId }),
        },
      ],
    },
  'play-neighbour': ({ db, read }, { later = false }) => {
    const { position, entries = [] } = db.ui.playback ?? { position: 0 }
    const end = later ? entries.length : 0
    // The first press goes to the end of this playback, and only a press made there goes on to
    // another version. At 5 of 12, 'earlier' shows 0 and the next press opens the older version.
    // Without entries both numbers are 0, so it goes on at once.
    if (position !== end) return show(db, end)
    const draftId = db.topic[2]!
    const snapshots = read('draft-snapshots', draftId)
    const place = snapshots.findIndex(({ id }) => id === db.topic[1])
    // The list is newest first, so a later version has the smaller index. Beyond the newest or the
    // oldest the lookup gives undefined, and nothing happens.
    const next = snapshots[later ? place - 1 : place + 1]
    return next && { dispatch: [event('play-version', { snapshotId: next.id, draftId })] }
  },
})
