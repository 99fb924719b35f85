import { cpSync, mkdtempSync, renameSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { newId } from '#domain/ids'
import type { Draft, Topic } from '#protocol'
import { startServer } from '../main'
import { TestClient } from '../testing/client'
import { refusal } from '../testing/server'

const folder = mkdtempSync(join(tmpdir(), 'velmora-numbers-'))
afterAll(() => rmSync(folder, { recursive: true }))

test('a version that was lost with newer data is never taken for one of the older copy, whoever made that', async () => {
  const [data, copy] = [join(folder, 'data'), join(folder, 'copy')]
  const visit = async (work: (ida: TestClient) => Promise<void>) => {
    const running = await startServer({ dataFolder: data })
    const ida = new TestClient(running.url)
    await (known ? ida.logIn('ida@example.org') : ida.signUp('ida@example.org'))
    known = true
    await ida.connect()
    await work(ida)
    await running.close()
  }
  const write = async (ida: TestClient, topic: Topic, baseId: number) => {
    const { document } = await ida.query<Draft>('drafts', topic[1]!)
    const op = ['change-content', { id: document.order[0]!, textOps: [{ pos: 0, insert: 'x' }] }] as const
    return (await ida.send('ops-message', { id: newId(), topic, baseId, ops: [[op]] })).newBaseId
  }
  let known = false
  let topic!: Topic
  let younger!: Topic
  let [shared, lost, youngest] = [0, 0, 0]
  await visit(async (ida) => {
    const { draftId } = await ida.newScript()
    topic = ['drafts', draftId]
    shared = await write(ida, topic, (await ida.query<Draft>('drafts', draftId)).versionId)
  })
  cpSync(data, copy, { recursive: true })
  await visit(async (ida) => {
    lost = await write(ida, topic, shared)
    const { draftId } = await ida.newScript()
    younger = ['drafts', draftId]
    youngest = (await ida.query<Draft>('drafts', draftId)).versionId
  })
  renameSync(data, `${data}-newer`)
  renameSync(copy, data)
  await visit(async (ida) => {
    const after = await write(ida, topic, shared)
    expect(await ida.send('resume-topic', { topic, baseId: shared })).toMatchObject({ newBaseId: after })
    await expect(ida.send('resume-topic', { topic, baseId: lost })).rejects.toMatchObject(refusal('outdated'))
    await expect(write(ida, topic, lost)).rejects.toMatchObject(refusal('outdated'))
    await expect(ida.send('resume-topic', { topic: younger, baseId: youngest })).rejects.toMatchObject(
      refusal('outdated'),
    )
    const gone = { topic: ['drafts', newId()], baseId: shared } as const
    await expect(ida.send('resume-topic', gone)).rejects.toMatchObject(refusal('not-found'))
  })
})
