/*
 * Tests picture uploads against a running test server: which image sources of pasted paragraphs
 * get stored, and which files are accepted as pictures at all. The first test mixes permitted and
 * refused sources in one request; the second sends whole pictures and then mere beginnings of
 * pictures followed by other bytes.
 */
import { GifWriter } from 'omggif'
import { expect, test } from 'vitest'
import { newParagraph } from '#domain/document'
import { refusal, testServer } from '../testing/server'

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
  // Stored by another account in its own script, so the picture does exist when Mara's paragraph
  // points to it.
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
  // Results keep the order of `sources`. The inline PNG and the picture of Mara's own script get a
  // size; the other script's picture, the full server address, the SVG and the file path get none,
  // without failing the request.
  expect(paragraphs.map(({ imageSize }) => imageSize)).toEqual([[1, 1], [1, 1], ...new Array(4).fill(undefined)])
  // Six paragraphs but three different values, which fits a key for each of the two stored
  // pictures and one `undefined` shared by the other four.
  expect(new Set(paragraphs.map(({ imageKey }) => imageKey)).size).toBe(3)
})

/** One grey point. */
const jpeg = Buffer.from(
  '/9j/4AAQSkZJRgABAQAAAQABAAD/4gHYSUNDX1BST0ZJTEUAAQEAAAHIAAAAAAQwAABtbnRyUkdCIFhZWiAH4AABAAEAAAAAAABhY3NwAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAQAA9tYAAQAAAADTLQAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAlkZXNjAAAA8AAAACRyWFlaAAABFAAAABRnWFlaAAABKAAAABRiWFlaAAABPAAAABR3dHB0AAABUAAAABRyVFJDAAABZAAAAChnVFJDAAABZAAAAChiVFJDAAABZAAAAChjcHJ0AAABjAAAADxtbHVjAAAAAAAAAAEAAAAMZW5VUwAAAAgAAAAcAHMAUgBHAEJYWVogAAAAAAAAb6IAADj1AAADkFhZWiAAAAAAAABimQAAt4UAABjaWFlaIAAAAAAAACSgAAAPhAAAts9YWVogAAAAAAAA9tYAAQAAAADTLXBhcmEAAAAAAAQAAAACZmYAAPKnAAANWQAAE9AAAApbAAAAAAAAAABtbHVjAAAAAAAAAAEAAAAMZW5VUwAAACAAAAAcAEcAbwBvAGcAbABlACAASQBuAGMALgAgADIAMAAxADb/2wBDAFA3PEY8MlBGQUZaVVBfeMiCeG5uePWvuZHI////////////////////////////////////////////////////2wBDAVVaWnhpeOuCguv/////////////////////////////////////////////////////////////////////////wAARCAABAAEDASIAAhEBAxEB/8QAFQABAQAAAAAAAAAAAAAAAAAAAAT/xAAUEAEAAAAAAAAAAAAAAAAAAAAA/8QAFAEBAAAAAAAAAAAAAAAAAAAAAP/EABQRAQAAAAAAAAAAAAAAAAAAAAD/2gAMAwEAAhEDEQA/AIgAf//Z',
  'base64',
)

/**
 * Two pixels side by side, one in each palette colour. The buffer is larger than needed, so it is
 * cut to the length that `writer.end()` reports; otherwise zero bytes would trail the picture.
 */
function gif(): Buffer {
  const bytes = Buffer.alloc(1000)
  const writer = new GifWriter(bytes, 2, 1, { palette: [0xffffff, 0x4c1bb8] })
  writer.addFrame(0, 0, 2, 1, [0, 1])
  return bytes.subarray(0, writer.end())
}

test('what only begins like a picture is none', async () => {
  const mara = await server.signUp('mara@example.com')
  const { scriptId } = await mara.newScript()
  const upload = (bytes: Buffer) =>
    mara.request('upload-image', { scriptId, purpose: 'paragraph' }, new File([new Uint8Array(bytes)], 'a'))
  // The whole pictures must pass first, so that the refusals below can't come from the formats
  // themselves being unsupported.
  expect(await upload(jpeg)).toMatchObject({ imageSize: [1, 1] })
  expect(await upload(gif())).toMatchObject({ imageSize: [2, 1] })

  // In a JPEG the bytes 0xff 0xc0 start the baseline frame header, which holds the height and
  // width.
  const frame = jpeg.indexOf(Buffer.from([0xff, 0xc0]))
  const others = Buffer.alloc(2_000_000, 'somebody’s film ')
  // Each head reaches far enough to include the picture's size: the JPEG through its frame header,
  // the GIF through its 6-byte signature and 7-byte screen descriptor, the PNG past the 33 bytes
  // of signature and first chunk. A check that read only the size would accept all three.
  const headed = [jpeg.subarray(0, frame + 19), gif().subarray(0, 13), Buffer.from(dot, 'base64').subarray(0, 40)]
  for (const head of headed)
    await expect(upload(Buffer.concat([head, others]))).rejects.toMatchObject(refusal('unsupported-type'))
})
