/*
 * Draws squares as a PNG with one grey byte per pixel: the rows are built first, then compressed
 * and wrapped in chunks.
 */
import { crc32, deflateSync } from 'node:zlib'
import type { Squares } from './qr-code'

const pixelsEach = 5
/** Light squares around a code, without which no camera finds it. */
const margin = 4

/**
 * The length counts the data alone, while the checksum covers the kind as well.
 */
function chunk(kind: string, data: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(kind), data])
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(data.length)
  check.writeUInt32BE(crc32(named))
  return Buffer.concat([length, named, check])
}

/** A PNG in two shades. */
export function bitmap(squares: Squares): Buffer {
  const width = (squares.length + 2 * margin) * pixelsEach
  const rows = Array.from({ length: width }, (_, y) => {
    const row = Buffer.alloc(1 + width, 0xff)
    // Each row starts with its filter type, 0 for none, so pixel x lies at 1 + x.
    row[0] = 0
    for (let x = 0; x < width; x++) {
      // In the margin the indexes miss the array, which leaves the pixel light.
      const dark = squares[Math.floor(y / pixelsEach) - margin]?.[Math.floor(x / pixelsEach) - margin]
      if (dark) row[1 + x] = 0
    }
    return row
  })
  const head = Buffer.alloc(13)
  head.writeUInt32BE(width, 0)
  head.writeUInt32BE(width, 4)
  // Eight bits a pixel; the zeros after it mean greyscale without interlacing.
  head[8] = 8
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', head),
    chunk('IDAT', deflateSync(Buffer.concat(rows))),
    chunk('IEND', Buffer.alloc(0)),
  ])
}
