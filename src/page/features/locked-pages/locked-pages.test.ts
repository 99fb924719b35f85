/*
 * Checks that taking back an edit does not take back a page lock. A sample script is edited and
 * then locked without notice, two undos follow, and the lock count must still be one while the
 * paragraph reads as it did at the start.
 */
import { expect, test } from 'vitest'
import { buildDocumentFormat, type Document } from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import { pageLockCounts, paginate } from '#domain/layout'
import { type AppDb, event } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { events } from './events'

const read = (document: Document) => paginate(document, buildDocumentFormat('velmorapro', document))

test('whoever takes back what they wrote leaves the pages locked', () => {
  const document = sampleScript({ pages: 4, seed: 5 })
  const state = { document, ui: { draft: { mainDraft: true } } }
  const values = { 'draft-settings': {}, 'paper-analysis': read(document) }
  const page = testPage({ events }, state as Partial<AppDb>, values)
  const [, id = ''] = document.order
  const before = document.paragraphs[id]!.content!.text
  page.edit(['change-content', { id, textOps: [{ pos: 0, insert: 'So. ' }] }])
  page.send('lock-pages', { silent: true })
  // Looks at page.db anew on each call, so the same function counts the locks before and after the
  // undos.
  const locked = () => pageLockCounts(page.db.document!, read(page.db.document!)).times
  expect(locked()).toBe(1)
  // One edit was made but two undos run, so an undo that reached the lock would show in the count.
  page.run(event('undo'), event('undo'))
  expect(locked()).toBe(1)
  expect(page.db.document?.paragraphs[id]?.content?.text).toBe(before)
})
