/*
 * Checks that typed words survive a disk that is full, hangs, won't open or is emptied by another
 * window. Each test drives one device, ann, against the server of a shared stage, takes away the
 * line or the disk, lets time pass and then compares the text on the server, on the disk or on
 * screen. The helpers that break something return the function that ends it. Killing and starting
 * the device shows what outlasts the page. The fake IndexedDB is imported first, so that its
 * globals exist before other modules load.
 */
import 'fake-indexeddb/auto'
import { expect, test, vi } from 'vitest'
import { event } from '#page/core'
import { LocalDb } from '#page/sync/local-db'
import { SmallStorage } from '#page/sync/testing/small-storage'
import { documentOf } from './recovery'
import { syncStatus } from './sync-status'
import type { Device } from './testing/device'
import { Stage, textOf, type } from './testing/stage'

const stage = new Stage()
const { pass, opened, rest } = stage

/**
 * Only put and add are replaced, so what already lies on the disk can still be read. The function
 * it returns puts the real methods back.
 */
function fillDisk(): () => void {
  const full = () => {
    throw new DOMException('full', 'QuotaExceededError')
  }
  const calls = [vi.spyOn(IDBObjectStore.prototype, 'put'), vi.spyOn(IDBObjectStore.prototype, 'add')]
  for (const call of calls) call.mockImplementation(full)
  return () => calls.forEach((call) => void call.mockRestore())
}

/** Somebody writes without a line, and the disk takes nothing: a notice covers the document. */
async function stuck() {
  // The line goes before anything is typed, so that the letter can't reach the server and the disk
  // is the only place left for it. The expectation at the end makes sure that the tests really
  // start from a covered document.
  const ann = await opened()
  const findLines = stage.loseLines()
  const makeRoom = fillDisk()
  type(ann, 0, 'a')
  await pass(3_000)
  expect(ann.db?.ui.syncError).toMatchObject({ diskError: true, shown: true })
  return { ann, findLines, makeRoom }
}

test('a full disk that has room again lets the writer go on', async () => {
  const { ann, makeRoom } = await stuck()
  // The line stays away, so the letter can only turn up in the stored work.
  makeRoom()
  await pass(15_000)
  expect(ann.db?.ui.syncError).toBeUndefined()
  expect(textOf((await ann.storedWork())?.draft?.document)).toBe('a')
})

test('a full disk keeps nobody whose words are all with the server', async () => {
  const { ann, findLines } = await stuck()
  // The disk stays full here. The notice has to go merely because the server has the letter and
  // nothing is left to store.
  findLines()
  await pass(30_000)
  expect(textOf(stage.server.document)).toBe('a')
  expect(ann.db?.ui.syncError).toBeUndefined()
})

test('what is said of a missing line goes when the line is back, and makes way for a full disk', async () => {
  const ann = await opened()
  const warned = async () => {
    // Force saves waiting for the real limit, but the warning still appears only while the device
    // is offline, hence the pause after each lost line.
    ann.system!.dispatch(event('offline-limit', { force: true }))
    await rest()
    return ann.db?.ui.modal?.open
  }
  const findLines = stage.loseLines()
  await pass(1_000)
  expect(await warned()).toBe(true)
  findLines()
  await pass(15_000)
  expect([ann.db?.env.connected, ann.db?.ui.modal?.open]).toEqual([true, false])
  stage.loseLines()
  await pass(1_000)
  expect(await warned()).toBe(true)
  ann.system!.dispatch(event('sync-shutdown', { diskError: true }))
  await rest()
  expect([ann.db?.ui.syncError?.shown, ann.db?.ui.modal?.open]).toEqual([true, false])
})

test('a disk that fills up after it took unsent words keeps them from nobody', async () => {
  const ann = await opened()
  const findLines = stage.loseLines()
  // The first letter gets to the disk before it fills up, the second doesn't. So the disk is left
  // with an older state than the server.
  type(ann, 0, 'a')
  await pass(1_000)
  const makeRoom = fillDisk()
  type(ann, 1, 'b')
  await pass(3_000)
  findLines()
  await pass(30_000)
  expect(textOf(stage.server.document)).toBe('ab')
  expect(ann.db?.ui.syncError).toBeUndefined()
  makeRoom()
  ann.kill()
  ann.start()
  await pass(1_000)
  // The old entry with "a" must not be sent a second time after the restart, which would give
  // "aab".
  expect(textOf(stage.server.document)).toBe('ab')
})

test('words outlast a draft that is left while the disk is away', async () => {
  vi.stubGlobal('localStorage', new SmallStorage())
  vi.stubGlobal('fetch', async () => Promise.reject(new TypeError('no network')))
  const ann = await opened()
  await pass(6_000)
  const findLines = stage.loseLines()
  const makeRoom = fillDisk()
  type(ann, 0, 'a')
  // The draft must be left only after the page has noticed that its database is down, and that may
  // take several failed writes.
  while (ann.db?.env.localDb?.up) await pass(500)
  ann.system!.dispatch(event('switch-topic', { topic: ['desk'] }))
  await rest()
  makeRoom()
  // The page dies before the line is back, so it can't send the letter from memory. The next start
  // has to find it stored.
  ann.kill()
  findLines()
  ann.start()
  await pass(1_000)
  expect(textOf(ann.db?.document)).toBe('a')
})

