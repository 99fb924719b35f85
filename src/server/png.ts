import { promisify } from 'node:util'
import { inflate } from 'node:zlib'

/** Of whole photographs there are fewer; beyond, a small file can fill the memory of whoever opens it. */
const mostPixels = 50_000_000
const channelsOfType: Record<number, number> = { 0: 1, 2: 3, 3: 1, 4: 2, 6: 4 }

/** The packed picture, which a file may hold in several pieces. */
function pictureData(bytes: Buffer): Buffer {
  const pieces: Buffer[] = []
  let at = 8
  while (at + 12 <= bytes.length) {
    const end = at + 8 + bytes.readUInt32BE(at)
    if (bytes.toString('latin1', at + 4, at + 8) === 'IDAT') pieces.push(bytes.subarray(at + 8, end))
    at = end + 4
  }
  return Buffer.concat(pieces)
}

/**
 * Whether a PNG holds the picture that its head announces: no less, or printing it would fail, and no more, or a small
 * file would become gigabytes there.
 */
export async function isSoundPng(bytes: Buffer): Promise<boolean> {
  const [width, height, bits, type] = [bytes.readUInt32BE(16), bytes.readUInt32BE(20), bytes[24]!, bytes[25]!]
  const channels = channelsOfType[type]
  if (!channels || width * height > mostPixels) return false
  const size = (Math.ceil((width * bits * channels) / 8) + 1) * height
  // Interlaced pictures come in seven passes with rows of their own.
  const unpacked = await promisify(inflate)(pictureData(bytes), { maxOutputLength: 2 * size + 100 }).catch(
    () => undefined,
  )
  return unpacked !== undefined && unpacked.length >= size - height
}
