/*
 * Checks when the page may say that the server has everything, what keeps typed work from leaving,
 * and when events that wait for the server go out. The tests set the page's state directly and
 * then send an event, so that the sync code looks at the new state.
 */
import { expect, test } from 'vitest'
import type { Batches, PathOp } from '#domain/operations'
import { event, set } from '#page/core'
import { testPage } from '#page/core/testing/page'
import type { SyncSession } from '#protocol'
import { sync } from '.'
import { ChangesSince } from './changes-since'
import { noLocalWork } from './session'
import { effects, goOnWhenSynced } from './when-synced'

test('a page that is still writing letters to the disk doesn’t say that the server has them', () => {
  // Nothing is pending in the session, so the answer can only change through the local writes.
  const page = testPage({ subscriptions: sync.subscriptions! }, { syncSession: { pending: [] } })
  expect(page.read('synced?')).toBe(true)
  page.change(set(['ui', 'localWork'], { writeToken: 'token', writes: [], writeBuffer: [[]] }))
  expect(page.read('synced?')).toBe(false)
})

test.each<[string, held: PathOp, free: PathOp]>([
  ['the line is down', set(['env', 'connected'], false), set(['env', 'connected'], true)],
  ['the session is renewed', set(['sessionState', 'reauthPending'], true), set(['sessionState'], {})],
  [
    'the disk takes it',
    set(['ui', 'localWork'], { ...noLocalWork, writeToken: 'w' }),
    set(['ui', 'localWork'], undefined),
  ],
  ['the page has a document of its own', set(['ui', 'forked'], true), set(['ui', 'forked'], undefined)],
])('what was typed stays here while %s, and leaves then', (_, held, free) => {
  const pending: Batches = [[['change-content', { id: 'line', textOps: [{ pos: 0, insert: 'x' }] }]]]
  const page = testPage(sync, { env: { connected: true }, ui: { joined: true }, syncSession: { baseId: 1, pending } })
  page.system.components.changesSince = new ChangesSince()
  const leaves = (change: PathOp) => {
    page.change(change)
    // The event has no meaning of its own; it gives the code that runs after events its turn.
    page.send('noop')
    return page.effects('channelMessages').length
  }
  // Both run on the same page, in this order, so the 1 also shows that the held batch wasn't lost.
  expect([leaves(held), leaves(free)]).toEqual([0, 1])
})

test('what went to the disk before it had left leaves from there', () => {
  const pending: Batches = [[['change-content', { id: 'line', textOps: [{ pos: 0, insert: 'x' }] }]]]
  const page = testPage(sync, {
    env: { connected: true },
    document: { order: [], paragraphs: {} },
    drafts: { d: { id: 'd' } },
    ui: {
      joined: true,
      recordSteps: 0,
      localWork: { ...noLocalWork, writes: [{ writeId: 'w', reason: '', time: 0 }] },
    },
    syncSession: { baseId: 1, pending },
  })
  page.system.components.changesSince = new ChangesSince()
  page.send('write-wip', { topic: ['drafts', 'd'], reason: 'unacknowledged' })
  expect(page.db.syncSession).toMatchObject({ inFlight: { ops: pending }, pending: [] })
})

/**
 * A batch without ops still counts as unsent.
 */
const typed: SyncSession = { pending: [[]] }
const sent: SyncSession = { pending: [] }

test('what waits for the server to have every letter goes on then, or when the line goes', () => {
  const page = testPage({ afterEvent: goOnWhenSynced }, { env: { connected: true }, syncSession: typed })
  const wait = () => effects.whenSynced(page.system, { event: event('check-version', {}) })
  const happens = (...changes: readonly PathOp[]) => {
    page.change(...changes)
    page.send('noop')
    return page.heard('check-version').length
  }
  wait()
  // An equal event that already waits isn't added again, which is why the count below goes to 1
  // and not 2.
  wait()
  expect(happens()).toBe(0)
  expect(happens(set(['syncSession'], sent))).toBe(1)
  // Whoever was told no longer waits, so another event brings nothing new.
  expect(happens()).toBe(1)

  page.change(set(['syncSession'], typed))
  wait()
  // This wait began with the line up, so losing it releases the event although the batch is still
  // pending.
  expect(happens(set(['env', 'connected'], false))).toBe(2)
  // Whoever wants to wait all the same hears of it when the letters are there.
  wait()
  // Begun while the line was down, this wait isn't released by its absence, only by the synced
  // state in the next step.
  expect(happens()).toBe(2)
  expect(happens(set(['syncSession'], sent))).toBe(3)
})
