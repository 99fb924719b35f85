/*
 * Checks the reader and the writer of inline marks, first each by itself and then against each
 * other. Tables of fixed lines pin what is read and what is written; random rich texts then go
 * through the writer and back through the reader, and have to come out equal. The generators keep
 * to texts that can survive this.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { richText } from '#domain/document/rich-text'
import type { Attributes } from '#domain/document/types'
import { markdownInlineToRichText } from './inline-marks'
import { contentToMarkdown } from './inline-writer'

/**
 * Offsets count from 0 and the end is exclusive: in "a b c", `[2, 3, …]` marks just the "b".
 */
const marked = (text: string, ...ranges: [start: number, end: number, attrs: Attributes][]) =>
  richText(
    text,
    ranges.map(([start, end, attrs]) => ({ start, end, attrs })),
  )

// Ranges expected here don't overlap. In `**a *b** c*` the two marks cross, so the text is cut
// into three: 0–2 bold, 2–3 both, 3–5 italic.
test.each([
  ['plain', marked('plain')],
  [
    'a *b* **c** ***d*** _e_ ==f==',
    marked(
      'a b c d e f',
      [2, 3, { i: true }],
      [4, 5, { b: true }],
      [6, 7, { b: true, i: true }],
      [8, 9, { u: true }],
      [10, 11, { highlight: 'yellow' }],
    ),
  ],
  ['**a *b** c*', marked('a b c', [0, 2, { b: true }], [2, 3, { b: true, i: true }], [3, 5, { i: true }])],
  ['2 * 3 * 4, snake_case_name, ____, a*', marked('2 * 3 * 4, snake_case_name, ____, a*')],
  ['M\\*A\\\\*S\\*H in C:\\temp', marked('M*A*S*H in C:\\temp')],
  ['C:\\\\temp', marked('C:\\temp')],
  ["1\\. It doesn\\'t cost \\$5 \\-- ~~no~~", marked("1. It doesn't cost $5 -- no", [25, 27, { s: true }])],
  [
    'see [here](https://a.b/c) [x](javascript:alert)',
    marked('see here [x](javascript:alert)', [4, 8, { link: 'https://a.b/c' }]),
  ],
  [
    '[a *b*]{.underline} [c]{mark} [d]{dir="rtl"}',
    marked('a b c d', [0, 2, { u: true }], [2, 3, { u: true, i: true }], [4, 5, { highlight: 'yellow' }]),
  ],
  ['[[a note]] and [brackets]', marked('[[a note]] and [brackets]')],
])('%s', (line, expected) => expect(markdownInlineToRichText(line)).toEqual(expected))

// These go one way only. The first has its blank within the bold range, 0–5, but the signs close
// before it, so reading the line again would give 0–4.
test.each([
  [marked('bold word', [0, 5, { b: true }]), '**bold** word'],
  [marked('both', [0, 4, { b: true, u: true }]), '_**both**_'],
  [marked('mail a@b.c'), 'mail a@b.c'],
  [marked('a <b> tag'), 'a \\<b\\> tag'],
  [marked('see it', [4, 6, { 'paragraph-link': 'x' }]), 'see [[?|it]]'],
])('writes %j', (content, line) => expect(contentToMarkdown(content)).toBe(line))

const sign = fc.constantFrom(..."ab*_=~[]()!<>@#{}.-$'é`")
const attrs = fc.constantFrom<Attributes[]>(
  {},
  { b: true },
  { i: true },
  { u: true },
  { b: true, i: true },
  { b: true, u: true },
  { s: true },
  { i: true, highlight: 'yellow' },
  { link: 'https://a.b/c_(d)' },
  { link: 'https://a.b/c_(d)', i: true },
)
/** Marks that begin and end at a blank or at a backslash have no signs. */
const piece = fc.record({
  text: fc
    .tuple(sign, fc.string({ unit: fc.oneof(sign, fc.constantFrom(' ', '\\')), maxLength: 4 }), sign)
    .map((parts) => parts.join('')),
  attrs,
  blank: fc.constantFrom('', ' '),
})
const content = fc.array(piece, { maxLength: 5 }).map((pieces) => {
  let text = ''
  const ranges = pieces.map((each) => {
    const start = text.length
    // The blank goes in after the marked text and stays outside the range: "a*" with a blank and
    // then "[b" give 0–2 and 3–5.
    text += each.text + each.blank
    return { start, end: start + each.text.length, attrs: each.attrs }
  })
  return richText(text, ranges)
})

test('what is written is read back the same', () =>
  fc.assert(
    fc.property(content, (original) => {
      const written = contentToMarkdown(original)
      // The second argument is the message of a failure, so the written line is shown beside the
      // difference.
      expect(markdownInlineToRichText(written), written).toEqual(original)
    }),
    { numRuns: 2000, seed: 1 },
  ))

test('a line full of signs is read back the same, too', () => {
  // 8000 opening signs that nothing closes. Reading comes first, so the test asks for a stable
  // result, not for a particular one.
  const content = markdownInlineToRichText('[*'.repeat(4000))
  expect(markdownInlineToRichText(contentToMarkdown(content))).toEqual(content)
})
