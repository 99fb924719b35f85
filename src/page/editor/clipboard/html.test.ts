import { expect, test } from 'vitest'
import type { Paragraph } from '#domain/document'
import { paragraphsToHtml } from './html'

const paragraph = (kind: string, text: string, fields: Partial<Paragraph> = {}): Paragraph => ({
  id: text,
  kind,
  content: { text },
  ...fields,
})

test('other programs get headings, lists within lists, quotations and links', () => {
  const link = (target: string) => ({ text: 'here', ranges: [{ start: 0, end: 4, attrs: { link: target } }] })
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
  expect(html).toBe(
    '<h2>A &#38; B</h2><ul><li>one<ul><li>deep</li></ul></li><li>two</li></ul><ol><li>first</li></ol>' +
      '<blockquote><p>No.</p></blockquote><p><a href="https://example.org">here</a></p><p>here</p>',
  )
})
