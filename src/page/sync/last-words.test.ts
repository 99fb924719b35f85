/*
 * Tries the local database and its second copies in the storage together, against an IndexedDB in
 * memory. Each test opens pages by name: the same name means the same database, as for two
 * windows, and a `SmallStorage` handed on or copied stands for what the browser still has after a
 * page is gone. A full disk is played by a `put` that throws, once or until it is restored. Most
 * names belong to one test, so that no records are left over from another.
 */
import 'fake-indexeddb/auto'
import { expect, test, vi } from 'vitest'
import { LocalDb, type StoredWork } from './local-db'
import { SmallStorage } from './testing/small-storage'

/**
 * Opens a page on the named database. A failed opening doesn't reject here, because `open` only
 * tells the listener, which is silent; it would show at the first query.
 */
async function page(name: string, storage: SmallStorage) {
  const db = new LocalDb({ opened: () => undefined, down: () => undefined }, name, storage as unknown as Storage)
  await db.open()
  return db
}

const topic = ['drafts', 'd1'] as const
/**
 * The one entry in `pending` makes this unsent work, although the entry itself is empty. With
 * `pending: []` the record would be at rest, unless its writes say otherwise.
 */
const work = {
  topic,
  writeId: 'w1',
  writes: [],
  appVersion: '1',
  syncSession: { baseId: 'v1', pending: [[]] },
  draft: { id: 'd1' },
} as unknown as StoredWork

const written = (writeId: string) => ({ writeId, reason: 'went-offline', time: 0 })

test.each([
  ['unsent words', [[]], 'went-offline'],
  ['a document to which words are only added', [], 'went-offline'],
  ['a document that rested until then', [], 'at-rest'],
])('what the browser took back from a closing page is there for the next one, once: %s', async (_, pending, reason) => {
  const storage = new SmallStorage()
  const closing = await page('closing', storage)
  // Neither query is awaited: the step is asked for while its record is still being written, as in
  // a page that closes right after a letter.
  const writes = [
    closing.run('db/init-wip', {
      ...work,
      writes: [{ writeId: 'w1', reason, time: 0 }],
      syncSession: { baseId: 1, pending },
    }),
    closing.run('db/add-wip', { topic, writeId: 'w1', ops: [['p1', 'insert', 'a']] as never }),
  ]
  await Promise.resolve().then(() => undefined)
  // A snapshot from before the database has confirmed anything. It has to be taken ahead of the
  // next line, since the copies go once the writes succeed.
  const left = Object.assign(new SmallStorage(), storage)
  await Promise.all(writes)
  // One copy is of the record, the other of the step. A resting record gets its copy only when a
  // step follows it.
  expect(Object.keys(left)).toHaveLength(2)
  expect(Object.keys(storage)).toEqual([])

  // `closing` has the work in its database and in the copies, and must still show the step once,
  // not twice. `empty` has only the copies to go by.
  for (const name of ['closing', 'empty']) {
    const next = await page(name, Object.assign(new SmallStorage(), left))
    const found = await next.run('db/read-wip', { topic })
    expect(found).toMatchObject({ writeId: 'w1', draft: { id: 'd1' }, buffered: [[['p1', 'insert', 'a']]] })
  }
})

test('who signs out and leaves unsent work behind leaves nothing else', async () => {
  const db = await page('shared', new SmallStorage())
  // Differs from `work` in its topic and in having nothing pending, so this is the record that has
  // to go.
  const resting = { ...work, topic: ['drafts', 'd2'] as const, syncSession: { baseId: 1, pending: [] } }
  await Promise.all([db.run('db/init-wip', work), db.run('db/init-wip', resting)])
  await db.run('db/clear', { keepWip: true })
  expect(await db.run('db/list', { store: 'wip' })).toEqual([topic])
})

test('a page that is gone while a full disk is tried again has left its words all the same', async () => {
  const storage = new SmallStorage()
  const db = await page('full', storage)
  // Only the first `put` fails; the second try reaches the real one.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  const copies: number[] = []
  const pause = vi.spyOn(globalThis, 'setTimeout')
  // Runs the callback at once instead of waiting, and counts the copies at that moment, between
  // the two tries. The expected `[1]` means one pause with one copy in place.
  pause.mockImplementation(((run: () => void) => {
    copies.push(Object.keys(storage).length)
    run()
  }) as typeof setTimeout)
  await db.run('db/init-wip', work)
  vi.restoreAllMocks()
  expect([copies, Object.keys(storage)]).toEqual([[1], []])
})

test('words that a page leaves behind outlive a disk that takes none of them', async () => {
  const storage = new SmallStorage()
  const db = await page('refusing', storage)
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  const left = { ...work, writes: [{ writeId: 'w1', reason: 'on-exit', time: 0 }] }
  // Rejects only after the fifth try, when 8, 16, 32 and 64 milliseconds have been waited in
  // between.
  await expect(db.run('db/init-wip', left)).rejects.toThrow('full')
  // Whoever comes while the disk is still full finds them, and so does the next one.
  const found = { writeId: 'w1', syncSession: { pending: [[]] } }
  // This read happens while `put` still throws. It must not use the words up, for the page opened
  // below has to find them again.
  expect(await (await page('refusing', storage)).run('db/read-wip', { topic })).toMatchObject(found)
  put.mockRestore()
  const next = await page('refusing', storage)
  expect(await next.run('db/read-wip', { topic })).toMatchObject(found)
})

