import { StringDecoder } from 'node:string_decoder'
import {
  decode,
  decodeFromOutside,
  deepestFromOutside,
  encode,
  mapMark,
  mostFromOutside,
  setTag,
  TransitError,
  TransitReader,
  TransitWriter,
} from '#protocol'
import { inPieces, type Pace } from './pace'

// The codec for whole documents: the same texts and the same values, written and read in pieces, so that nobody has to
// wait for somebody else's long script.

/** Letters that are read, and values that are written, in a few milliseconds. */
const shortText = 100_000
const fewValues = 2000
/** Letters and values that are worked off at once. */
const textPiece = 30_000
const valuePiece = 200
/** Letters that take as long to write as a value beside them. */
const lettersOfValue = 50

const [quote, comma, opening, closing, backslash] = [34, 44, 91, 93, 92]

/** Where a text in quotes ends that begins at `start`. */
function endOfText(json: string, start: number): number {
  for (let end = json.indexOf('"', start + 1); end > 0; end = json.indexOf('"', end + 1)) {
    let before = end
    while (json.charCodeAt(before - 1) === backslash) before -= 1
    if ((end - before) % 2 === 0) return end
  }
  throw new TransitError('Not a JSON text')
}

/** A list that isn't closed yet. What stands from `rest` on isn't parsed, but only scanned. */
interface OpenList {
  start: number
  rest: number
  items: unknown[]
}

const notJson = () => new TransitError('Not a JSON text')

/** Parses lists of lists; the long ones among them are remembered in `long`. */
class LongJson {
  readonly long = new Set<unknown>()
  private readonly open: OpenList[] = []

  constructor(
    private readonly json: string,
    private readonly pace: Pace,
  ) {}

  /** Parses what stands between the last parsed item and `end`: whole items, each behind a comma but the very first. */
  private take(list: OpenList, end: number): void {
    let part = this.json.slice(list.rest, end).trim()
    list.rest = end
    if (part === '') return
    if (list.items.length > 0) {
      if (!part.startsWith(',')) throw notJson()
      part = part.slice(1)
    }
    const items = JSON.parse(`[${part}]`) as unknown[]
    if (items.length === 0) throw notJson()
    for (const item of items) list.items.push(item)
  }

  /** The same in front of a long item; the comma between the two belongs to that. */
  private takeBefore(list: OpenList, start: number): void {
    const part = this.json.slice(list.rest, start)
    const before = part.trim()
    if (before.length > 1 || list.items.length > 0) {
      if (!before.endsWith(',')) throw notJson()
      this.take(list, list.rest + part.lastIndexOf(','))
    } else if (before !== '') throw notJson()
  }

  /** Answers the outermost list when it is complete. */
  private close(end: number): unknown[] | undefined {
    const list = this.open.pop()
    if (!list) throw notJson()
    const outer = this.open.at(-1)
    if (outer && list.items.length === 0) return undefined
    this.take(list, end)
    this.long.add(list.items)
    if (!outer) return list.items
    this.takeBefore(outer, list.start)
    outer.items.push(list.items)
    outer.rest = end + 1
  }

  async parse(fromOutside: boolean): Promise<unknown> {
    const { json, open, pace } = this
    const left = fromOutside ? { ...mostFromOutside } : undefined
    let look = 0
    for (let at = 0; at < json.length; at++) {
      const code = json.charCodeAt(at)
      if (code === quote) at = endOfText(json, at)
      else if (code === opening) {
        open.push({ start: at, rest: at + 1, items: [] })
        if (left && --left.lists < 0) throw new TransitError('Too many values')
      } else if (code === closing) {
        const whole = this.close(at)
        if (whole && json.slice(at + 1).trim() === '') return whole
        if (whole) break
      } else if (code === comma) {
        const list = open.at(-1)
        if (list && at - list.rest > textPiece) this.take(list, at)
        if (left && --left.values < 0) throw new TransitError('Too many values')
      }
      if (at < look) continue
      if (pace.isOver) await pace.rest()
      look = at + textPiece
    }
    throw notJson()
  }
}

class LongReader extends TransitReader {
  constructor(
    deepest: number,
    private readonly long: ReadonlySet<unknown>,
    private readonly pace: Pace,
  ) {
    super(deepest)
  }

  async readLong(value: unknown): Promise<unknown> {
    if (!this.long.has(value)) return this.read(value)
    const items = value as unknown[]
    this.enter()
    const read = items[0] === mapMark ? await this.readLongMap(items) : await this.readLongList(items)
    this.depth--
    return read
  }

  private async readLongList(items: unknown[]): Promise<unknown> {
    const tag = this.readTag(items)
    if (tag !== undefined && tag !== setTag) return this.readLong(items[1])
    const list: unknown[] = []
    for (const item of tag === setTag ? (items[1] as unknown[]) : items) {
      list.push(this.long.has(item) ? await this.readLong(item) : this.read(item))
      if (list.length % valuePiece === 0 && this.pace.isOver) await this.pace.rest()
    }
    return tag === setTag ? new Set(list) : list
  }

