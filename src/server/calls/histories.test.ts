import { beforeEach, expect, test } from 'vitest'
import { newParagraph } from '#domain/document'
import { paragraphVersions } from '#domain/history'
import type { ParagraphOp } from '#domain/operations'
import type { Draft, HistoryEntry, HistoryPart, Id, Topic } from '#protocol'
import { startServer } from '../main'
import { openStore } from '../store/opening'
import { packChanges } from '../sync/change-log'
import { TestClient } from '../testing/client'
import { invite } from '../testing/people'
import { testServer } from '../testing/server'

const server = testServer()
let mara: TestClient
let jonas: TestClient
let draftId: Id
let scriptId: Id

beforeEach(async () => {
  mara = await server.signUp('mara@example.com')
  jonas = await server.signUp('jonas@example.com')
  ;({ draftId, scriptId } = await mara.newScript())
  await invite(mara, { draftId }, jonas, 'author')
  await mara.connect()
  await jonas.connect()
}, 30_000)

/** All parts of a history, the latest first. */
async function allParts<E>(read: (before?: number) => Promise<HistoryPart<E>>): Promise<HistoryPart<E>[]> {
  const parts = [await read()]
  while (parts.at(-1)!.older > 0) parts.push(await read(parts.at(-1)!.older))
  return parts
}

test('the past of a paragraph comes in parts that can be replayed by themselves, also where it is packed', async () => {
  const topic: Topic = ['drafts', draftId]
  const { document, versionId } = await mara.query<Draft>('drafts', draftId)
  const paragraph = newParagraph('action', { content: { text: 'Rain.' } })
  const { id } = paragraph
  let baseId = versionId
  const write = async (client: TestClient, ...ops: ParagraphOp[]) => {
    ;({ newBaseId: baseId } = await client.send('apply-ops', { topic, baseId, ops }))
  }
  await write(mara, ['insert-paragraphs-after', { after: document.order[0]!, paragraphs: [paragraph] }])
  const texts = ['Rain.']
  // Two people in turns, so that no edit is a step of somebody's typing.
  const edit = async (client: TestClient) => {
    const insert = `${texts.length} `
    await write(client, ['change-content', { id, textOps: [{ pos: 0, insert }] }])
    texts.push(insert + texts.at(-1))
  }
  for (let round = 0; round < 60; round++) for (const client of [jonas, mara]) await edit(client)
  const read = (before?: number) => {
    const asked = { paragraphId: id, draftId, ...(before !== undefined && { before }) }
    return jonas.query<HistoryPart<HistoryEntry>>('paragraph-history-query', asked)
  }
  const versionsIn = (parts: readonly HistoryPart<HistoryEntry>[]) =>
    parts.toReversed().flatMap(({ entries }) => paragraphVersions(id, entries).map(([, { content }]) => content?.text))
  const parts = await allParts(read)
  expect(parts.length).toBeGreaterThan(1)
  expect(parts.map(({ total }) => total)).toEqual(parts.map(() => texts.length))
  expect(versionsIn(parts)).toEqual(texts)

  await server.running.close()
  const store = openStore(server.dataFolder)
  await packChanges(store, draftId, Number.MAX_SAFE_INTEGER)
  await store.close()
  server.running = await startServer({ dataFolder: server.dataFolder })
  const { url } = server.running
  ;[mara, jonas] = [
    await new TestClient(url).logIn('mara@example.com'),
    await new TestClient(url).logIn('jonas@example.com'),
  ]
  await mara.connect()
  await jonas.connect()
  await edit(jonas)
  await write(mara, ['set-fields', { id, old: { kind: 'action' }, new: { kind: 'dialogue' } }])
  const later = await allParts(read)
  expect(versionsIn(later)).toEqual([...texts, texts.at(-1)])
  expect(later[0]!.entries.at(-1)!.ops).toEqual([
    ['set-fields', { id, old: { kind: 'action' }, new: { kind: 'dialogue' } }],
  ])
  expect(later.at(-1)).toEqual({ ...parts.at(-1), total: texts.length + 1 })
})

test('what a status was comes in parts, the latest first and numbered from there', async () => {
  const messages = Array.from({ length: 120 }, (_, index) => `Door ${index}`)
  for (const message of messages) await mara.request('update-document-status', { scriptId, message, assignedIds: [] })
  const parts = await allParts((before) =>
    mara.query<HistoryPart<{ message: string; position: number }>>('status-history', scriptId, before),
  )
  const entries = parts.flatMap((part) => part.entries)
  expect(parts.length).toBeGreaterThan(1)
  expect(entries.map(({ message }) => message)).toEqual(messages.toReversed())
  expect(entries.map(({ position }) => position)).toEqual([...messages.keys()])
})
