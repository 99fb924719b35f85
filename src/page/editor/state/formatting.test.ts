/*
 * Sends links to the formatting event and reads the stored marks: the address of a paragraph in
 * the open text must become a paragraph link, and the address of an unknown one must stay as it
 * was.
 */
import { expect, test } from 'vitest'
import { mainOrder, newDocument, newParagraph } from '#domain/document'
import { newId } from '#domain/ids'
import { testPage } from '#page/core/testing/page'
import { events } from './formatting'

const [here, elsewhere] = [newId(), newId()]
const address = (id: string) => `https://example.org/drafts/a?paragraph-id=${id}`

test.each([
  ['in the same text leads there', address(here), { 'paragraph-link': here }],
  ['in another one stays an address', address(elsewhere), { link: address(elsewhere) }],
])('the copied link of a paragraph %s', (_name, link, attrs) => {
  const document = newDocument('quorvel', [newParagraph('general', { withId: here, content: { text: 'toll' } })])
  // Offset 0 and length 4 cover the whole of 'toll', so the mark lands in the document instead of
  // going to the editor as a command.
  const focusState = { paragraphId: here, orderPath: mainOrder, field: 'content', offset: 0, length: 4, marks: {} }
  const page = testPage({ events }, { appId: 'quorvel', document, ui: { focusState } })
  page.send('toggle-inline-format', { link })
  expect(page.db.document?.paragraphs[here]?.content?.ranges).toEqual([{ start: 0, end: 4, attrs }])
})
