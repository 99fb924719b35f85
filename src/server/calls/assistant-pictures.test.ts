import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { newParagraph } from '#domain/document'
import { addNoteOps, newNote } from '#domain/notes'
import type { Draft, Topic } from '#protocol'
import { startServer } from '../main'
import { dot, pictureServer } from '../testing/picture-server'
import { refusal, testServer } from '../testing/server'

const server = testServer()
let models: Awaited<ReturnType<typeof pictureServer>>
beforeEach(async () => {
  models = await pictureServer()
  await server.running.close()
  const model = { url: models.url, model: 'ferry', key: 'a key' }
  server.running = await startServer({ dataFolder: server.dataFolder, pictureModel: model, videoModel: model })
})
afterEach(() => models.close())

async function noteOfMara() {
  const mara = await server.signUp('mara@example.com')
  const { draftId, scriptId } = await mara.newScript()
  const topic: Topic = ['drafts', draftId]
  await mara.connect()
  const { versionId: baseId, document } = await mara.query<Draft>('drafts', draftId)
  const line = newParagraph('general', { content: { text: 'The ferry in the fog.' } })
  const note = newNote({ title: { text: 'Looks' }, createdAt: 0 })
  await mara.send('apply-ops', { topic, baseId, ops: addNoteOps({ document }, note, { texts: [line] }) })
  const paragraphs = async () => (await mara.query<Draft>('drafts', draftId)).document.paragraphs
  return {
    mara,
    topic,
    scriptId,
    noteId: note.id,
    draw: () => mara.send('generate-paragraph-image', { topic, paragraphId: line.id }),
    draft: async () => (await mara.query<Draft>('drafts', draftId)).document,
    /** What stands behind the line. */
    picture: async () => {
      const all = await paragraphs()
      return all[all[note.id]!.order![1] ?? '']
    },
  }
}

test('a picture of what a note tells of stands behind it, and can move', async () => {
  const { mara, topic, scriptId, noteId, draw, draft, picture } = await noteOfMara()
  expect(await mara.query('ai-model')).toEqual({ pictures: true, videos: true })
  await draw()
  const drawn = (await picture())!
  expect(drawn).toMatchObject({ kind: 'image', imageSize: [1, 1], content: { text: 'The ferry in the fog.' } })
  expect(models.asked[0]).toMatchObject({ path: '/v1/images/generations', key: 'Bearer a key' })
  expect(JSON.parse(models.asked[0]!.body)).toMatchObject({ model: 'ferry', prompt: 'The ferry in the fog.' })

  const making = mara.send('video-request', { topic, paragraphId: drawn.id, noteId })
  // Everybody sees that it is on its way.
  await vi.waitFor(async () => expect(Object.keys((await draft()).aiRuns ?? {})).toEqual([`video ${drawn.id}`]), 10_000)
  await making
  const { filmKey } = (await picture())!
  expect(filmKey).toMatch(/^\w+\.mp4$/)
  expect((await draft()).aiRuns).toBeUndefined()
  expect(models.asked[1]!.body).toContain(dot.toString('latin1'))
  const film = await mara.fetch(`/images/scripts/${scriptId}/${filmKey}`)
  expect([film.headers.get('content-type'), (await film.arrayBuffer()).byteLength]).toEqual([
    'video/mp4',
    models.film.length,
  ])
}, 30_000)

test('what isn’t a picture or a film is refused, and no address in an answer leads elsewhere', async () => {
  const { mara, topic, noteId, draw, draft, picture } = await noteOfMara()
  const elsewhere = await pictureServer()
  for (const answer of [{ url: `${elsewhere.url}/files/dot.png` }, { url: 'file:///etc/passwd' }, {}]) {
    models.picture = answer
    await expect(draw()).rejects.toMatchObject(refusal('not-available'))
  }
  expect(elsewhere.asked).toEqual([])
  elsewhere.close()
  models.picture = { b64_json: Buffer.from('<html>').toString('base64') }
  await expect(draw()).rejects.toMatchObject(refusal('unsupported-type'))
  expect(await picture()).toBeUndefined()

  models.picture = { url: '/files/dot.png' }
  await draw()
  const paragraphId = (await picture())!.id
  const move = () => mara.send('video-request', { topic, paragraphId, noteId })
  models.film = Buffer.from('<html>')
  models.states = ['completed']
  await expect(move()).rejects.toMatchObject(refusal('unsupported-type'))
  models.states = ['failed']
  await expect(move()).rejects.toMatchObject(refusal('not-available'))
  expect((await draft()).aiRuns).toBeUndefined()
}, 30_000)