  private async readLongMap(items: unknown[]): Promise<unknown> {
    const map: Record<string, unknown> = {}
    for (let i = 1; i < items.length; i += 2) {
      const key = this.readKey(items, i)
      const item = items[i + 1]
      map[key] = this.long.has(item) ? await this.readLong(item) : this.read(item)
      if (i % valuePiece === 1 && this.pace.isOver) await this.pace.rest()
    }
    return map
  }
}

/** Whether a text that `decode` reads, or `decodeFromOutside`, would keep others waiting. */
export const isLongText = (text: { length: number }) => text.length > shortText

async function textOf(bytes: Buffer, pace: Pace): Promise<string> {
  const decoder = new StringDecoder()
  const parts: string[] = []
  for (let at = 0; at < bytes.length; at += textPiece) {
    parts.push(decoder.write(bytes.subarray(at, at + textPiece)))
    if (pace.isOver) await pace.rest()
  }
  return parts.join('') + decoder.end()
}

export async function decodeLong(written: string | Buffer, fromOutside = false): Promise<unknown> {
  if (!isLongText(written)) return fromOutside ? decodeFromOutside(String(written)) : decode(String(written))
  return inPieces(async (pace) => {
    const json = new LongJson(typeof written === 'string' ? written : await textOf(written, pace), pace)
    try {
      const parsed = await json.parse(fromOutside)
      const deepest = fromOutside ? deepestFromOutside : Number.POSITIVE_INFINITY
      return await new LongReader(deepest, json.long, pace).readLong(parsed)
    } catch (error) {
      throw error instanceof SyntaxError || error instanceof RangeError ? notJson() : error
    }
  })
}

/** How many of so many values would be left if this one were written with all that it holds; negative when it is long. */
function roomBeside(value: unknown, room: number): number {
  let left = room - 1
  if (typeof value === 'string') return left - Math.floor(value.length / lettersOfValue)
  if (typeof value !== 'object' || value === null) return left
  if (Array.isArray(value)) {
    for (let i = 0; i < value.length && left >= 0; i++) left = roomBeside(value[i], left)
  } else if (value instanceof Set) left -= value.size
  else
    for (const key in value) {
      left = roomBeside((value as Record<string, unknown>)[key], left)
      if (left < 0) break
    }
  return left
}

/** Whether writing this value would keep others waiting. */
export const isLong = (value: unknown) => roomBeside(value, fewValues) < 0

class LongWriter extends TransitWriter {
  /** Pieces of the text, each complete but for the brackets around it. */
  readonly parts: string[] = []
  private waiting: unknown[] = []
  private room = fewValues
  private isFirst = true

  constructor(private readonly pace: Pace) {
    super()
  }

  private put(text: string): void {
    this.parts.push(this.isFirst ? text : `,${text}`)
    this.isFirst = false
  }

  private flush(): void {
    if (this.waiting.length > 0) this.put(JSON.stringify(this.waiting).slice(1, -1))
    this.waiting = []
    this.room = fewValues
  }

  private begin(): void {
    this.flush()
    this.put('[')
    this.isFirst = true
  }

  private end(): void {
    this.flush()
    this.parts.push(']')
    this.isFirst = false
  }

  private async add(value: unknown): Promise<void> {
    const left = roomBeside(value, fewValues)
    if (left < 0 && typeof value === 'object') await this.addLong(value as object)
    else {
      this.waiting.push(this.write(value))
      this.room -= fewValues - left
    }
    if (this.room > 0) return
    this.flush()
    if (this.pace.isOver) await this.pace.rest()
  }

  async addLong(value: object): Promise<void> {
    this.begin()
    if (Array.isArray(value)) for (const item of value) await this.add(item)
    else if (value instanceof Set) {
      this.waiting.push(this.cached(setTag))
      this.begin()
      for (const item of value) await this.add(item)
      this.end()
    } else {
      this.waiting.push(mapMark)
      for (const key of Object.keys(value)) {
        this.waiting.push(this.writeKey(key))
        await this.add((value as Record<string, unknown>)[key])
      }
    }
    this.end()
  }
}

/** What `encode` answers, as bytes. The value must not change meanwhile. */
export async function encodeLong(value: unknown): Promise<Buffer> {
  if (!isLong(value) || typeof value !== 'object') return Buffer.from(encode(value))
  return inPieces(async (pace) => {
    const writer = new LongWriter(pace)
    await writer.addLong(value!)
    const parts: Buffer[] = []
    for (const part of writer.parts) {
      parts.push(Buffer.from(part))
      if (pace.isOver) await pace.rest()
    }
    return Buffer.concat(parts)
  })
}
