import { expect, test } from 'vitest'
import { newParagraph } from '#domain/document'
import { testServer } from '../testing/server'

const server = testServer()

const dot = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

test('pictures of a pasted text are stored with the script, but none from where the writer may not look', async () => {
  const mara = await server.signUp('mara@example.com')
  const tomas = await server.signUp('tomas@example.com')
  const { scriptId, draftId } = await mara.newScript()
  const other = await tomas.newScript()
  const file = new File([new Uint8Array(Buffer.from(dot, 'base64'))], 'dot.png')
  const place = { purpose: 'paragraph' } as const
  const own = await mara.request('upload-image', { scriptId, ...place }, file)
  const others = await tomas.request('upload-image', { scriptId: other.scriptId, ...place }, file)

  const sources = [
    `data:image/png;base64,${dot}`,
    `/images/scripts/${scriptId}/${own.imageKey}`,
    `/images/scripts/${other.scriptId}/${others.imageKey}`,
    `${server.running.url}/images/scripts/${scriptId}/${own.imageKey}`,
    'data:image/svg+xml;base64,PHN2Zy8+',
    'file:///etc/passwd',
  ]
  await mara.connect()
  const { paragraphs } = await mara.send('upload-paragraph-images', {
    topic: ['drafts', draftId],
    paragraphs: sources.map((imageSource) => newParagraph('image', { imageSource })),
  })
  expect(paragraphs.map(({ imageSize }) => imageSize)).toEqual([[1, 1], [1, 1], ...new Array(4).fill(undefined)])
  expect(new Set(paragraphs.map(({ imageKey }) => imageKey)).size).toBe(3)
})
