/** Puts encoded pictures into a WebM file that knows how long it is and where one can enter. */

type Content = string | number | Buffer

export interface Picture {
  data: Buffer
  /** In milliseconds. */
  time: number
  /** It is whole; the others only say what has changed. */
  isKey: boolean
}

function bytesOf(value: Content): Buffer {
  if (typeof value === 'string') return Buffer.from(value)
  if (typeof value !== 'number') return value
  const bytes = Buffer.alloc(8)
  // Always eight bytes, so an element's length doesn't depend on the number in it. `BigInt` throws
  // on a fraction, so times and sizes given as numbers must be whole.
  bytes.writeBigUInt64BE(BigInt(value))
  return bytes
}

function element(id: string, ...content: Content[]): Buffer {
  const data = Buffer.concat(content.map(bytesOf))
  const size = Buffer.alloc(8)
  // The size also takes eight bytes, and the bit at 56 says so. Five bytes of data give 01 00 00
  // 00 00 00 00 05.
  size.writeBigUInt64BE(BigInt(data.length) | (1n << 56n))
  return Buffer.concat([Buffer.from(id, 'hex'), size, data])
}

function float(value: number): Buffer {
  const bytes = Buffer.alloc(8)
  bytes.writeDoubleBE(value)
  return bytes
}

function block({ data, isKey }: Picture, time: number): Buffer {
  const head = Buffer.from([0x81, 0, 0, isKey ? 0x80 : 0])
  // Counted from the start of its cluster, in 16 signed bits. Above 32767 this throws, so a whole
  // picture is needed at least that often.
  head.writeInt16BE(time, 1)
  return element('a3', head, data)
}

/** The first picture is a whole one. */
export function webm(film: { width: number; height: number; duration: number; pictures: readonly Picture[] }): Buffer {
  const groups: [Picture, ...Picture[]][] = []
  // Each whole picture opens a group. Any that come before the first one are dropped.
  for (const picture of film.pictures) {
    if (picture.isKey) groups.push([picture])
    else groups.at(-1)?.push(picture)
  }
  const clusters = groups.map((group) =>
    element('1f43b675', element('e7', group[0].time), ...group.map((each) => block(each, each.time - group[0].time))),
  )
  const info = element(
    '1549a966',
    element('2ad7b1', 1_000_000),
    element('4489', float(film.duration)),
    element('4d80', 'velmora'),
    element('5741', 'velmora'),
  )
  const video = element('e0', element('b0', film.width), element('ba', film.height))
  const tracks = element(
    '1654ae6b',
    element('ae', element('d7', 1), element('73c5', 1), element('83', 1), element('86', 'V_VP9'), video),
  )
  const cuesAfter = (start: number) => {
    let place = start
    const points = groups.map((group, index) => {
      const position = element('b7', element('f7', 1), element('f1', place))
      place += clusters[index]!.length
      return element('bb', element('b3', group[0].time), position)
    })
    return element('1c53bb6b', ...points)
  }
  const before = info.length + tracks.length
  // The cues stand before the clusters, so their own length shifts the positions they name. With
  // numbers of fixed width that length is the same for any start: the inner call measures it, the
  // outer one writes the real positions.
  const cues = cuesAfter(before + cuesAfter(0).length)
  const head: [id: string, value: Content][] = [
    ['4286', 1],
    ['42f7', 1],
    ['42f2', 4],
    ['42f3', 8],
    ['4282', 'webm'],
    ['4287', 4],
    ['4285', 2],
  ]
  return Buffer.concat([
    element('1a45dfa3', ...head.map(([id, value]) => element(id, value))),
    element('18538067', info, tracks, cues, ...clusters),
  ])
}
