/*
 * Checks that keepOrder refuses a split in the merge view, while typing there and splitting in an
 * ordinary draft go through.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { testPage } from '#page/core/testing/page'
import type { TopicKind } from '#protocol'
import { keepOrder } from './order-rule'

const split: ParagraphOp = ['split', { id: 'a', cutOps: [], secondParagraph: { id: 'b', kind: 'action' } }]
const type: ParagraphOp = ['change-content', { id: 'a', textOps: [{ pos: 0, insert: 'y' }] }]

test.each<[string, TopicKind, ParagraphOp, boolean]>([
  ['is not split', 'merge', split, false],
  ['takes letters', 'merge', type, true],
  ['is split elsewhere', 'drafts', split, true],
])('a paragraph of two versions that lie over each other %s', (_what, kind, op, isAllowed) => {
  // One empty paragraph is enough: both operations act on its id 'a'.
  const document = newDocument('velmorapro', [newParagraph('action', { withId: 'a', content: { text: '' } })])
  const page = testPage({ editRules: { order: keepOrder } }, { topic: [kind, 'm'], document })
  page.edit(op)
  // Compares the objects, not their contents: a refused edit leaves the very same document in the
  // page's state, and an applied one puts a new document in its place.
  expect(page.db.document !== document).toBe(isAllowed)
})
