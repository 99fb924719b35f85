/*
 * Plays a whole re-import through the page's events, with the test standing in for the worker: it
 * takes the job from the last worker message, computes the changes and sends the preview back.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { reImport, writeFinalDraft } from '#domain/exchange/final-draft'
import { testPage } from '#page/core/testing/page'
import { events } from './re-import'

test('what somebody writes while the changes are read stays', () => {
  const paragraphs = ['One.', 'Two.'].map((text) => newParagraph('action', { content: { text } }))
  const document = newDocument('velmorapro', paragraphs)
  const page = testPage({ events }, { document }, { 'current-draft-id': 'd' })
  // The id is made by the start handler, and an answer with another id would be ignored.
  const job = () => page.effects('workerMessages').flat().at(-1)![1] as { id: string; text: string }
  const answer = () => {
    const { id, text } = job()
    const { ops, exported } = reImport(page.db.document!, text)
    const part = { scenes: 0, lines: 0 }
    const summary = { added: part, deleted: part, edited: part }
    page.send('re-import-fdx/preview-ready', { id, preview: { ops, summary, isOlder: false, exported } })
  }
  const texts = () => page.db.document!.order.map((id) => page.db.document!.paragraphs[id]!.content!.text)

  const text = writeFinalDraft({ document }).replace('Two', 'Three')
  page.send('re-import-fdx/start', { file: { name: 'x.fdx', text } })
  // 1620 of 6480 lines are 25 percent, and 54 lines count as a page here.
  page.send('reimport-progress', { id: job().id, done: 30 * 54, total: 120 * 54 })
  expect(page.read('ui-value', 'loader-message')).toBe('30/ ~120 pages (25%)')
  answer()
  expect(page.read('modal-open?')).toBe(true)
  // This edit comes after the preview but before the confirmation, so the operations must be
  // carried over to a newer document.
  page.edit(['change-content', { id: paragraphs[0]!.id, textOps: [{ pos: 0, insert: 'Not ' }] }])
  page.send('re-import-fdx/confirm')
  expect(texts()).toEqual(['Not One.', 'Three.'])
})
