/*
 * Turns wishes to look at versions into `switch-topic` events; only the state of the drafts panel
 * is written directly. `open-neighbour-version` goes through `open-version`, which hands
 * 'since-version' on to `compare-to-current`. The snapshot lists run from newest to oldest, so an
 * older version stands further along.
 */
import { isNamedSnapshot, nextNamedSnapshot } from '#domain/history'
import { type AppEvent, defineEvents, event, set, type Topic } from '#page/core'
import { isVersionTopic } from '../versions-of-topic'

export const events = defineEvents({
  'open-version': ({ read }, { snapshotId, draftId, range = 'this-version', newWindow }) => {
    const snapshots = read('draft-snapshots', draftId)
    const { revisionColor } = snapshots.find(({ id }) => id === snapshotId) ?? {}
    const older = nextNamedSnapshot(snapshots, snapshotId)
    const open = (topic: Topic): AppEvent => event('switch-topic', { topic, ...(newWindow && { newWindow }) })
    if (range === 'since-version') return { dispatch: [event('compare-to-current', { snapshotId, draftId })] }
    // A version without a revision colour falls through to the comparison with the named version
    // before it.
    if (range === 'this-revision' && revisionColor) return { dispatch: [open(['revisions', snapshotId, draftId])] }
    // The first named version has none before it, so it is shown without a comparison whatever the
    // range.
    return {
      dispatch: [
        range !== 'none' && older
          ? open(['snapshots/compare', snapshotId, draftId, older.id])
          : open(['snapshots', snapshotId, draftId]),
      ],
    }
  },
  'compare-to-current': ({ db }, { snapshotId, draftId }) => {
    const compare: AppEvent = event('switch-topic', { topic: ['snapshots/compare-current', snapshotId, draftId] })
    // What is on its way to the server belongs to the current version, too.
    const isOpen = db.topic[0] === 'drafts' && db.topic[1] === draftId
    return { dispatch: [isOpen ? event('once-sent', { topic: db.topic, next: compare }) : compare] }
  },
  'open-last-version': ({ db, read }, { draftId }) => {
    if (db.topic[1] !== draftId) return undefined
    const [last] = read('draft-snapshots', draftId)
    const { mainDraftId } = db.draftInfo?.[draftId] ?? {}
    const main: Topic = mainDraftId === undefined ? ['desk'] : ['drafts', mainDraftId]
    // A draft without any stored version leads to its main draft, or to the desk when that isn't
    // known.
    const topic: Topic = last ? ['snapshots/compare-current', last.id, draftId] : main
    return { dispatch: [event('switch-topic', { topic })] }
  },
  'open-neighbour-version': ({ db, read }, { later = false }) => {
    if (!isVersionTopic(db.topic)) return undefined
    const [, id, draftId] = db.topic as readonly [string, string, string]
    const snapshots = read('draft-snapshots', draftId)
    const place = snapshots.findIndex((snapshot) => snapshot.id === id)
    // With [c, b, a] and b on show, `later` searches [c] from its end and the other way searches
    // [a], so the nearest named one is found. For an id that isn't in the list `place` is -1;
    // without `Math.max` the slice would then take in all but the last entry.
    const next = later
      ? snapshots.slice(0, Math.max(0, place)).findLast(isNamedSnapshot)
      : snapshots.slice(place + 1).find(isNamedSnapshot)
    return next && { dispatch: [event('open-version', { snapshotId: next.id, draftId })] }
  },
  'back-to-current-version': ({ db }, { newWindow }) => {
    if (!isVersionTopic(db.topic)) return undefined
    const draftId = db.topic[2]!
    // A merged copy leads to its main draft instead of to itself.
    const { mergedAt, mainDraftId = draftId } = db.draftInfo?.[draftId] ?? {}
    const topic: Topic = ['drafts', mergedAt === undefined ? draftId : mainDraftId]
    return { dispatch: [event('switch-topic', { topic, ...(newWindow && { newWindow }) })] }
  },
  'change-drafts-panel': ({ db }, changes) => ({
    dbUpdates: [set(['ui', 'draftsPanel'], { ...db.ui.draftsPanel, ...changes })],
  }),
})
