import { expect, test } from 'vitest'
import { newParagraph } from '#domain/document'
import { clipPath } from '#domain/table-read'
import type { Draft, Id, Topic } from '#protocol'
import type { TestClient } from '../testing/client'
import { testServer } from '../testing/server'

const server = testServer()

async function withLines(client: TestClient, ...texts: string[]) {
  const { scriptId, draftId } = await client.newScript()
  const topic: Topic = ['drafts', draftId]
  await client.connect()
  const { versionId: baseId } = await client.query<Draft>('drafts', draftId)
  const paragraphs = texts.map((text) => newParagraph('action', { content: { text } }))
  await client.send('apply-ops', { topic, baseId, ops: [['insert-paragraphs-after', { paragraphs }]] })
  const ask = async (paragraphIds: Id[]) =>
    client.send('audio-request', { topic, provider: 'eleven-labs', paragraphIds })
  return { scriptId, topic, ids: paragraphs.map(({ id }) => id), ask }
}

test('who may read a script hears its lines one by one, and nobody else does', async () => {
  const mara = await server.signUp('mara@example.com')
  const { scriptId, ids, ask } = await withLines(mara, 'Half the town is on it.', '海が来る。')
  await ask(ids)
  const { audioIds } = await mara.nextPush('load-clips')
  const [clip] = audioIds
  expect(clip!.paragraphId).toBe(ids[0])
  expect(await mara.nextPush('server-stopped-reading')).toMatchObject({ paragraphId: ids[1] })

  const path = clipPath(scriptId, clip!)
  const response = await mara.fetch(path)
  expect(response.headers.get('content-type')).toBe('audio/mpeg')
  expect((await response.arrayBuffer()).byteLength).toBeGreaterThan(5000)
  const stranger = await server.signUp('stranger@example.com')
  expect((await stranger.fetch(path)).status).toBe(404)

  await ask([ids[0]!])
  expect((await mara.nextPush('load-clips')).audioIds).toEqual(audioIds)
})
