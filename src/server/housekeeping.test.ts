/*
 * Lets the tidying run on real data folders and then looks at what is left in tables, folders and
 * the bytes of the database file. Where a server is involved, it is closed before the test opens
 * the store of the same folder itself. The tidying goes on in the background, so its results are
 * awaited with `vi.waitFor`, and whoever started it with `keepTidy` ends it by calling the
 * function it returned.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { newId } from '#domain/ids'
import type { Draft } from '#protocol'
import { Exports } from './exports/exports'
import { keepTidy, removeOldNotifications } from './housekeeping'
import { startServer } from './main'
import { Pictures } from './pictures/pictures'
import { openStore } from './store/opening'
import type { Store } from './store/store'
import { TestClient } from './testing/client'
import { unlock } from './testing/people'
import { Clips } from './voices/clips'
import { Recordings } from './voices/recordings'

test('a disk that is too full to be tidied up ends no server', async () => {
  const told = vi.spyOn(console, 'error').mockReturnValue()
  // Fails at the first attempt to write, as SQLite does on a full disk.
  const store = {
    atomically() {
      throw new Error('database or disk is full')
    },
  } as unknown as Store
  const recordings = {} as Recordings
  const exports = {} as Exports
  const end = keepTidy({ store, pictures: new Pictures(''), clips: new Clips(''), recordings, exports })
  // An error that nobody catches in the background would end the Node process; it has to arrive
  // here as one message instead.
  await vi.waitFor(() => expect(told).toHaveBeenCalledOnce(), 30_000)
  end()
})

test('of a script that was deleted a month ago nothing is left in the data, not even its space', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-tidy-'))
  const file = join(dataFolder, 'velmora.sqlite')
  const running = await startServer({ dataFolder })
  const ida = await new TestClient(running.url).signUp('ida@example.org')
  await ida.connect()
  const { scriptId, draftId } = await ida.newScript()
  const { document, versionId } = await ida.query<Draft>('drafts', draftId)
  // 18 characters repeated 50,000 times make 900,000, enough for the size of the file to show
  // whether they are gone.
  const textOps = [{ pos: 0, insert: 'A secret harbour. '.repeat(50_000) }]
  const ops = [[['change-content', { id: document.order[0]!, textOps }] as const]]
  await ida.send('ops-message', { id: newId(), topic: ['drafts', draftId], baseId: versionId, ops })
  await running.close()
  const before = statSync(file).size
  // Makes sure that the text can be found in the raw file at all; without this, not finding it
  // later would prove nothing.
  expect(readFileSync(file, 'latin1')).toContain('secret harbour')

  const store = openStore(dataFolder)
  // A time at the very beginning of 1970, so the month has long passed.
  store.update('scripts', scriptId, { deletedAt: 1 })
  const recordings = new Recordings(store, dataFolder)
  const [pictures, clips, exports] = [new Pictures(dataFolder), new Clips(dataFolder), new Exports(dataFolder)]
  const end = keepTidy({ store, pictures, clips, recordings, exports })
  // SQLite keeps the pages of deleted rows in its file for later use, so deleting alone wouldn't
  // make it smaller.
  await vi.waitFor(() => expect(statSync(file).size).toBeLessThan(before / 2), 20_000)
  // Has to come before `store.close()`, since SQLite usually removes the `-wal` file with the last
  // connection. Until then old pages may stand there too.
  expect(readFileSync(file, 'latin1') + readFileSync(`${file}-wal`, 'latin1')).not.toContain('secret harbour')
  end()
  await store.close()
  rmSync(dataFolder, { recursive: true })
})

test('of somebody who deletes their account nothing is left, nor of what they had deleted before', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-gone-'))
  const running = await startServer({ dataFolder })
  const ida = await new TestClient(running.url).signUp('ida@example.org')
  const scripts = [await ida.newScript(), await ida.newScript()]
  // Three folders for each of two scripts, made by hand. One script is deleted before the account
  // and one together with it, so both ways have to clear up.
  const folders = scripts.flatMap(({ scriptId }) =>
    ['images/scripts', 'table-reads', 'recordings'].map((place) => join(dataFolder, place, scriptId)),
  )
  for (const folder of folders) mkdirSync(folder, { recursive: true })
  await ida.request('delete-script', { scriptId: scripts[0]!.scriptId })
  await unlock(ida)
  await ida.request('delete-own-account', {})
  await vi.waitFor(() => expect(folders.filter(existsSync)).toEqual([]), 30_000)
  await running.close()
  const store = openStore(dataFolder)
  for (const table of ['scripts', 'drafts', 'latestChanges', 'snapshots'] as const)
    expect(store.count(table, 'true')).toBe(0)
  await store.close()
  rmSync(dataFolder, { recursive: true })
})

test('news that was seen goes after a while, and so does what lies below all that the bell shows', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-news-'))
  const store = openStore(dataFolder)
  store.insert('accounts', { id: 'ida', email: 'ida@example.org', createdAt: 1, settings: {}, info: {} })
  const tell = (id: string, createdAt: number, marks: { seen?: 1; bookmarked?: 1; archived?: 1 } = {}) => {
    const all = { seen: 0, bookmarked: 0, archived: 0, ...marks } as const
    store.insert('notifications', {
      id,
      accountId: 'ida',
      subject: id,
      createdAt,
      ...all,
      data: { kind: 'x', data: {} },
    })
  }
  tell('seen', 2, { seen: 1 })
  tell('kept', 2, { seen: 1, bookmarked: 1 })
  tell('put away', 2, { archived: 1 })
  tell('seen lately', 20, { seen: 1 })
  // Numbers 0 to 250 get the time 3 and the rest 4; all are older than the limit of 10, but none
  // was seen.
  for (let count = 0; count < 500; count++) tell(`unseen ${count}`, 3 + (count > 250 ? 1 : 0))
  await removeOldNotifications(store, 10)
  const left = store.column('notifications', 'id', 'true')
  expect(left.filter((id) => !id.startsWith('unseen')).sort()).toEqual(['kept', 'seen lately'])
  // With the two above, 498 of the 500 unseen ones stay. `unseen 499` is among the newer ones, so
  // it can't be one of the two that go.
  expect([left.length, left.includes('unseen 499')]).toEqual([500, true])
  await store.close()
  rmSync(dataFolder, { recursive: true })
})