test('what is typed while the database is away is there for the window that takes the draft over', async () => {
  const storage = new SmallStorage()
  const writing = await page('away', storage)
  const step = (writeId: string) => ({ topic, writeId, ops: [['p1', 'insert', 'a']] as never })
  await writing.run('db/init-wip', work)
  await writing.close()
  // Without a connection the query fails at once, but the copy of the step was made before that
  // and stays.
  await expect(writing.run('db/add-wip', step('w1'))).rejects.toThrow('db--not-open')
  const next = await page('away', Object.assign(new SmallStorage(), storage))
  expect(await next.run('db/read-wip', { topic })).toMatchObject({ buffered: [[['p1', 'insert', 'a']]] })

  // The same page writes a new record once it can, and sends what it could write nowhere.
  await writing.open()
  await writing.run('db/init-wip', { ...work, writeId: 'w2', writes: ['w1', 'w2'].map(written) })
  await writing.close()
  // Here the record fails as well, so the copy of its step is dropped: a step behind no record is
  // left to the page to send.
  const writes = [writing.run('db/init-wip', { ...work, writeId: 'w3' }), writing.run('db/add-wip', step('w3'))]
  expect((await Promise.allSettled(writes)).map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  expect(Object.keys(storage)).toEqual([])
})

const refuseOnce = () =>
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })

test('a record that a full disk takes at the second try brings nothing back', async () => {
  const db = await page('late', new SmallStorage())
  refuseOnce()
  // The first record is refused and waits for its second try, while `w2` takes its place. The late
  // try then sees that `w1` is no longer current and writes nothing.
  await Promise.all([db.run('db/init-wip', work), db.run('db/init-wip', { ...work, writeId: 'w2' })])
  expect(await db.run('db/read-wip', { topic })).toMatchObject({ writeId: 'w2' })
  refuseOnce()
  // A dropped topic has no current record at all, which makes the late try old in the same way.
  await Promise.all([db.run('db/init-wip', work), db.run('db/reset-wip', { topic })])
  expect(await db.run('db/read-wip', { topic })).toBeUndefined()
  vi.restoreAllMocks()
})

test('an entry of the cache that a full disk takes at the second try brings nothing back', async () => {
  const db = await page('late-cache', new SmallStorage())
  const write = (title?: string) => db.run('db/set-cache', { entries: [[['scripts', 's'], title]] })
  const left = () => db.run('db/read-cache', { path: ['scripts', 's'] })
  const after: unknown[] = []
  // Three things that can overtake the refused `Old`: a newer value, a removal and the clearing of
  // everything. Its second try writes only keys for which it is still the newest entry, so it
  // writes none.
  for (const next of [() => write('New'), () => write(), () => db.run('db/clear', {})]) {
    refuseOnce()
    await Promise.all([write('Old'), next()])
    after.push(await left())
  }
  vi.restoreAllMocks()
  expect(after).toEqual(['New', undefined, undefined])
})

test('steps that have lost their record are only something where they have unsent words', async () => {
  const db = await page('alone', new SmallStorage())
  const stepWith = (pending: readonly []) => ({ topic, writeId: 'w1', ops: [], session: { baseId: 1, pending } })
  // Both steps are rejected for want of a record. This one says that its session has nothing
  // pending, so nothing is found afterwards; the one without a session is found as unsent work.
  await expect(db.run('db/add-wip', stepWith([]))).rejects.toThrow('db--no-record')
  expect(await db.run('db/read-wip', { topic })).toBeUndefined()
  await expect(db.run('db/add-wip', { topic, writeId: 'w1', ops: [] })).rejects.toThrow('db--no-record')
  expect(await db.run('db/read-wip', { topic })).toMatchObject({ syncSession: { pending: [[]] } })
})

test('what follows a record outlives the end of the one before it, however slow the disk is', async () => {
  const db = await page('slow', new SmallStorage())
  const writes = ['w1', 'w2'].map(written)
  await Promise.all([
    db.run('db/init-wip', { ...work, writes: writes.slice(0, 1) }),
    db.run('db/init-wip', { ...work, writeId: 'w2', writes }),
    db.run('db/add-wip', { topic, writeId: 'w2', ops: [['p1', 'insert', 'a']] as never }),
  ])
  // Reading the store of the steps waits for writes to it that began earlier, so a late removal of
  // the steps of `w1` would have happened by now.
  await db.run('db/list', { store: 'ops-buffers' })
  expect(await db.run('db/read-wip', { topic })).toMatchObject({ writeId: 'w2', buffered: [[['p1', 'insert', 'a']]] })
})

test("what a window still writes when another one has gone on from its record is in nobody's way", async () => {
  const step = (insert: string) => ({ topic, writeId: 'w1', ops: [['p1', 'insert', insert]] as never })
  const [first, next] = [
    await page('shared-record', new SmallStorage()),
    await page('shared-record', new SmallStorage()),
  ]
  await first.run('db/init-wip', work)
  await first.run('db/add-wip', step('a'))
  // The steps of two windows are told apart by when each began with the record, so the second one
  // has to begin at a later millisecond.
  await new Promise((resolve) => setTimeout(resolve, 5))
  await next.run('db/read-wip', { topic })
  // These take the places 1, 2 and 3 behind `a` at 0, while `b` takes place 1 for the window that
  // began later. So one late step shares its place with `b` and two lie beyond it, and none of
  // them may turn up.
  for (const insert of ['late', 'later', 'last']) await first.run('db/add-wip', step(insert))
  await next.run('db/add-wip', step('b'))
  const third = await page('shared-record', new SmallStorage())
  const { buffered } = (await third.run('db/read-wip', { topic }))!
  expect(buffered).toEqual([[['p1', 'insert', 'a']], [['p1', 'insert', 'b']]])
})
