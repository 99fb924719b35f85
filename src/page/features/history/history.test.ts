/*
 * Checks how history topics turn into pairs of versions, how autosaves are grouped, how the size
 * of a change is worded, and that the revision dialog waits for the draft's snapshots. The tests
 * share one list of snapshots, newest first, in which s4 and s2 carry revision colours.
 */
import { expect, test } from 'vitest'
import { event, type Topic } from '#page/core'
import { testPage } from '#page/core/testing/page'
import type { Snapshot } from '#protocol'
import { comparedVersions, spannedIds } from './compared-versions'
import { events as dialogEvents } from './dialog/events'
import { changedPages, versionRows } from './panel/rows'
import { subscriptions } from './subscriptions'

/**
 * The id, changeId and createdAt all come from one number, so a higher number is newer by either
 * measure.
 */
const taken = (changeId: number, more: Partial<Snapshot> = {}): Snapshot =>
  ({ id: `s${changeId}`, draftId: 'd', changeId, createdAt: changeId, info: {}, ...more }) as Snapshot

/** Newest first: two autosaves, blue, an autosave, white, the beginning. */
const snapshots = [
  taken(6),
  taken(5),
  taken(4, { revisionColor: 'blue' }),
  taken(3),
  taken(2, { revisionColor: 'white', description: 'White' }),
  taken(1),
]

test('every kind of history view compares its two versions, the older one with the newer', () => {
  const cases: [Topic, object | undefined][] = [
    [['snapshots', 's4', 'd'], { newerId: 's4' }],
    [['revisions', 's4', 'd'], { newerId: 's4', olderId: 's2' }],
    [['revisions', 's2', 'd'], { newerId: 's2' }],
    [['snapshots/compare', 's4', 'd', 's2'], { newerId: 's4', olderId: 's2' }],
    [['snapshots/compare', 's2', 'd', 's4'], { newerId: 's4', olderId: 's2' }],
    [['snapshots/compare-current', 's2', 'd'], { olderId: 's2' }],
    [['snapshots', 'gone', 'd'], undefined],
    [['snapshots/compare', 's2', 'd', 'gone'], undefined],
  ]
  // The topic is passed as the message so that a failing case names itself. toEqual ignores
  // undefined properties, so a missing olderId and an undefined one both pass.
  for (const [topic, compared] of cases) expect(comparedVersions(topic, snapshots), topic.join(' ')).toEqual(compared)
  // The newer end belongs to the span and the older one does not.
  expect([...spannedIds(snapshots, { newerId: 's4', olderId: 's2' })]).toEqual(['s4', 's3'])
  // With no newer end the span runs up to the newest snapshot.
  expect([...spannedIds(snapshots, { olderId: 's4' })]).toEqual(['s6', 's5'])
})

test('what was saved by itself hangs under the newer version that somebody named', () => {
  // Flattens a row to its own id followed by those of its autosaves.
  const rows = versionRows(snapshots).map(({ snapshot, autosaves }) => [snapshot.id, ...autosaves.map(({ id }) => id)])
  // s6 has no name, yet it heads a row because nothing newer exists to hang it under.
  expect(rows).toEqual([
    ['s6', 's5'],
    ['s4', 's3'],
    ['s2', 's1'],
  ])
  // An equal description does not merge two versions into one row.
  const sameName = [taken(2, { description: 'Saved draft' }), taken(1, { description: 'Saved draft' })]
  expect(versionRows(sameName)).toHaveLength(2)
})

test('the size of a change is told in pages and eighths', () => {
  const summary = { sizeByKind: { insert: 61, change: 3 } } as unknown as Snapshot['summary']
  // Changed comes before added although the input lists insert first, and even a size of 3 is told
  // as an eighth.
  expect(changedPages(summary)).toEqual([
    { word: 'changed', length: '⅛' },
    { word: 'added', length: '+1⅛' },
  ])
})

test('a version is asked about once it is known what was filed before it', () => {
  const seen = { 'page-locks': { times: 0 } } as never
  const page = testPage({ events: dialogEvents, subscriptions }, { topic: ['drafts', 'd'] }, seen)
  page.send('open-revision-dialog', { snapshotId: 's4', draftId: 'd', isNew: true })
  // The snapshots are not loaded yet, so the event asks for them instead of opening.
  expect(page.db.ui.revisionChoice).toBeUndefined()
  const again = event('open-revision-dialog', { snapshotId: 's4', draftId: 'd', isNew: true })
  // The same event is queued to run again after the fetch.
  expect(page.effects('remoteFetches')[0]![0]!.onSuccess).toEqual(again)

  // Stands for the fetch's result: snapshots[2] is s4, the blue one.
  page.change({ path: ['draftSnapshots', 'd'], set: { byId: { s4: snapshots[2] } } })
  page.run(again)
  expect(page.db.ui.revisionChoice?.before.revisionColor).toBe('blue')
})
