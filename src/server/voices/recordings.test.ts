import { existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { newParagraph } from '#domain/document'
import { recordingPath } from '#domain/table-read'
import type { Draft, ExportStatus, Script, Topic } from '#protocol'
import { elevenLabsFromEnvironment } from '../adapters/eleven-labs'
import { soundOf } from '../adapters/mp3'
import { type RunningServer, startServer } from '../main'
import { TestClient } from '../testing/client'
import { refusal } from '../testing/server'
import { speechProvider } from '../testing/speech-provider'

/**
 * Shared with the helpers below. One test replaces the server halfway, and the cleanup then closes
 * the new one.
 */
let provider: Awaited<ReturnType<typeof speechProvider>>
let server: RunningServer
let dataFolder: string

/**
 * Kept apart from the setup so that a test can start a second server on the same folder and find
 * what the first one stored.
 */
const start = async () => {
  const speech = elevenLabsFromEnvironment({ VELMORA_ELEVENLABS_KEY: 'key', VELMORA_ELEVENLABS_URL: provider.url })
  server = await startServer({ dataFolder, speech: { 'eleven-labs': speech } })
}

beforeEach(async () => {
  provider = await speechProvider()
  dataFolder = mkdtempSync(join(tmpdir(), 'velmora-recordings-'))
  await start()
})
// The folder goes last, once the server that writes to it is closed.
afterEach(async () => {
  provider.close()
  await server.close()
  rmSync(dataFolder, { recursive: true })
})

/**
 * Signs up an account with a script of four paragraphs and hands out what the tests need. The
 * third paragraph has nothing to say aloud, which the counts of lines below depend on.
 */
async function studio() {
  const client = await new TestClient(server.url).signUp('mara@example.com')
  const { scriptId, draftId } = await client.newScript()
  const topic: Topic = ['drafts', draftId]
  await client.connect()
  // The version before the insertion, on which the operations build.
  const { versionId: baseId } = await client.query<Draft>('drafts', draftId)
  const paragraphs = ['One.', 'Two.', '* * *', 'Three.'].map((text) => newParagraph('action', { content: { text } }))
  await client.send('apply-ops', { topic, baseId, ops: [['insert-paragraphs-after', { paragraphs }]] })
  await client.send('resume-topic', { topic, baseId })
  const paragraphIds = paragraphs.map(({ id }) => id)
  const record = (token: string) =>
    client.send('read-through-request', {
      topic,
      token,
      provider: 'eleven-labs',
      pause: 500,
      // Named twice, a line is still heard once.
      paragraphIds: [...paragraphIds, ...paragraphIds],
    })
  // Passes over messages in other states, such as progress, until one of the wanted states comes.
  // Naming failure as well lets a test end at its expectation when success doesn't come.
  const until = async (...states: ExportStatus['state'][]): Promise<ExportStatus> => {
    const status = await client.nextPush('export-status')
    return states.includes(status.state) ? status : until(...states)
  }
  return { client, scriptId, draftId, record, until }
}

test('a whole script becomes one MP3 that stays, and the next one takes up the lines that are there', async () => {
  const { client, scriptId, record, until } = await studio()
  await record('first')
  const first = await until('ready', 'failed')
  // Eight ids were named but four lines count. The one without sound counts as ready too, since
  // progress goes by lines worked through.
  expect(first).toMatchObject({ state: 'ready', token: 'first', totalLines: 4, readyLines: 4, reusedLines: 0 })
  const answer = await client.fetch(recordingPath(first.exportId!))
  expect(answer.headers.get('content-disposition')).toContain('.mp3')
  // The sound is about four seconds long. Precision 0 accepts less than half a second of
  // difference from 4.2.
  const { sound } = soundOf(new Uint8Array(await answer.arrayBuffer()))!
  // Three lines of a second, two pauses of a half.
  expect(sound.length / 8000).toBeCloseTo(4.2, 0)

  // The address is fetched without the client, so it has to work without its session.
  const { url } = await client.request('fetch-recording', { exportId: first.exportId! })
  expect(await fetch(url).then(({ status }) => status)).toBe(200)
  // Whoever asks again and again fills no disk with copies.
  expect(readdirSync(join(dataFolder, 'exports'))).toEqual([])

  await record('second')
  const second = await until('ready', 'failed')
  // Three and not four: the silent line left no clip behind that could be taken up again.
  expect(second).toMatchObject({ token: 'second', reusedLines: 3 })
  expect(second.counter).toBeGreaterThan(first.counter)
  // Still three after two recordings, so the second asked the provider for nothing.
  expect(provider.said).toEqual(['One.', 'Two.', 'Three.'])
  // It says the same, so one of them is enough.
  const kept = async () => (await client.query<Script>('scripts', scriptId)).tableReadExports?.map(({ id }) => id)
  // Draft, pause and clips are the same, and the id is made of them. The second recording takes
  // the place of the first, and the script lists one.
  expect([second.exportId, await kept()]).toEqual([first.exportId, [first.exportId]])

  // Somebody without a share hears that there is no such recording, not that it is forbidden.
  const stranger = await new TestClient(server.url).signUp('stranger@example.com')
  expect((await stranger.fetch(recordingPath(first.exportId!))).status).toBe(404)
  await expect(stranger.request('fetch-recording', { exportId: first.exportId! })).rejects.toMatchObject(
    refusal('not-found'),
  )
  // Both the entry in the script and the file have to be gone.
  await client.request('delete-recording', { exportId: first.exportId! })
  expect(await kept()).toBeUndefined()
  expect(existsSync(join(dataFolder, 'recordings', scriptId, `${first.exportId}.mp3`))).toBe(false)
})

test('a recording that is stopped, or ended by the server’s end, says so, and the next one goes on behind it', async () => {
  const { client, draftId, record, until } = await studio()
  const hang = (text: string) =>
    new Promise<void>((resolve) => {
      // The answer writes nothing to the response, so the request stays open. The promise resolves
      // once the provider has been asked for the given text.
      provider.answer = (_response, said) => (said === text ? resolve() : undefined)
    })
  // Set up before the recording starts, or the question could go by unnoticed. Waiting for it
  // makes sure that the stop comes in the middle of a line.
  const hangs = hang('One.')
  await record('first')
  await hangs
  await client.send('stop-export', { draftId })
  expect(await until('failed')).toMatchObject({ token: 'first', reason: 'stopped' })

  await record('second')
  // The server may end only after the recording has begun; otherwise nothing would be left to
  // report on.
  await until('queued', 'generating')
  await server.close()
  provider.answer = undefined
  await start()
  const again = await new TestClient(server.url).logIn('mara@example.com')
  await again.connect()
  const { status } = await again.send('refresh-export-status', { draftId })
  // Nobody was told while the server closed. The new one finds the recording unfinished in the
  // store and marks it as failed when it starts.
  expect(status).toMatchObject({ state: 'failed', token: 'second', reason: 'fault' })
})

test('what concerns every line ends a recording with the provider’s reason', async () => {
  const { record, until } = await studio()
  // A refusal of the key would meet every line alike, so the recording fails instead of leaving
  // lines out.
  provider.answer = (response) => void response.writeHead(401).end()
  await record('first')
  const { message } = await until('failed')
  expect(message).toContain('key')
})
