/**
 * The one form in which the programs write to each other: Transit JSON, cut down to plain objects, arrays, sets,
 * texts, finite numbers and booleans. `undefined` travels as Transit's null, so that "no value any more" arrives.
 */
export const transitType = 'application/transit+json'

/** A text that is not Transit, or holds what we never write. */
export class TransitError extends Error {}

export const mapMark = '^ '
export const setTag = '~#set'
const quoteTag = "~#'"
const cacheDigits = 44
const cacheLimit = cacheDigits * cacheDigits
const firstDigit = 48
const tilde = 126
const caret = 94
const backquote = 96

/** Longer keys and tags are written once; after that a short code stands for them. */
const isCached = (written: string) => written.length > 3

const cacheCode = (index: number) =>
  index < cacheDigits
    ? `^${String.fromCharCode(index + firstDigit)}`
    : `^${String.fromCharCode(Math.floor(index / cacheDigits) + firstDigit, (index % cacheDigits) + firstDigit)}`

const cacheIndex = (code: string) =>
  code.length === 2
    ? code.charCodeAt(1) - firstDigit
    : (code.charCodeAt(1) - firstDigit) * cacheDigits + code.charCodeAt(2) - firstDigit

/** Texts that begin like a sign of Transit's own get one more "~" in front. */
function escaped(text: string): string {
  const first = text.charCodeAt(0)
  return first === tilde || first === caret || first === backquote ? `~${text}` : text
}

export class TransitWriter {
  private codes = new Map<string, string>()

  protected cached(text: string): string {
    if (!isCached(text)) return text
    const code = this.codes.get(text)
    if (code !== undefined) return code
    if (this.codes.size === cacheLimit) this.codes.clear()
    this.codes.set(text, cacheCode(this.codes.size))
    return text
  }

  write(value: unknown): unknown {
    switch (typeof value) {
      case 'string':
        return escaped(value)
      case 'boolean':
        return value
      case 'undefined':
        return null
      case 'number':
        if (Number.isFinite(value)) return value
        break
      case 'object':
        if (value === null) break
        if (Array.isArray(value)) {
          const items = new Array<unknown>(value.length)
          for (let i = 0; i < value.length; i++) items[i] = this.write(value[i])
          return items
        }
        if (value instanceof Set) {
          const tag = this.cached(setTag)
          return [tag, Array.from(value, (item) => this.write(item))]
        }
        return this.writeMap(value)
    }
    throw new TransitError(`Can't write ${value === null ? 'null' : `a ${typeof value}`}`)
  }

  private writeMap(value: object): unknown[] {
    const prototype = Object.getPrototypeOf(value)
    if (prototype !== Object.prototype && prototype !== null) {
      throw new TransitError(`Can't write a ${value.constructor?.name ?? 'foreign object'}`)
    }
    const items: unknown[] = [mapMark]
    for (const key of Object.keys(value)) {
      items.push(this.writeKey(key), this.write((value as Record<string, unknown>)[key]))
    }
    return items
  }

  protected writeKey(key: string): string {
    if (key === '__proto__') throw new TransitError('A map with a forbidden key')
    return this.cached(escaped(key))
  }
}

export class TransitReader {
  private cache: string[] = []
  protected depth = 0

  constructor(private readonly deepest: number) {}

  /** A key or tag: puts back what a code stands for, and keeps count like the writer. */
  private uncached(text: string): string {
    if (text.charCodeAt(0) === caret && text !== mapMark) {
      const known = this.cache[cacheIndex(text)]
      if (known === undefined) throw new TransitError('A short code without its text')
      return known
    }
    if (isCached(text)) {
      if (this.cache.length === cacheLimit) this.cache = []
      this.cache.push(text)
    }
    return text
  }

  private unescaped(text: string): string | undefined {
    if (text.charCodeAt(0) !== tilde) return text
    const second = text.charCodeAt(1)
    if (second === tilde || second === caret || second === backquote) return text.slice(1)
    if (text === '~_') return undefined
    throw new TransitError(`Unknown kind of value "${text.slice(0, 2)}"`)
  }

  read(value: unknown): unknown {
    if (typeof value === 'string') return this.unescaped(value)
    if (Array.isArray(value)) {
      this.enter()
      const read = this.readArray(value)
      this.depth--
      return read
    }
    if (value === null) return undefined
    if (typeof value === 'object') throw new TransitError('A plain JSON object')
    return value
  }

  protected enter(): void {
    if (++this.depth > this.deepest) throw new TransitError('Nested too deep')
  }

  /** What the second item of a list is, if the first one says so. */
  protected readTag(items: unknown[]): string | undefined {
    const first = items[0]
    if (typeof first !== 'string' || items.length !== 2) return undefined
    const code = first.charCodeAt(0)
    if (code !== caret && (code !== tilde || first.charCodeAt(1) !== 35)) return undefined
    const tag = this.uncached(first)
    if (tag === quoteTag || (tag === setTag && Array.isArray(items[1]))) return tag
    throw new TransitError(`Unknown tag "${tag}"`)
  }

  private readArray(items: unknown[]): unknown {
    if (items[0] === mapMark) return this.readMap(items)
    const tag = this.readTag(items)
    if (tag === setTag) return new Set((items[1] as unknown[]).map((item) => this.read(item)))
    if (tag === quoteTag) return this.read(items[1])
    const list = new Array<unknown>(items.length)
    for (let i = 0; i < items.length; i++) list[i] = this.read(items[i])
    return list
  }

  private readMap(items: unknown[]): Record<string, unknown> {
    const map: Record<string, unknown> = {}
    for (let i = 1; i < items.length; i += 2) {
      const key = this.readKey(items, i)
      map[key] = this.read(items[i + 1])
    }
    return map
  }

  protected readKey(items: unknown[], at: number): string {
    const written = items[at]
    if (typeof written !== 'string' || at + 1 === items.length) throw new TransitError('A map with a broken key')
    const key = this.unescaped(this.uncached(written))
    // Assigning this key would replace the object's prototype.
    if (key === undefined || key === '__proto__') throw new TransitError('A map with a forbidden key')
    return key
  }
}

export function encode(value: unknown): string {
  const written = new TransitWriter().write(value)
  return JSON.stringify(typeof written === 'object' && written !== null ? written : [quoteTag, written])
}

/** What `encode` was given. Throws a `TransitError` for any other text: the caller checks the shape of the result. */
export function decode(text: string, deepest = Number.POSITIVE_INFINITY): unknown {
  let json: unknown
  try {
    json = JSON.parse(text)
  } catch {
    throw new TransitError('Not a JSON text')
  }
  try {
    return new TransitReader(deepest).read(json)
  } catch (error) {
    if (error instanceof RangeError) throw new TransitError('Nested too deep')
    throw error
  }
}

/**
 * As deep as a text from outside may be nested. Whatever is kept of it stands deeper in the answers of later, and those
 * must still be readable.
 */
export const deepestFromOutside = 100
/** Texts are read fast, however long; lists and values take their time. No message of the page comes near these. */
export const mostFromOutside = { lists: 150_000, values: 1_000_000 }

function hasMore(text: string, sign: string, most: number): boolean {
  let count = 0
  for (let at = text.indexOf(sign); at >= 0; at = text.indexOf(sign, at + 1)) if (++count > most) return true
  return false
}

/** The same for what strangers may have written: it can't take long, whatever it is. */
export function decodeFromOutside(text: string): unknown {
  const { lists, values } = mostFromOutside
  if (hasMore(text, '[', lists) || hasMore(text, ',', values)) throw new TransitError('Too many values')
  return decode(text, deepestFromOutside)
}
