import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { testPage } from '#page/core/testing/page'
import { keepText, subscriptions } from './state'

test.each([
  ['keeps letters out of the text', [1440, 900], 'Rain.'],
  ['has no room on a phone, where a link into it leaves the text to its writer', [412, 839], 'xRain.'],
] as const)('breakdown mode %s', (_what, size, text) => {
  const line = newParagraph('action', { withId: 'line', content: { text: 'Rain.' } })
  const page = testPage(
    { subscriptions, editRules: { breakdown: keepText } },
    { document: newDocument('velmorapro', [line]), env: { window: { size } } },
    { 'right-sidebar': { mode: 'breakdown' } },
  )
  page.edit(['change-content', { id: 'line', textOps: [{ pos: 0, insert: 'x' }] }])
  expect(page.db.document!.paragraphs['line']!.content!.text).toBe(text)
})
