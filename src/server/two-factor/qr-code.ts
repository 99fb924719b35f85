/** Rows of dark and light squares. */
export type Squares = boolean[][]

/**
 * The sizes in use, at the level that outlasts 15 % of damage: how many blocks the text is cut into, how many bytes of
 * redundancy each of them gets, and where the small aiming squares lie.
 */
const sizes = [
  { blocks: 1, redundancy: 10, aims: [] },
  { blocks: 1, redundancy: 16, aims: [6, 18] },
  { blocks: 1, redundancy: 26, aims: [6, 22] },
  { blocks: 2, redundancy: 18, aims: [6, 26] },
  { blocks: 2, redundancy: 24, aims: [6, 30] },
  { blocks: 4, redundancy: 16, aims: [6, 34] },
  { blocks: 4, redundancy: 18, aims: [6, 22, 38] },
  { blocks: 4, redundancy: 22, aims: [6, 24, 42] },
  { blocks: 5, redundancy: 22, aims: [6, 26, 46] },
  { blocks: 5, redundancy: 26, aims: [6, 28, 50] },
]

/** Products in the field of 256 elements that the redundancy is calculated in. */
function times(x: number, y: number): number {
  let product = 0
  for (let bit = 7; bit >= 0; bit--) {
    product = (product << 1) ^ ((product >>> 7) * 0x11d)
    product ^= ((y >>> bit) & 1) * x
  }
  return product
}

function divisor(degree: number): number[] {
  const result = [...Array<number>(degree - 1).fill(0), 1]
  let root = 1
  for (let step = 0; step < degree; step++) {
    for (let at = 0; at < degree; at++) result[at] = times(result[at]!, root) ^ (result[at + 1] ?? 0)
    root = times(root, 2)
  }
  return result
}

function redundancyOf(data: readonly number[], by: readonly number[]): number[] {
  let rest = by.map(() => 0)
  for (const byte of data) {
    const factor = byte ^ rest[0]!
    rest = [...rest.slice(1), 0].map((value, at) => value ^ times(by[at]!, factor))
  }
  return rest
}

const bitsOf = (value: number, length: number) => Array.from({ length }, (_, at) => (value >>> (length - 1 - at)) & 1)

/** A number followed by the rest of its division, which tells readers when it is damaged. */
function withCheck(value: number, length: number, generator: number): number {
  let rest = value
  for (let step = 0; step < length; step++) rest = (rest << 1) ^ ((rest >>> (length - 1)) * generator)
  return (value << length) | rest
}

/** The marks that readers find a code by. What they leave free, the text fills. */
function frame(version: number): (boolean | undefined)[][] {
  const width = version * 4 + 17
  const squares = Array.from({ length: width }, () => Array<boolean | undefined>(width).fill(undefined))
  const put = (x: number, y: number, dark: boolean) => {
    if (x >= 0 && y >= 0 && x < width && y < width) squares[y]![x] = dark
  }
  for (let at = 0; at < width; at++) {
    put(6, at, at % 2 === 0)
    put(at, 6, at % 2 === 0)
  }
  const rings = (x: number, y: number, reach: number, light: readonly number[]) => {
    for (let dy = -reach; dy <= reach; dy++)
      for (let dx = -reach; dx <= reach; dx++)
        put(x + dx, y + dy, !light.includes(Math.max(Math.abs(dx), Math.abs(dy))))
  }
  const { aims } = sizes[version - 1]!
  const last = width - 7
  for (const x of aims)
    for (const y of aims) if (!((x === 6 && (y === 6 || y === last)) || (x === last && y === 6))) rings(x, y, 2, [1])
  for (const [x, y] of [
    [3, 3],
    [width - 4, 3],
    [3, width - 4],
  ] as const)
    rings(x, y, 4, [2, 4])
  if (version >= 7) {
    const bits = bitsOf(withCheck(version, 12, 0x1f25), 18).reverse()
    bits.forEach((bit, at) => {
      const [near, far] = [Math.floor(at / 3), width - 11 + (at % 3)]
      put(near, far, bit === 1)
      put(far, near, bit === 1)
    })
  }
  nameMask(squares, 0)
  return squares
}

/** Beside the large squares stands which mask lies over the text. */
function nameMask(squares: (boolean | undefined)[][], mask: number): void {
  const width = squares.length
  const bits = bitsOf(withCheck(mask, 10, 0x537) ^ 0x5412, 15).reverse()
  const along = [0, 1, 2, 3, 4, 5, 7, 8, width - 7, width - 6, width - 5, width - 4, width - 3, width - 2, width - 1]
  const across = [...Array.from({ length: 8 }, (_, at) => width - 1 - at), 7, 5, 4, 3, 2, 1, 0]
  bits.forEach((bit, at) => {
    squares[along[at]!]![8] = bit === 1
    squares[8]![across[at]!] = bit === 1
  })
  squares[width - 8]![8] = true
}