test('words that are typed after another window signed out outlast the page', async () => {
  vi.stubGlobal('fetch', async () => Promise.reject(new TypeError('no network')))
  const ann = await opened()
  type(ann, 0, 'a')
  await pass(10_000)
  // Opened under the same name, this is the database that ann's page is using. It is cleared
  // behind her back, with only the unsent work kept.
  const otherWindow = new LocalDb({ opened: () => undefined, down: () => undefined }, ann.name)
  await otherWindow.open()
  await otherWindow.run('db/clear', { keepWip: true })
  await otherWindow.close()
  // From here on the server gets nothing, so "b" and "c" must reach the cleared database to
  // outlast the page.
  const findLines = stage.loseLines()
  type(ann, 1, 'b')
  await pass(3_000)
  type(ann, 2, 'c')
  await pass(3_000)
  ann.kill()
  findLines()
  ann.start()
  await pass(1_000)
  expect(textOf(stage.server.document)).toBe('abc')
})

const writing: ReadonlySet<string> = new Set(['db/init-wip', 'db/add-wip', 'db/reset-wip'])

/** Whatever is to be written now waits, until the answer is called: then it fails. */
function hangDisk({ system }: Device): () => void {
  const { localDb } = system!.components
  // Bound before the spy takes its place; otherwise passing on the other kinds of query would call
  // the mock again without end.
  const run = localDb.run.bind(localDb)
  const waiting: (() => void)[] = []
  const hang = (...[kind, params]: Parameters<typeof run>) =>
    writing.has(kind)
      ? new Promise<undefined>((_, reject) => waiting.push(() => reject(new Error('too late'))))
      : run(kind, params)
  vi.spyOn(localDb, 'run').mockImplementation(hang as typeof run)
  return () => waiting.forEach((fail) => void fail())
}

test('words that leave past a disk that hangs are not sent again when it fails and the page is killed', async () => {
  vi.stubGlobal('localStorage', new SmallStorage())
  const ann = await opened()
  const findLines = stage.loseLines()
  type(ann, 0, 'a')
  await pass(1_000)
  const fail = hangDisk(ann)
  findLines()
  // No write is answered in all this time, and still the letter has to reach the server.
  await pass(60_000)
  expect(textOf(stage.server.document)).toBe('a')
  fail()
  await rest()
  ann.kill()
  ann.start()
  await pass(1_000)
  // A second sending after the restart would show as "aa".
  expect([textOf(stage.server.document), textOf(ann.db?.document)]).toEqual(['a', 'a'])
})

test.each([
  [
    'refuses',
    () => {
      // The call itself throws, unlike the other case, where a bare request is returned on which
      // neither success nor error ever fires.
      throw new DOMException('not here', 'SecurityError')
    },
  ],
  ['never answers', () => new (IDBOpenDBRequest as unknown as new () => IDBOpenDBRequest)()],
])('a database that %s keeps no draft closed, and what lies in it safe', async (_, open) => {
  const ann = await opened()
  const findLines = stage.loseLines()
  type(ann, 0, 'early ')
  await rest()
  ann.kill()
  findLines()
  const broken = vi.spyOn(IDBFactory.prototype, 'open').mockImplementation(open)
  ann.start()
  await pass(6_000)
  expect(ann.db?.ui.loading).toBe('done')
  // With the database away, being offline must not be shown as saved locally.
  expect(syncStatus({ ...ann.system!.read('sync-state'), online: false }, Date.now())).toBe('unsaved')
  type(ann, 0, 'late ')
  await rest()
  // The early words are still locked up in the database, so the server can't have them yet.
  expect(textOf(stage.server.document)).toBe('late ')

  broken.mockRestore()
  await pass(15_000)
  ann.line!.cut()
  await pass(2_000)
  ann.kill()
  ann.start()
  await pass(1_000)
  // Either order will do, since the two pieces were written apart, but each must be there exactly
  // once.
  expect(textOf(stage.server.document)).toMatch(/^(early late |late early )$/)
})

test('a clock that is put back keeps no word from the disk', async () => {
  const ann = await opened()
  type(ann, 0, 'a')
  await rest()
  // An hour back, so the second letter is stored with an earlier time than the first.
  vi.setSystemTime(Date.now() - 3_600_000)
  stage.server.silent = true
  type(ann, 1, 'b')
  await pass(2_500)
  expect(textOf((await ann.storedWork())?.draft?.document)).toBe('ab')
})

test('the first letter after a pause is on the disk when its window is closed at once', async () => {
  const ann = await opened()
  type(ann, 0, 'a')
  // By then the script lies on the disk, and the page has been at rest.
  await pass(60_000)
  stage.server.silent = true
  type(ann, 1, 'b')
  ann.system!.dispatch(event('page-hidden', { hidden: true }))
  // So short a wait leaves no room for a write that is put off; hiding the page has to bring the
  // letter to the disk.
  await pass(50)
  expect(textOf(documentOf((await ann.storedWork())!))).toBe('ab')
})
