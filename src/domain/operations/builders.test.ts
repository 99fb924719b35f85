/*
 * Tests cutting paragraphs in two, by applying the built operations to a small document and
 * looking at the paragraphs that result. The helpers build that document, with its order taken
 * from the paragraphs as given.
 */
import { expect, test } from 'vitest'
import { richText } from '#domain/document/rich-text'
import type { Document, Paragraph } from '#domain/document/types'
import { splitParagraphOp, splitParagraphsAt } from './builders'
import { applyOps } from './compile'

const order = ['document', 'order']
const paragraph = (id: string, text: string, fields: Partial<Paragraph> = {}): Paragraph => ({
  id,
  kind: 'action',
  content: richText(text),
  ...fields,
})

const script = (...paragraphs: Paragraph[]): { document: Document } => ({
  document: { paragraphs: Object.fromEntries(paragraphs.map((p) => [p.id, p])), order: paragraphs.map(({ id }) => id) },
})

// The extra fields go to the second paragraph alone.
test('a paragraph is cut in two of its kind; behind an image plain text begins', () => {
  const image = paragraph('a', 'abcd', { kind: 'image' })
  const op = splitParagraphOp(order, image, 1, { color: 'red' })
  const { document } = applyOps(script(image), [op])
  expect(document.order.map((id) => document.paragraphs[id])).toMatchObject([
    { kind: 'image', content: { text: 'a' } },
    { kind: 'general', content: { text: 'bcd' }, color: 'red' },
  ])
})

// The cut falls one behind the offset: offset 1 cuts 'abcd' at 2, which leaves 'cd' for the new
// page. At offset 0 the paragraph already begins the page, so 'b' needs no operation and its cut
// comes back without `splitInto`.
test('a page that begins inside a paragraph gets one of its own', () => {
  const state = script(paragraph('a', 'abcd'), paragraph('b', 'ef'))
  const [cuts, ops] = splitParagraphsAt(state, order, [
    { id: 'a', offset: 1, pageLabel: '2' },
    { id: 'b', offset: 0, pageLabel: '3' },
  ])
  expect(ops).toHaveLength(1)
  expect(applyOps(state, ops).document.paragraphs[cuts.a!.splitInto!]).toMatchObject({
    content: { text: 'cd' },
    lockedPage: '2',
    splitFrom: 'a',
  })
  expect(cuts.b).toEqual({ id: 'b', offset: 0, pageLabel: '3' })
})
