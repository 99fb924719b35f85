/*
 * Holds the codec that works in pieces against `encode` and `decode`, which do it in one go.
 * Random values are blown up until they count as long, and both ways must agree on them; then long
 * texts with one mistake each, or too much in them, have to be refused.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { decode, encode } from '#protocol'
import { decodeLong, encodeLong } from './long-transit'

/**
 * Among the random texts are some that look like marks of the format or like JSON's own
 * punctuation. They have to come back as plain text and must not mislead the search for brackets,
 * commas and closing quotes.
 */
const text = fc.oneof(fc.string(), fc.constantFrom('^ ', '^0', '~#set', '"', '\\', '\\"', '],[', ',', 'paragraphs'))
/**
 * `__proto__` is no key here, since assigning it to a plain object would set the prototype instead
 * of adding an entry.
 */
const { value } = fc.letrec((tie) => ({
  value: fc.oneof(
    { depthSize: 'small' },
    text,
    fc.integer(),
    fc.constant(undefined),
    fc.array(tie('value')),
    fc.uniqueArray(text).map((items) => new Set(items)),
    fc.dictionary(
      text.filter((key) => key !== '__proto__'),
      tie('value'),
      { noNullPrototype: true },
    ),
  ),
}))

const repeated = (item: unknown, count: number) => Array.from({ length: count }, () => item)

/** The same value in large numbers, at every depth and in every kind of container. */
const longOnes = (item: unknown): unknown[] => [
  repeated([item, 'x'.repeat(100)], 3000),
  { a: item, many: { deep: repeated({ item, text: 'x'.repeat(100) }, 3000) }, z: item },
  {
    ...Object.fromEntries(repeated(item, 3000).map((each, index) => [`key${index}${'x'.repeat(40)}`, each])),
    z: [item],
  },
  [item, new Set(Array.from({ length: 5000 }, (_, index) => `~${index}${'x'.repeat(40)}`)), item],
]

test('what is written and read in pieces is the same as in one go', async () => {
  // The fixed seed makes each run try the same values.
  await fc.assert(
    fc.asyncProperty(value, async (item) => {
      for (const long of longOnes(item)) {
        const bytes = await encodeLong(long)
        const written = String(bytes)
        // Comparing first and expecting `true` keeps two huge texts out of the message when this
        // fails.
        expect(written === encode(long)).toBe(true)
        expect(encode(await decodeLong(bytes, true)) === written).toBe(true)
        // Space around the outermost brackets is valid JSON, so the scanner has to accept it. This
        // round also passes a string, where the one above passes bytes.
        const spaced = written.replace(/^\[/, ' [ ').replace(/\]$/, ' ] ')
        expect(encode(await decodeLong(spaced)) === encode(decode(spaced))).toBe(true)
      }
    }),
    { numRuns: 8, seed: 1 },
  )
})

/**
 * One filler is longer than the 30,000 letters after which a comma has the list parsed so far, and
 * three exceed the 100,000 up to which a text goes to the ordinary decoder. So the mistakes meet
 * the reader in pieces.
 */
const filler = `"${'x'.repeat(40_000)}"`
const long = `[${filler},${filler},${filler}]`

test.each([
  ['a bracket too few', `[${long},1`],
  ['a bracket too many', `[${long},1]]`],
  ['no comma in front of a long list', `[1 ${long}]`],
  ['no comma behind it', `[${long} 1]`],
  ['two commas', `[${filler},${filler},,${filler}]`],
  ['a comma at the end', `[${long},]`],
  ['a comma at the start', `[,${long}]`],
  ['a text without its end', `[${long},"x]`],
  ['a plain JSON object', `[${long},{"a":1}]`],
  ['an unknown tag', `["~#date",${long}]`],
  ['more lists than any message has', `[${'[],'.repeat(200_000)}1]`],
  ['lists in lists in lists', `${'['.repeat(140_000)}${']'.repeat(140_000)}`],
])('a long text with %s is refused', async (_, written) => {
  // `true` turns on the limits for texts from outside. The case with 200,000 empty lists needs
  // them, being valid JSON otherwise.
  await expect(decodeLong(written, true)).rejects.toThrow()
})
