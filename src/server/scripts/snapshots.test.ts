/*
 * Runs a real server on a temporary folder, takes a snapshot after each of seven one-letter edits
 * to a very long paragraph, and compares the size of the database file before and after. Each
 * snapshot is also read back, so saving room can't come at the price of losing text.
 */
import { mkdtempSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { newId } from '#domain/ids'
import type { Draft, SnapshotDocument, Topic } from '#protocol'
import { startServer } from '../main'
import { TestClient } from '../testing/client'

test('versions of a long script take as little room as what was written between them, and each can be read', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-versions-'))
  const start = () => startServer({ dataFolder })
  const size = () => statSync(join(dataFolder, 'velmora.sqlite')).size
  // Counting in base 36 gives about 252,000 characters that hardly repeat, so compression alone
  // can't make a stored copy tiny.
  const long = Array.from({ length: 60_000 }, (_, index) => index.toString(36)).join(' ')
  let running = await start()
  let mara = await new TestClient(running.url).signUp('mara@example.com')
  const { draftId } = await mara.newScript()
  const topic: Topic = ['drafts', draftId]
  await mara.connect()
  const { document, versionId } = await mara.query<Draft>('drafts', draftId)
  const id = document.order[0]!
  let baseId = versionId
  // Each edit builds on the `newBaseId` of the one before, so calls have to be awaited in turn.
  const write = async (insert: string) => {
    const ops = [[['change-content', { id, textOps: [{ pos: 0, insert }] }] as const]]
    ;({ newBaseId: baseId } = await mara.send('ops-message', { id: newId(), topic, baseId, ops }))
    return (await mara.send('take-snapshot', { topic, requestId: newId() })).snapshotId
  }
  await write(long)
  await running.close()
  const before = size()

  running = await start()
  mara = await new TestClient(running.url).logIn('mara@example.com')
  await mara.connect()
  const versions: string[] = []
  for (const letter of 'velmora') versions.push(await write(letter))
  const texts = await Promise.all(
    versions.map((version) => mara.query<SnapshotDocument>('snapshots', version, draftId)),
  )
  // Letters go in at position 0, so they read backwards: after "v", "e" and "l" the text begins
  // with "lev". The long text behind them is cut off before comparing.
  expect(texts.map((read) => read.document.paragraphs[id]!.content!.text.slice(0, -long.length))).toEqual([
    'v',
    'ev',
    'lev',
    'mlev',
    'omlev',
    'romlev',
    'aromlev',
  ])
  await running.close()
  // The limit is about 126,000 bytes for seven snapshots together.
  expect(size() - before).toBeLessThan(long.length / 2)
  rmSync(dataFolder, { recursive: true })
})
