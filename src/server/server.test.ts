/*
 * Runs the server as a whole on an empty data folder and speaks to it as a client would. Each test
 * gets a folder and a server of its own through the two variables below, so nothing written by one
 * test is there in the next.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Account, DeskData, Draft } from '#protocol'
import { type RunningServer, startServer } from './main'
import { TestClient } from './test-client'

let dataFolder: string
let server: RunningServer

beforeEach(async () => {
  dataFolder = mkdtempSync(join(tmpdir(), 'velmora-server-'))
  server = await startServer({ dataFolder })
})
afterEach(async () => {
  // The server stops first, so that it no longer works in the folder when that is deleted.
  await server.close()
  rmSync(dataFolder, { recursive: true })
})

test('a writer signs up, makes a script and finds it on the desk', async () => {
  const mara = await new TestClient(server.url).signUp('mara.lind@example.com')
  expect(await mara.query<Account>('current-account')).toMatchObject({ name: 'Mara Lind', complete: true })
  const { scriptId, draftId } = await mara.newScript()
  expect(await mara.query<DeskData>('desk')).toMatchObject({ scriptIds: [scriptId], scriptCount: 1 })
  await mara.connect()
  const { data } = await mara.send('open-draft', { topic: ['drafts', draftId], requestId: 'r1' })
  const [, draft] = data[0] as [unknown, Draft]
  // A script nobody has written in yet has one entry in its order already.
  expect(draft.document.order).toHaveLength(1)
})
