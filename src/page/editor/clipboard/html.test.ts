/*
 * Checks the exact HTML that paragraphsToHtml builds from small hand-made documents. One case
 * covers blocks, nested lists and links, the other texts with several fields, footnotes and
 * pictures. Whole strings are compared, so a change in tag order or escaping fails here.
 */
import { expect, test } from 'vitest'
import type { Paragraph } from '#domain/document'
import { paragraphsToHtml } from './html'

/**
 * The text doubles as the id, so texts within one test must differ unless the id is overridden.
 */
const paragraph = (kind: string, text: string, fields: Partial<Paragraph> = {}): Paragraph => ({
  id: text,
  kind,
  content: { text },
  ...fields,
})

test('other programs get headings, lists within lists, quotations and links', () => {
  const link = (target: string) => ({ text: 'here', ranges: [{ start: 0, end: 4, attrs: { link: target } }] })
  // A missing listLevel counts as 0, so "deep" nests inside the item of "one" before "two" closes
  // it.
  const html = paragraphsToHtml([
    paragraph('heading-2', 'A & B'),
    paragraph('list', 'one'),
    paragraph('list', 'deep', { listLevel: 1 }),
    paragraph('list', 'two'),
    paragraph('list-numbered', 'first'),
    paragraph('quote', 'No.'),
    paragraph('general', '', { content: link('example.org') }),
    paragraph('general', '', { content: link('javascript:alert(1)') }),
  ])
  // The address without a scheme gains https, while the javascript one loses its link and keeps
  // its words.
  expect(html).toBe(
    '<h2>A &#38; B</h2><ul><li>one<ul><li>deep</li></ul></li><li>two</li></ul><ol><li>first</li></ol>' +
      '<blockquote><p>No.</p></blockquote><p><a href="https://example.org">here</a></p><p>here</p>',
  )
})

test('they get both speakers, what footnotes say, and pictures', () => {
  const note = paragraph('footnote', 'Or so *she* says.')
  // The range covers just the asterisk, which gives way to the number [1].
  const cited = { text: 'Late*.', ranges: [{ start: 4, end: 5, attrs: { footnote: note.id } }] }
  const texts = { character: { text: 'Ann' }, rightCharacter: { text: 'Bob' }, rightContent: { text: 'At six.' } }
  const html = paragraphsToHtml(
    [
      paragraph('dual', '(low)\nWhere?', texts),
      paragraph('general', '', { content: cited }),
      paragraph('image', 'a "boat"', { id: 'boat' }),
    ],
    { footnotes: [note], pictures: { boat: 'data:image/png;base64,AA' } },
  )
  expect(html).toBe(
    '<p>ANN</p><p>(low)<br>Where?</p><p>BOB</p><p>At six.</p>' +
      '<p>Late<sup><a href="#_ftn1" name="_ftnref1">[1]</a></sup>.</p>' +
      '<p><img src="data:image/png;base64,AA" alt="a &#34;boat&#34;"></p>' +
      '<p><a href="#_ftnref1" name="_ftn1">[1]</a> Or so *she* says.</p>',
  )
})
