/*
 * Plays an answer to a comment and a change of that same comment side by side, and checks that
 * their unsent words never overwrite each other. A refused change must bring back the old content
 * and put the refused words into their field again.
 */
import { expect, test } from 'vitest'
import { testPage } from '#page/core/testing/page'
import type { Comment } from '#protocol'
import { events as composingEvents } from './composing'
import { editKey } from './state'
import { events as threadEvents } from './threads'

const comment: Comment = {
  id: 'thread',
  draftId: 'draft',
  topic: ['drafts', 'draft'],
  author: 'ann',
  createdAt: 0,
  visibility: 'public',
  content: { text: 'Too long' },
  mentions: new Set(),
  tags: new Set(),
  info: { paragraphs: [] },
}

test('a comment that is being changed and an answer to it have words of their own; refused ones stay in their field', () => {
  const page = testPage(
    { events: { ...composingEvents, ...threadEvents } },
    { topic: ['drafts', 'draft'], comments: { thread: comment } },
  )
  const words = () => page.db.ui.commentsUi?.drafts
  page.send('set-comment-draft', { key: 'thread', content: { text: 'I disagree' } })
  page.send('start-comment-edit', { commentId: 'thread' })
  // The key is 'edit thread', so these words leave the answer under 'thread' alone.
  page.send('set-comment-draft', { key: editKey('thread'), content: { text: 'Much too long' } })
  expect(words()?.['thread']).toEqual({ text: 'I disagree' })

  page.send('save-comment-edit')
  const asked = page.effects('backendRequests').flat()
  expect(words()).toEqual({ thread: { text: 'I disagree' } })
  expect(asked.map(({ request }) => request[1])).toEqual([{ commentId: 'thread', content: { text: 'Much too long' } }])
  // The failure event is run by hand in place of a refusal by the server; it carries the old
  // record and the words.
  page.run(asked[0]!.onFailure!)
  expect(page.db.comments!['thread']!.content).toEqual(comment.content)
  expect(page.db.ui.commentsUi?.editing).toBe('thread')
  expect(words()?.[editKey('thread')]).toEqual({ text: 'Much too long' })
})
