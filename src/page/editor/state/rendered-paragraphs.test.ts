import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import type { AppDb, EventContext } from '#page/core'
import { mirrorRenderedParagraphs } from './rendered-paragraphs'

const document: Document = {
  order: ['a', 'b'],
  paragraphs: { a: { id: 'a', kind: 'action' }, b: { id: 'b', kind: 'action' } },
}
const db = { document, ui: { viewportState: { renderedParagraphIds: ['a'] } } } as unknown as AppDb
const insert = (id: string, after: string): ParagraphOp => [
  'insert-paragraphs-after',
  { after, paragraphs: [{ id, kind: 'action' }] },
]

test('a new paragraph is drawn at once where its neighbour is', () => {
  const effects = { docOps: [insert('n', 'a'), insert('far', 'b')] }
  const { dbUpdates } = mirrorRenderedParagraphs({ db } as EventContext, effects)
  expect(dbUpdates).toEqual([{ path: ['ui', 'viewportState', 'renderedParagraphIds'], set: ['a', 'n'] }])
})
