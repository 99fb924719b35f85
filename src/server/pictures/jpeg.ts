/** What the segments of a JPEG begin with, after a byte of 255. */
const [pictureData, end] = [0xda, 0xd9]
const isFrame = (marker: number) => marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)
/** In picture data 255 stands before a zero, or before a marker that only counts its rows. */
const goesOn = (marker: number | undefined) =>
  marker === 0 || (marker !== undefined && marker >= 0xd0 && marker <= 0xd7)

/** JPEG files are a row of segments. Ends at the first thing that is none. */
function* segments(bytes: Buffer): Generator<{ marker: number; at: number; data: number }> {
  let at = 2
  while (at + 1 < bytes.length && bytes[at] === 0xff) {
    const marker = bytes[at + 1]!
    if (marker === 0xff) {
      at += 1
      continue
    }
    const start = at + 4
    at = marker === end || at + 4 > bytes.length ? bytes.length : at + 2 + bytes.readUInt16BE(at + 2)
    const dataStart = at
    if (marker === pictureData) {
      at = bytes.indexOf(0xff, at)
      while (at >= 0 && goesOn(bytes[at + 1])) at = bytes.indexOf(0xff, at + 2)
      if (at < 0) at = bytes.length
    }
    yield { marker, at: start, data: at - dataStart }
  }
}

/** The size stands in the segment that begins the picture itself. */
export function jpegSize(bytes: Buffer): [width: number, height: number] | undefined {
  for (const { marker, at } of segments(bytes))
    if (isFrame(marker) && at + 5 <= bytes.length) return [bytes.readUInt16BE(at + 3), bytes.readUInt16BE(at + 1)]
  return undefined
}

/** More than the worst compressed pictures take for a point. */
const mostPerPoint = 13

/**
 * Whether a JPEG has a picture from beginning to end, and no more data for it than a picture of its size can need: those
 * who decode it would pass over the rest, whatever it is.
 */
export function isWholeJpeg(bytes: Buffer): boolean {
  const [width, height] = jpegSize(bytes) ?? [0, 0]
  let [data, isWhole] = [0, false]
  for (const segment of segments(bytes)) {
    data += segment.data
    isWhole = segment.marker === end
  }
  return isWhole && data > 0 && data <= mostPerPoint * (width + 16) * (height + 16)
}
