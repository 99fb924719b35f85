/*
 * Checks that the ids of the drawn paragraphs follow an edit at once, with
 * mirrorRenderedParagraphs as the only interceptor given to a test page. The drawn ids are set by
 * hand, since no layout provides them here.
 */
import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { testPage } from '#page/core/testing/page'
import { mirrorRenderedParagraphs } from './rendered-paragraphs'

const document: Document = {
  order: ['a', 'b'],
  paragraphs: { a: { id: 'a', kind: 'action' }, b: { id: 'b', kind: 'action' } },
}
const insert = (id: string, after: string): ParagraphOp => [
  'insert-paragraphs-after',
  { after, paragraphs: [{ id, kind: 'action' }] },
]

test('a new paragraph is drawn at once where its neighbour is', () => {
  const ui = { viewportState: { renderedParagraphIds: ['a'] } }
  const page = testPage({ interceptors: { 'rendered-paragraphs': mirrorRenderedParagraphs } }, { document, ui })
  // `n` follows `a`, which is drawn, and joins it; `far` follows `b`, which isn't drawn, and stays
  // out.
  page.edit(insert('n', 'a'), insert('far', 'b'))
  expect(page.db.ui.viewportState?.renderedParagraphIds).toEqual(['a', 'n'])
})

test('what leaves the script for the stash is gone at once, and back at once', () => {
  const ui = { viewportState: { renderedParagraphIds: ['a', 'b'] } }
  const page = testPage({ interceptors: { 'rendered-paragraphs': mirrorRenderedParagraphs } }, { document, ui })
  const stash = ['document', 'stash']
  page.edit(['paragraphs/move', { ids: ['b'], toPath: stash }])
  expect(page.db.ui.viewportState?.renderedParagraphIds).toEqual(['a'])
  // With no toPath the main order is the destination, and `a` is drawn, so `b` returns behind it.
  page.edit(['paragraphs/move', { ids: ['b'], fromPath: stash, toAfter: 'a' }])
  expect(page.db.ui.viewportState?.renderedParagraphIds).toEqual(['a', 'b'])
})
