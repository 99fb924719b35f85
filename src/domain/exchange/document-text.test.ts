/*
 * Checks how a document is written as Markdown, Fountain and plain text, mostly on one small
 * document that has a cited text, two footnotes, a beat, a character and a note. Expected strings
 * are compared to the letter, blank lines included, so a change of spacing in the writers shows up
 * here. The last test sends a long sample script through the writer and the text reader and
 * expects the same paragraphs.
 */
import { expect, test } from 'vitest'
import { richText } from '#domain/document/rich-text'
import { sampleScript } from '#domain/document/sample-script'
import type { Document, Paragraph } from '#domain/document/types'
import { documentToMarkdown, documentToMarkdownSections, documentToPlainText } from './document-text'
import { outlineToMarkdown } from './outline-text'
import { textToParagraphs } from './text-reader'

/**
 * The range covers one character, the asterisk in the text, which the writers replace by the
 * footnote's number.
 */
const footnote = (start: number, id: string) => ({ start, end: start + 1, attrs: { footnote: id } })
const cited: Paragraph = {
  id: 'a',
  kind: 'general',
  beatId: 'b',
  content: richText('So* it is*.', [footnote(2, 'f2'), footnote(9, 'f1')]),
}
const paragraphs: Paragraph[] = [
  cited,
  { id: 'f1', kind: 'footnote', content: { text: 'First.' } },
  { id: 'f2', kind: 'footnote', content: { text: 'Second.' } },
  { id: 'b', kind: 'outline/beat', title: { text: 'Opening' }, content: { text: 'Rain.' }, act: 'Act 1' },
  { id: 'c', kind: 'outline/character', title: { text: 'Anna' } },
  { id: 'n', kind: 'document/note', title: { text: 'Ideas' }, order: ['i'] },
  { id: 'i', kind: 'list', content: { text: 'a storm' } },
]
/**
 * The footnotes are listed as f1, f2 here, while the text names f2 first. A writer that numbered
 * them by this list would fail the tests below.
 */
const document: Document = {
  paragraphs: Object.fromEntries(paragraphs.map((each) => [each.id, each])),
  order: ['a'],
  footnotes: ['f1', 'f2'],
  outline: { beats: ['b'], characters: ['c'] },
  notes: ['n'],
}

test('footnotes are numbered as the text names them', () =>
  expect(documentToMarkdown(document)).toBe('So[^1] it is[^2].\n\n[^1]: Second.\n[^2]: First.'))

// Centred text stands between > and <. Without the alignment, the exclamation mark forces an
// action in Fountain, so that the capitals aren't taken for another element.
test('text without an element keeps its place on the page', () => {
  const end: Paragraph = { id: 'e', kind: 'general', content: { text: 'THE END' }, format: { align: 'center' } }
  const script = { paragraphs: { e: end }, order: ['e'] }
  expect(documentToMarkdown(script)).toBe('>THE END<')
  expect(documentToMarkdown({ ...script, paragraphs: { e: { ...end, format: {} } } })).toBe('!THE END')
})

// The stash is asked for but the document has none, so two sections are left once slice has
// dropped the script itself.
test('script, outline and notes stand one after the other, and what is empty is left out', () =>
  expect(documentToMarkdownSections(document, ['outline', 'stash', 'notes']).split('\n\n---\n\n').slice(1)).toEqual([
    '## Characters\n\n*Anna*\n\n## Beats\n\n### Act 1\n*Opening*\nRain.\n\n',
    '## Notes\n\n*Ideas*\n\n- a storm\n\n',
  ]))

// The beat's content, "Rain.", is missing from the result because the choice names the title and
// the page count alone.
test('of an outline only what is wanted is told', () =>
  expect(outlineToMarkdown(document, { choice: { beats: ['title', 'page-count'] } })).toBe(
    '## Beats\n\n### Act 1\n*Opening*\n',
  ))

test('plain text leaves nothing out', () =>
  expect(
    documentToPlainText(document, [
      { id: 'a', kind: 'scene', content: { text: 'Int. House' } },
      {
        id: 'b',
        kind: 'dual',
        character: { text: 'ANNA' },
        content: { text: 'Go.' },
        rightCharacter: { text: 'BEN' },
        rightContent: { text: 'No.' },
      },
    ]),
  ).toBe('INT. HOUSE\n\nANNA\nGo.\nBEN\nNo.'))

test('plain text has its footnotes behind it', () =>
  expect(documentToPlainText(document, [cited])).toBe('So[1] it is[2].\n\n[1] Second.\n\n[2] First.'))

// The citation stands in a footnote, not in the script, and its source must still reach the list
// at the end. f1 is number 2, as the text names it second.
test('every text file ends with a list of what its footnotes cite', () => {
  const source = { id: 's', kind: 'document/note', title: { text: 'Ferry' }, source: { year: '1961' } }
  const note = {
    id: 'f1',
    kind: 'footnote',
    content: richText('See *.', [{ start: 4, end: 5, attrs: { citation: 's' } }]),
  }
  const citing = { ...document, paragraphs: { ...document.paragraphs, s: source, f1: note } }
  expect(documentToPlainText(citing)).toMatch(/\[2\] See \(1961\)\. Ferry\.\n\nReferences\n\n\(1961\)\. Ferry$/)
  expect(documentToMarkdown(citing)).toMatch(/\n# References\n\n\(1961\)\. \*Ferry\*$/)
})

test('a whole script comes back as it was', () => {
  const script = sampleScript({ pages: 120 })
  // Ids are left out of the comparison; kind and content have to agree, in the same order.
  const shown = ({ kind, content }: Paragraph) => ({ kind, content })
  expect(textToParagraphs(documentToMarkdown(script)).map(shown)).toEqual(
    script.order.map((id) => shown(script.paragraphs[id]!)),
  )
})
