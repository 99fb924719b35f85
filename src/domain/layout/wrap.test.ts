/*
 * Checks the two steps of typewriter wrapping: splitWords cuts a text where lines may end, and
 * wrapText fills lines with those pieces. Fixed rows pin down single rules, then random texts
 * check what must hold whatever is typed.
 */
import fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { splitWords, wrapText } from './wrap'

describe('a line may end', () => {
  // Pieces keep the blanks or hyphens behind them, so joined they give the text again.
  test.each([
    ['behind a hyphen', 'well-known fact', ['well-', 'known ', 'fact']],
    ['behind a dash made of hyphens', 'wait--what', ['wait--', 'what']],
    ['between two symbols', '★★ stars', ['★', '★ ', 'stars']],
    ['not between a symbol and its word', 'a ★star', ['a ', '★star']],
    ['not inside a picture made of several', '👩‍👧 👋🏽👋🏽', ['👩‍👧 ', '👋🏽', '👋🏽']],
    ['behind an ideograph, but not before a full stop', '日本。語', ['日', '本。', '語']],
    ['nor behind an opening bracket', '日「本」', ['日', '「本」']],
    ['behind blanks in front of everything', '  in', ['  ', 'in']],
    ['nowhere in an empty text', '', ['']],
  ])('%s', (_, text, words) => expect(splitWords(text)).toEqual(words))
})

describe('lines of a typewriter', () => {
  // After the text come width and first indent, which is taken off the first line only: 8 with -1
  // leaves room for 9. Three emoji count 3 × 1.667, rounded to 5, so with a blank and "ab" they
  // need 8 and break at 7.
  test.each([
    ['blanks at the end take no room', 'one two  three', 7, 0, ['one two  ', 'three']],
    ['a first line that hangs out holds more', '(a b c d)', 8, -1, ['(a b c d)']],
    ['a first line that is set in holds less', 'one two', 7, 1, ['one ', 'two']],
    ['three emoji are as wide as five letters', '😀😀😀 ab', 7, 0, ['😀😀😀 ', 'ab']],
    ['a family is one of them', '👨‍👩‍👧‍👦🇳🇴 abc', 7, 0, ['👨‍👩‍👧‍👦🇳🇴 abc']],
    ['accents take no room', 'e\u0301te\u0301 n\u0303u', 6, 0, ['e\u0301te\u0301 n\u0303u']],
    ['vowels that stand beside their letter do', 'का का', 4, 0, ['का ', 'का']],
    ['ideographs are as wide as two letters', '日本語ab', 8, 0, ['日本語ab']],
    ['and need no blanks to be broken', '日本語日本語', 7, 0, ['日本語', '日本語']],
    ['a dash stays with its word as far as it fits', 'it was--no', 7, 0, ['it was-', '-no']],
    [
      'a word that is too long has a line alone',
      'see https://example.org/a now',
      8,
      0,
      ['see ', 'https://example.org/a ', 'now'],
    ],
    ['and leaves none empty before it', 'https://example.org/a now', 8, 0, ['https://example.org/a ', 'now']],
    ['a line feed ends a line', 'a\nb c', 3, 0, ['a\n', 'b c']],
  ])('%s', (_, text, width, firstIndent, lines) => expect(wrapText(text, width, firstIndent)).toEqual(lines))

  test('hold the whole text, and nothing wider than the page but single words', () => {
    const text = fc.string({ unit: fc.constantFrom('a', 'b', ' ', '-', '.', '★', '😀', 'é', '\n'), maxLength: 60 })
    fc.assert(
      fc.property(text, fc.integer({ min: 1, max: 20 }), (typed, width) => {
        const lines = wrapText(typed, width)
        // Blanks and line feeds must stay on their lines, or offsets into the text would shift.
        expect(lines.join('')).toBe(typed)
        // Trailing blanks don't count. An emoji counts as one here but as 1.667 in wrapText, so
        // this check is the looser one.
        for (const line of lines)
          if ([...line.trimEnd()].length > width) expect(splitWords(line.trim()).length).toBeLessThan(3)
      }),
      { seed: 1 },
    )
  })
})
