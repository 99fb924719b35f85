/*
 * Makes tiny GIFs in memory and checks both their conversion and the refusal of sizes that are too
 * large or don't fit.
 */
import { GifWriter } from 'omggif'
import { expect, test } from 'vitest'
import { gifToPng, isGif } from './gif'

/** A GIF of one colour, as large as it says. */
function gif(width: number, height: number): Uint8Array {
  const bytes = Buffer.alloc(1000)
  const writer = new GifWriter(bytes, width, height, { palette: [0xffffff, 0x4c1bb8] })
  writer.addFrame(0, 0, width, height, Array(width * height).fill(1))
  return bytes.subarray(0, writer.end())
}

test('a GIF becomes a PNG of its size', () => {
  const png = Buffer.from(gifToPng(gif(12, 7)))
  expect([isGif(gif(12, 7)), isGif(png)]).toEqual([true, false])
  // A PNG's width follows 8 bytes of signature, 4 of length and 4 of chunk name, hence 16; the
  // height is at 20.
  expect([png.readUInt32BE(16), png.readUInt32BE(20)]).toEqual([12, 7])
})

test('a small file can not ask for more memory than a picture needs', () => {
  const huge = gif(12, 7)
  // Overwrites the 16-bit width and height of the whole picture with 65535 each.
  new DataView(huge.buffer, huge.byteOffset).setUint32(6, 0xffffffff)
  expect(() => gifToPng(huge)).toThrow('too large')
  const inside = gif(12, 7)
  // 0x2c opens the frame's descriptor; its width and height begin five bytes on.
  const frame = inside.indexOf(0x2c)
  new DataView(inside.buffer, inside.byteOffset).setUint32(frame + 5, 0xffffffff)
  expect(() => gifToPng(inside)).toThrow('no room')
})
