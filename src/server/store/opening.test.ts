/*
 * Runs the opening of a store against real SQLite files in one temporary folder. `someData` fills
 * a database with one account and closes it; each test then truncates, locks or migrates that data
 * and opens it again. What counts is the refusal's text, or which rows are still there.
 */
import { cpSync, mkdtempSync, readdirSync, rmSync, truncateSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterAll, expect, test } from 'vitest'
import { encode } from '#protocol'
import { migrations, rewritten } from './migrations'
import { migrate, openStore } from './opening'

const folder = mkdtempSync(join(tmpdir(), 'velmora-opening-'))
afterAll(() => rmSync(folder, { recursive: true }))

const account = { id: 'a', email: 'ida@example.org', createdAt: 1, settings: {}, info: {} }

/**
 * Each call needs a name of its own, as the folders stay until the end.
 */
async function someData(name: string): Promise<string> {
  const data = join(folder, name)
  const store = openStore(data)
  store.insert('accounts', account)
  await store.close()
  return data
}

test.each([
  ['an empty file', 0, /velmora\.sqlite is empty.* backup/],
  ['a file that was cut off', 8192, /velmora\.sqlite is damaged or cut off.* backup/],
  ['a part of the first page', 50, /velmora\.sqlite is damaged or cut off.* backup/],
])('%s is no new server: whoever starts it reads which file it is, and the way back', async (name, size, told) => {
  const data = await someData(name)
  truncateSync(join(data, 'velmora.sqlite'), size)
  expect(() => openStore(data)).toThrow(told)
  // The second try shows that the first neither kept a lock nor put a fresh database in the file's
  // place.
  expect(() => openStore(data)).toThrow(told)
})

test('nobody else writes to the data of a running server, also when its lock was deleted', async () => {
  const data = await someData('locked')
  const store = openStore(data)
  for (const isDeleted of [false, true]) {
    if (isDeleted) rmSync(join(data, 'server.lock'))
    // With the lock file gone, a new one starts at `user_version` 0, so leaving WAL mode has to
    // fail on the open database. A refused try must not mark it as proven, hence two.
    for (const _again of [1, 2]) expect(() => openStore(data)).toThrow(/Another Velmora is running/)
  }
  store.insert('accounts', { ...account, id: 'b', email: 'otto@example.org' })
  await store.close()
  const next = openStore(data)
  expect(next.column('accounts', 'id', 'true ORDER BY id')).toEqual(['a', 'b'])
  await next.close()
})

test('before stored settings are brought into a new form, the data is copied as it was', async () => {
  const data = await someData('older')
  const database = new Database(join(data, 'velmora.sqlite'))
  const steps = [...migrations, { name: 'new settings', run: rewritten('accounts', 'settings', () => ({ new: true })) }]
  migrate(database, data, steps)
  // Finds `user_version` equal to `steps.length`, so no step runs and the copy isn't replaced by
  // one with new settings.
  migrate(database, data, steps)
  const settings = 'SELECT settings FROM accounts'
  expect(database.prepare(settings).pluck().all()).toEqual([encode({ new: true })])
  database.close()
  const [copy] = readdirSync(data).filter((name) => name.startsWith('before-step'))
  const older = join(folder, 'went back')
  cpSync(join(data, copy!), join(older, 'velmora.sqlite'))
  // The copy still has the number from before the added step; one higher, and it would be refused
  // as newer.
  const store = openStore(older)
  expect(store.find('accounts', 'a')?.settings).toEqual({})
  await store.close()
})
