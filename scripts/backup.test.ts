import { spawn } from 'node:child_process'
import {
  existsSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  statSync,
  symlinkSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { afterAll, expect, test } from 'vitest'
import { newId } from '#domain/ids'
import type { Draft, Topic } from '#protocol'
import { startServer } from '#server/main'
import { TestClient } from '#server/testing/client'

const folder = mkdtempSync(join(tmpdir(), 'velmora-backup-'))
afterAll(() => rmSync(folder, { recursive: true }))

const backUp = (data: string, target: string) =>
  new Promise<number | null>((resolve) => {
    const script = fileURLToPath(new URL('./backup.mjs', import.meta.url))
    const child = spawn(process.execPath, [script, target], {
      env: { ...process.env, VELMORA_DATA: data },
      stdio: 'ignore',
    })
    child.once('exit', resolve)
  })

test('a backup made while people write can be started from, with all that was saved before', async () => {
  const data = join(folder, 'data')
  const running = await startServer({ dataFolder: data })
  const mara = await new TestClient(running.url).signUp('mara@example.com')
  const { draftId, scriptId } = await mara.newScript()
  const dot = Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  )
  const picture = new File([new Uint8Array(dot)], 'dot.png')
  const { imageKey } = await mara.request('upload-image', { scriptId, purpose: 'paragraph' }, picture)
  // Listed, and gone when its turn comes.
  symlinkSync(join(data, 'nowhere'), join(data, 'images/scripts', scriptId, 'deleted.png'))
  writeFileSync(join(data, 'dashboard.json'), '{}')
  await mara.connect()
  const { document, versionId } = await mara.query<Draft>('drafts', draftId)
  const topic: Topic = ['drafts', draftId]
  let baseId = versionId
  let written = 0
  const write = async () => {
    const op = ['change-content', { id: document.order[0]!, textOps: [{ pos: 0, insert: 'x'.repeat(500) }] }] as const
    baseId = (await mara.send('ops-message', { id: newId(), topic, baseId, ops: [[op]] })).newBaseId
    written += 500
  }
  await write()

  for (const name of ['first', 'second']) {
    const before = written
    const copying = backUp(data, join(folder, name)).then((code) => ({ code }))
    let ended: { code: number | null } | undefined
    while (!ended) ended = await Promise.race([copying, write().then(() => undefined)])
    expect(ended.code).toBe(0)

    const restored = await startServer({ dataFolder: join(folder, name) })
    const again = await new TestClient(restored.url).logIn('mara@example.com')
    const copy = await again.query<Draft>('drafts', draftId)
    expect(copy.document.paragraphs[document.order[0]!]?.content?.text.length).toBeGreaterThanOrEqual(before)
    expect((await again.fetch(`/images/scripts/${scriptId}/${imageKey}`)).status).toBe(200)
    await restored.close()
    expect(existsSync(join(folder, name, 'dashboard.json'))).toBe(true)
    expect(statSync(join(folder, name, 'velmora.sqlite')).mode & 0o077).toBe(0)
  }
  expect(await backUp(data, join(folder, 'first'))).toBe(1)

  // Larger than any disk, and nothing of it is written.
  writeFileSync(join(data, 'images/film.png'), '')
  truncateSync(join(data, 'images/film.png'), 2 ** 43)
  expect(await backUp(data, join(folder, 'third'))).toBe(1)
  expect(readdirSync(folder).sort()).toEqual(['data', 'first', 'second'])
  await running.close()
})
