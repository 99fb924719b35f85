import { createInflate } from 'node:zlib'
import { Turns } from '../turns'

/** Of whole photographs there are fewer; beyond, a small file can fill the memory of whoever opens it. */
const mostPixels = 50_000_000
const channelsOfType: Record<number, number> = { 0: 1, 2: 3, 3: 1, 4: 2, 6: 4 }

/** The packed picture, which a file may hold in several pieces. */
function pictureData(bytes: Buffer): Buffer[] {
  const pieces: Buffer[] = []
  let at = 8
  while (at + 12 <= bytes.length) {
    const end = at + 8 + bytes.readUInt32BE(at)
    if (bytes.toString('latin1', at + 4, at + 8) === 'IDAT') pieces.push(bytes.subarray(at + 8, end))
    at = end + 4
  }
  return pieces
}

/** Unpacking uses the threads that also bring to the disk what people save. */
const unpacking = new Turns(1)

/** How many bytes a picture has when it is unpacked; nothing when it can't be, or would have more than `most`. */
async function unpackedLength(bytes: Buffer, most: number): Promise<number | undefined> {
  const inflate = createInflate({ chunkSize: 256 * 1024 })
  for (const piece of pictureData(bytes)) inflate.write(piece)
  inflate.end()
  let length = 0
  try {
    for await (const chunk of inflate) {
      length += (chunk as Buffer).length
      if (length > most) return undefined
    }
    return length
  } catch {
    return undefined
  }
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
  const length = await unpacking.take(() => unpackedLength(bytes, 2 * size + 100))
  return length !== undefined && length >= size - height
}
