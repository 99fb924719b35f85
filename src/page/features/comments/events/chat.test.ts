import { expect, test } from 'vitest'
import { event, set } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { events } from './chat'

test('whoever opens the chat before the comments are there comes into the one that goes on', () => {
  const threads = [{ id: 'going', lastActivity: 1, root: {} }]
  const page = testPage({ events }, { topic: ['drafts', 'draft'] }, { 'can-comment?': true, 'chat-threads': threads })
  page.send('toggle-chat', {})
  const [asked] = page.effects('remoteFetches').flat()
  expect(asked).toMatchObject({
    cachePath: ['draftComments', 'draft'],
    onSuccess: event('toggle-chat', { open: true }),
  })
  expect(page.db.ui.chat).toBeUndefined()

  page.change(set(['draftComments', 'draft'], { ids: ['going'], textMoves: [] }))
  page.run(asked!.onSuccess!)
  expect(page.db.ui.chat?.chatId).toBe('going')
})
