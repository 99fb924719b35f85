/*
 * Tests the Transit codec against itself and against the transit-js library. Generated values go
 * through our writer into both readers, and through the library's writer into our reader, and must
 * come out strictly equal. Fixed examples then cover the overflow of the key codes, texts that
 * must be refused and values that can't be written. The fixed seed makes each run try the same
 * values.
 */
import fc from 'fast-check'
import transit from 'transit-js'
import { describe, expect, test } from 'vitest'
import { decode, encode, TransitError } from './transit'

const text = fc.oneof(fc.string(), fc.constantFrom('^ ', '^0', '~#set', '~:word', '~', '`', '^', "~#'", 'paragraphs'))
/**
 * Adding 0 turns -0 into 0: JSON writes both as 0, and `toStrictEqual` tells them apart. The key
 * `__proto__` is left out because the writer refuses it.
 */
const { value } = fc.letrec((tie) => ({
  value: fc.oneof(
    { depthSize: 'small' },
    text,
    fc.integer(),
    fc.double({ noNaN: true, noDefaultInfinity: true }).map((number) => number + 0),
    fc.boolean(),
    fc.constant(undefined),
    fc.array(tie('value')),
    fc.uniqueArray(text).map((items) => new Set(items)),
    fc.constant(new Set(['\n', '', '^0'])),
    fc.dictionary(
      text.filter((key) => key !== '__proto__'),
      tie('value'),
      { noNullPrototype: true },
    ),
  ),
}))

/** The library's own sets lose texts that share a hash ("\n", "" and "^0"), so it gets ours. */
const foreignReader = transit.reader('json', { handlers: { set: (items: unknown[]) => new Set(items) } })
const foreignWriter = transit.writer('json', {
  handlers: transit.map([
    Set,
    transit.makeWriteHandler({
      tag: () => 'set',
      rep: (items: Set<unknown>) => transit.tagged('array', [...items]),
      stringRep: () => null,
    }),
  ]),
})

/**
 * Brings what the library has read into our form: its maps become plain objects, and null becomes
 * undefined, since that is how undefined travels.
 */
const plain = (item: unknown): unknown => {
  if (item === null) return undefined
  if (Array.isArray(item)) return item.map(plain)
  if (item instanceof Set) return new Set([...item].map(plain))
  if (!transit.isMap(item)) return item
  const entries = [...(item as Map<string, unknown>).entries()]
  return Object.fromEntries(entries.map(([key, inner]) => [key, plain(inner)]))
}

describe('the codec', () => {
  test('gives back every value, and any Transit reader understands it', () => {
    fc.assert(
      fc.property(value, (original) => {
        const written = encode(original)
        expect(decode(written)).toStrictEqual(original)
        expect(plain(foreignReader.read(written))).toStrictEqual(original)
      }),
      { numRuns: 1000, seed: 1 },
    )
  })

  test('reads what any Transit writer writes', () => {
    const foreign = (item: unknown): unknown => {
      if (item === undefined) return null
      if (Array.isArray(item)) return item.map(foreign)
      // Generated sets hold only texts, so their items need no conversion.
      if (item instanceof Set) return item
      if (typeof item === 'object') {
        return transit.map(Object.entries(item as object).flatMap(([key, inner]) => [key, foreign(inner)]))
      }
      return item
    }
    fc.assert(
      fc.property(value, (original) => {
        expect(decode(foreignWriter.write(foreign(original)))).toStrictEqual(original)
      }),
      { numRuns: 1000, seed: 1 },
    )
  })

  // There are 44 × 44 = 1936 codes, so `paragraph-1936` empties the writer's table and takes `^0`
  // again. The reader has to empty its own at the same count, or later codes would stand for other
  // keys.
  test('keeps more different keys apart than its short codes can count', () => {
    const rounds = Array.from({ length: 3 }, () =>
      Object.fromEntries(Array.from({ length: 2500 }, (_, i) => [`paragraph-${i}`, i])),
    )
    const written = encode(rounds)
    expect(decode(written)).toStrictEqual(rounds)
    expect(plain(foreignReader.read(written))).toStrictEqual(rounds)
  })

  // The last text is nested too deep for the stack. `decode` has no depth limit by default, so it
  // must turn the overflow into a `TransitError`. `%.40s` keeps the test's title short.
  test.each([
    ['["^ ","__proto__",["^ ","admin",true]]'],
    ['["^ ","lonely"]'],
    ['["~#date",1]'],
    ['["~:keyword"]'],
    ['["^0",1]'],
    ['{"plain":1}'],
    ['no json'],
    [`${'['.repeat(100_000)}${']'.repeat(100_000)}`],
  ])('refuses %.40s', (written) => {
    expect(() => decode(written)).toThrow(TransitError)
  })

  // Each value sits inside a map, so the refusal has to come through from a nested `write`.
  test.each([null, Number.NaN, new Date(0), () => 1, 1n])('does not write %s', (original) => {
    expect(() => encode({ original })).toThrow(TransitError)
  })
})