const masks: ((x: number, y: number) => boolean)[] = [
  (x, y) => (x + y) % 2 === 0,
  (_x, y) => y % 2 === 0,
  (x) => x % 3 === 0,
  (x, y) => (x + y) % 3 === 0,
  (x, y) => (Math.floor(x / 3) + Math.floor(y / 2)) % 2 === 0,
  (x, y) => ((x * y) % 2) + ((x * y) % 3) === 0,
  (x, y) => (((x * y) % 2) + ((x * y) % 3)) % 2 === 0,
  (x, y) => (((x + y) % 2) + ((x * y) % 3)) % 2 === 0,
]

/** How much there is to irritate a reader: long runs, blocks, false marks, too much of one shade. */
function irritation(squares: Squares): number {
  const rows = squares.map((row) => row.map(Number).join(''))
  const columns = squares.map((_, x) => squares.map((row) => Number(row[x])).join(''))
  const lines = [...rows, ...columns]
  const runs = lines.flatMap((line) => line.match(/0{5,}|1{5,}/g) ?? []).reduce((sum, run) => sum + run.length - 2, 0)
  const falseMarks = lines.flatMap((line) => line.match(/(?=10111010000|00001011101)/g) ?? []).length
  let blocks = 0
  for (let y = 1; y < rows.length; y++)
    for (let x = 1; x < rows.length; x++) {
      const four = rows[y - 1]!.slice(x - 1, x + 1) + rows[y]!.slice(x - 1, x + 1)
      if (four === '0000' || four === '1111') blocks++
    }
  const dark = squares.flat().filter(Boolean).length / squares.length ** 2
  return runs + 3 * blocks + 40 * falseMarks + 10 * Math.floor(Math.abs(dark - 0.5) * 20)
}

/** The text's bytes with their redundancy, the blocks threaded into each other. */
function codeBytes(text: Buffer, version: number, capacity: number): number[] {
  const { blocks, redundancy } = sizes[version - 1]!
  const room = capacity - blocks * redundancy
  const bits = [...bitsOf(0b0100, 4), ...bitsOf(text.length, version < 10 ? 8 : 16)]
  for (const byte of text) bits.push(...bitsOf(byte, 8))
  bits.push(...Array<number>(Math.min(4, room * 8 - bits.length)).fill(0))
  while (bits.length % 8 !== 0) bits.push(0)
  const data = Array.from({ length: bits.length / 8 }, (_, at) =>
    bits.slice(at * 8, at * 8 + 8).reduce((byte, bit) => byte * 2 + bit, 0),
  )
  for (let filler = 0xec; data.length < room; filler ^= 0xec ^ 0x11) data.push(filler)

  const by = divisor(redundancy)
  const shorter = blocks - (room % blocks)
  const length = Math.floor(room / blocks)
  let from = 0
  const parts = Array.from({ length: blocks }, (_, at) => {
    const part = data.slice(from, (from += at < shorter ? length : length + 1))
    return { part, check: redundancyOf(part, by) }
  })
  const threaded = (pieces: number[][]) =>
    Array.from({ length: Math.max(...pieces.map((piece) => piece.length)) }, (_, at) =>
      pieces.flatMap((piece) => piece[at] ?? []),
    ).flat()
  return [...threaded(parts.map(({ part }) => part)), ...threaded(parts.map(({ check }) => check))]
}

/** A text as a QR code; up to 200 bytes fit. */
export function qrCode(text: string): Squares {
  const bytes = Buffer.from(text)
  for (let version = 1; version <= sizes.length; version++) {
    const fixed = frame(version)
    const capacity = Math.floor(fixed.flat().filter((square) => square === undefined).length / 8)
    const { blocks, redundancy } = sizes[version - 1]!
    if (bytes.length + (version < 10 ? 2 : 3) > capacity - blocks * redundancy) continue
    const bits = codeBytes(bytes, version, capacity).flatMap((byte) => bitsOf(byte, 8))
    const masked = masks.map((mask, number) => fill(fixed, bits, mask, number))
    return masked.reduce((best, other) => (irritation(other) < irritation(best) ? other : best))
  }
  throw new RangeError('the text is too long for a code')
}

/** Lays the bits into the free squares: in columns of two from the right, up and down in turns. */
function fill(
  fixed: (boolean | undefined)[][],
  bits: readonly number[],
  mask: (typeof masks)[number],
  number: number,
): Squares {
  const width = fixed.length
  const squares = fixed.map((row) => [...row])
  let next = 0
  for (let right = width - 1; right >= 1; right -= 2) {
    if (right === 6) right = 5
    const upwards = ((right + 1) & 2) === 0
    for (let step = 0; step < width; step++)
      for (const x of [right, right - 1]) {
        const y = upwards ? width - 1 - step : step
        if (fixed[y]![x] === undefined) squares[y]![x] = (bits[next++] === 1) !== mask(x, y)
      }
  }
  nameMask(squares, number)
  return squares as Squares
}
