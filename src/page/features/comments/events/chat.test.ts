import { expect, test } from 'vitest'
import { set } from '#page/core'
import { testPage } from '#page/core/testing/page'
import * as arrival from './arrival'
import * as chat from './chat'

test('whoever opens the chat before the comments are there writes at once, and comes into the one that goes on', () => {
  const threads = [{ id: 'going', lastActivity: 1, root: {} }]
  const events = { ...arrival.events, ...chat.events }
  const page = testPage({ events }, { topic: ['drafts', 'draft'] }, { 'can-comment?': true, 'chat-threads': threads })
  page.send('toggle-chat', {})
  const [asked] = page.effects('remoteFetches').flat()
  expect(asked?.cachePath).toEqual(['draftComments', 'draft'])
  expect(page.effects('awaitText')).toEqual(['here'])

  page.change(set(['draftComments', 'draft'], { ids: ['going'], textMoves: [] }))
  page.run(asked!.onSuccess!)
  expect(page.db.ui.chat?.chatId).toBe('going')
  // By then they may be writing elsewhere.
  expect(page.effects('awaitText')).toEqual(['here'])
})
