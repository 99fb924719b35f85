import { crc32, deflateSync } from 'node:zlib'
import { GifReader } from 'omggif'

/** Beyond, a small file would fill the server's memory. */
const mostPixels = 25_000_000

export const isGif = (content: Uint8Array): boolean => Buffer.from(content.subarray(0, 4)).toString('latin1') === 'GIF8'

function chunk(name: string, data: Uint8Array): Buffer {
  const head = Buffer.alloc(4)
  head.writeUInt32BE(data.length)
  const body = Buffer.concat([Buffer.from(name, 'latin1'), data])
  const check = Buffer.alloc(4)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([head, body, check])
}

/** The first picture of a GIF: red, green, blue and how much of it is seen, for each point. */
export function readGif(content: Uint8Array): { width: number; height: number; pixels: Uint8Array } {
  const gif = new GifReader(content)
  const { width, height } = gif
  if (width * height > mostPixels) throw new Error('This picture is too large to be printed')
  // It takes its own memory, whatever the picture says.
  const first = gif.frameInfo(0)
  if (first.x + first.width > width || first.y + first.height > height)
    throw new Error('This picture has no room for its points')
  const pixels = new Uint8Array(width * height * 4)
  gif.decodeAndBlitFrameRGBA(0, pixels)
  return { width, height, pixels }
}

/** The same on white paper, as a PNG: PDFs know no GIFs. */
export function gifToPng(content: Uint8Array): Uint8Array {
  const { width, height, pixels } = readGif(content)
  const rowLength = 1 + 3 * width
  const rows = new Uint8Array(rowLength * height)
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      const from = 4 * (y * width + x)
      const to = y * rowLength + 1 + 3 * x
      const isSeen = pixels[from + 3]! > 0
      for (let channel = 0; channel < 3; channel++) rows[to + channel] = isSeen ? pixels[from + channel]! : 0xff
    }

  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  // Eight bits for each of red, green and blue.
  header.set([8, 2], 8)
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', new Uint8Array()),
  ])
}
