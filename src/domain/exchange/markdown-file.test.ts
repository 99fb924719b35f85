/*
 * Reads whole Markdown texts as other programs write them and compares the paragraphs that come
 * out. The samples differ in how their lines end: wrapped at a column, or one for each paragraph,
 * which decides whether neighbouring lines are joined. Footnotes arrive among the paragraphs and
 * are taken apart before they are compared. The last table covers a separate step on plain text,
 * which turns what stands above a text into lines for title and author.
 */
import { expect, test } from 'vitest'
import { withFootnotesApart } from './footnote-reader'
import { markdownToParagraphs, withKnownTitle } from './markdown-file'
import { writeParagraphs } from './text-writer'

const readme = `# Widget

[![Build](https://ci.example.org/b.png)](https://ci.example.org/x)

A small tool that does one thing and does it well, as
one says. See <https://example.org/x> or the [guide](docs/guide.md).

- An item that goes on
  in the next line
  - nested \`a\\*b\` and \`*x*\`
+ Second

\`\`\`js
function x() {
    return "a\\\\b" // **bold**
}
\`\`\``

// The picture loses the link around it, and "guide" its relative address. The nested item goes in
// by two blanks, which are widened to four before the text is read, hence level 1.
test('files of other programs keep their code, lists and links, and have whole paragraphs', () => {
  const paragraphs = markdownToParagraphs(readme)
  expect(paragraphs.map(({ kind, listLevel = 0, content }) => [kind, listLevel, content?.text])).toEqual([
    ['heading-1', 0, 'Widget'],
    ['image', 0, 'Build'],
    [
      'general',
      0,
      'A small tool that does one thing and does it well, as one says. See https://example.org/x or the guide.',
    ],
    ['list', 0, 'An item that goes on in the next line'],
    ['list', 1, 'nested `a\\*b` and `*x*`'],
    ['list', 0, 'Second'],
    ['general', 0, '```js\nfunction x() {\n    return "a\\\\b" // **bold**\n}\n```'],
  ])
  const link = paragraphs[2]!.content!.ranges![0]!.attrs.link
  expect(link).toBe('https://example.org/x')
  // Written out and read again, the contents must be the same, code with its backslashes included.
  // Kinds and list levels aren't compared here.
  const again = markdownToParagraphs(writeParagraphs(paragraphs))
  expect(again.map(({ content }) => content)).toEqual(paragraphs.map(({ content }) => content))
})

// No line reaches 50 characters, so the text doesn't count as wrapped and nothing is joined.
test('who writes one line for each paragraph keeps them', () =>
  expect(markdownToParagraphs('The sea.\nIt rises.\nNobody knows').map(({ content }) => content?.text)).toEqual([
    'The sea.',
    'It rises.',
    'Nobody knows',
  ]))

/**
 * Several lines begin with what could be a marker: "1904.", "#7," and "9." go on with a sentence.
 * Within a paragraph only "1." begins a list, and later numbers do so only inside one, with fewer
 * than four digits.
 */
const wrapped = `The flood
---------

The lighthouse stood dark from the flood until the winter of
1904. Nobody had the key, and nobody asked for it before the
summer.[^1] In the chart it had number
#7, on the map of the [old
harbour](https://example.org/x\\(1\\)) it had <u>none
at all</u>, and in the ledger it had the number
9.

1904. That was the year.

#

1. One
2. Two

[^1]: Miller writes that the keeper took it with him when he
    went aboard the Ines in
    1903. He never came back.

    His wife said otherwise.
[^2]: Nobody names this one.`

test('where lines are wrapped, notes are whole and years are no lists', () => {
  const { text, footnotes } = withFootnotesApart(markdownToParagraphs(wrapped))
  expect(text.map(({ kind, content }) => `${kind}: ${content?.text}`)).toEqual([
    'heading-2: The flood',
    'general: The lighthouse stood dark from the flood until the winter of 1904. Nobody had the key, and nobody asked for it before the summer.* In the chart it had number #7, on the map of the old harbour it had none at all, and in the ledger it had the number 9.',
    'general: 1904. That was the year.',
    'general: #',
    'list-numbered: One',
    'list-numbered: Two',
  ])
  // The blank line within the first note doesn't end it, as the line behind it goes in by four
  // blanks. The second note begins with a sign of its own and stays apart.
  expect(footnotes.map(({ content }) => content?.text)).toEqual([
    'Miller writes that the keeper took it with him when he went aboard the Ines in 1903. He never came back. His wife said otherwise.',
    'Nobody names this one.',
  ])
})

const novel = `# Chapter One {#one}

It was late.^[By *one* day.] The __Ines__ left, says [the ledger][book].

## The ebb ##

> > Never. See [book].

[book]: https://example.org/ledger "Ledger"`

// `[the ledger][book]` finds its address by the second name, `[book]` by its own words. The
// definition itself leaves no paragraph.
test('notes within the text, addresses behind it and names of headings are understood', () => {
  const { text, footnotes } = withFootnotesApart(markdownToParagraphs(novel))
  // One entry for each range, in the order of the text; a paragraph without ranges gives
  // undefined.
  const marks = ({ content }: (typeof text)[number]) => content?.ranges?.map(({ attrs }) => Object.keys(attrs).join())
  expect(text.map((each) => [each.kind, each.content?.text, marks(each)])).toEqual([
    ['heading-1', 'Chapter One', undefined],
    ['general', 'It was late.* The Ines left, says the ledger.', ['footnote', 'b', 'link']],
    ['heading-2', 'The ebb', undefined],
    ['quote', 'Never. See book.', ['link']],
  ])
  expect(footnotes.map(({ content }) => content?.text)).toEqual(['By one day.'])
})

// Quotes around a value go, and so do entries such as tags. In the third text "She said: no." has
// a blank before its colon's word, so it is no entry and the text stays as it is.
test.each([
  [
    '---\ntitle: "Tides: a novel"\ntags: [sea]\nauthor: Ines\n---\nLate.',
    'Title: Tides: a novel\nAuthor: Ines\n\nLate.',
  ],
  ['% Tides\n% Ines\n\nLate.', 'Title: Tides\nAuthor: Ines\n\n\nLate.'],
  ['---\nShe said: no.\n---\nLate.', '---\nShe said: no.\n---\nLate.'],
])('what stands above a text about it: %j', (text, known) => expect(withKnownTitle(text)).toBe(known))
