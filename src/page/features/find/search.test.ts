import { expect, test } from 'vitest'
import { testPage } from '#page/core/testing/page'
import { find } from '.'

test('without its worker a search tries for another one, and again as long as none answers', () => {
  const document = { order: [], paragraphs: {} }
  const ui = { findReplace: { open: true, text: 'tide', options: {}, withoutKinds: [], replaced: [] } }
  const page = testPage(find, { document, ui, env: { workerGone: true } })
  page.send('search-query-changed', { query: 'tide', now: true })
  expect(page.effects('resetAnalyzer')).toEqual([true])
  const searchId = page.db.ui.findReplace!.running!.id
  page.send('search-unanswered', { searchId })
  expect(page.db.ui.findReplace!.waiting?.again).toBe(true)
  page.send('run-search', { searchId: page.db.ui.findReplace!.waiting!.id })
  expect(page.effects('workerMessages')).toHaveLength(2)
})
