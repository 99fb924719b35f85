/*
 * Checks what each review scope lets through, on one small document whose paragraphs have their
 * own text as id. The ids that remain in the result therefore tell directly which texts a reviewer
 * would receive.
 */
import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import { reviewedDocument } from './reviewed-document'

const line = (text: string) => ({ id: text, kind: 'action', content: { text } })
const document = {
  order: ['Open', 'Middle', 'End'],
  notes: ['Secret note'],
  stash: ['Cut line'],
  footnotes: ['Source'],
  outline: { beats: ['Beat'], characters: ['Ines'] },
  production: { tags: ['Cut line'] },
  paragraphs: Object.fromEntries(
    [
      { ...line('Open'), aside: 'cut before', alts: ['Other opening'], beatId: 'Beat' },
      {
        ...line('Middle'),
        content: {
          text: 'Middle',
          ranges: [{ start: 0, end: 6, attrs: { b: true, footnote: 'Source', mention: 'x' } }],
        },
      },
      ...['End', 'Secret note', 'Cut line', 'Source', 'Beat', 'Ines', 'Other opening'].map(line),
    ].map((paragraph) => [paragraph.id, paragraph]),
  ),
} as unknown as Document
const texts = (cut: Document) => Object.keys(cut.paragraphs).sort()

test('a reviewer gets what the scope names, and nothing that lies beside it', () => {
  const full = reviewedDocument(document, 'full')
  // Source isn't in the order; it comes along because a footnote mark in Middle points to it.
  expect(texts(full)).toEqual(['End', 'Middle', 'Open', 'Source'])
  expect(full.paragraphs['Open']).toEqual(line('Open'))
  expect(full.paragraphs['Middle']!.content!.ranges).toEqual([
    { start: 0, end: 6, attrs: { b: true, footnote: 'Source' } },
  ])

  // Naming a paragraph can only narrow the order: the note is asked for but stays out, and without
  // Middle its footnote goes too.
  const part = reviewedDocument(document, { paragraphIds: ['End', 'Secret note'] })
  expect([part.order, texts(part)]).toEqual([['End'], ['End']])

  const outline = reviewedDocument(document, 'outline')
  expect([outline.order, texts(outline)]).toEqual([[], ['Beat', 'Ines']])
})
