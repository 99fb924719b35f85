/*
 * Checks how snapshots are found among their neighbours and which revision is proposed next, with
 * and without an order. The tests share one list, in which two blue snapshots lie between a
 * described one and two unnamed ones.
 */
import { expect, test } from 'vitest'
import { defaultRevisionOrder, revisionEntries } from './revision-order'
import { firstFreeRevisionColor, revisionProposal } from './revision-proposal'
import {
  newestFirst,
  nextNamedSnapshot,
  nextRevision,
  nextRevisionColor,
  revisionRunStart,
  type SnapshotFacts,
  snapshotsBetween,
} from './snapshots'

const taken = (changeId: number, more: Partial<SnapshotFacts> = {}): SnapshotFacts => ({
  id: `s${changeId}`,
  changeId,
  info: {},
  ...more,
})
/**
 * 5 stands before 4 here, so that the sorting has something to do.
 */
const list = newestFirst(
  Object.fromEntries(
    [
      taken(1, { description: 'First' }),
      taken(2, { revisionColor: 'blue' }),
      taken(3, { revisionColor: 'blue' }),
      taken(5),
      taken(4),
    ].map((snapshot) => [snapshot.id, snapshot]),
  ),
)
const ids = (snapshots: readonly (SnapshotFacts | undefined)[]) => snapshots.map((snapshot) => snapshot?.id).join(' ')

test('versions are found by what stands around them', () => {
  expect(ids(list)).toBe('s5 s4 s3 s2 s1')
  // The blank at the end is the missing result for s1, which has nothing older.
  expect(ids([nextNamedSnapshot(list, 's5'), nextNamedSnapshot(list, 's3'), nextNamedSnapshot(list, 's1')])).toBe(
    's3 s2 ',
  )
  expect(ids(snapshotsBetween(list, 's4', 's2'))).toBe('s4 s3')
  expect(ids(snapshotsBetween(list, 's2'))).toBe('s2 s1')
  // s3 and s2 are both blue and s1 has no colour, so the run that s3 belongs to starts at s2.
  expect(ids([revisionRunStart(list, 's3'), revisionRunStart(list, 's1')])).toBe('s2 s1')
  expect(firstFreeRevisionColor(list, 'white')).toBe('pink')
})

test('the next revision follows the newest one that was filed', () => {
  const order = defaultRevisionOrder()
  const [white, blue, pink, ...rest] = revisionEntries(order)
  expect(nextRevision(order, [])).toBe(white)
  // Blue was filed before there was an order.
  expect(nextRevision(order, list)).toBe(pink)
  // Cherry is the last colour, and behind it blue comes again, not white.
  expect(nextRevisionColor([taken(7, { revisionColor: 'cherry' }), ...list])).toBe('blue')
  const filed = [taken(6, { revisionColor: 'blue', info: { revisionEntryId: blue!.id } }), ...list]
  expect(nextRevision(order, filed)).toBe(pink)
  // An entry id that is passed in goes before the newest filed one; nothing follows the last
  // entry.
  expect(nextRevision(order, filed, rest.at(-1)!.id)).toBeUndefined()
  expect(revisionProposal({ snapshots: filed, revisionOrder: order, tracksChanges: true })).toMatchObject({
    isRevision: true,
    color: 'pink',
    description: 'Pink',
    nextColor: 'yellow',
    isFirstBlue: false,
  })
})

// Without an order nothing is proposed, and white is still free: marked changes then make the next
// one blue, while unmarked ones leave it white.
test('the first revision of a script whose changes are marked is the blue one', () => {
  const snapshots = [taken(2), taken(1)]
  expect(revisionProposal({ snapshots, tracksChanges: true })).toMatchObject({
    isFirstBlue: true,
    color: 'blue',
    nextColor: 'pink',
  })
  expect(revisionProposal({ snapshots, tracksChanges: false })).toMatchObject({ isFirstBlue: false, color: 'white' })
})
