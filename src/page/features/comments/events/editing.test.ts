import { expect, test } from 'vitest'
import { core, defineEffects, event, System, uiState } from '#page/core'
import type { DataRequest } from '#page/sync'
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
  const asked: DataRequest[] = []
  const system = new System({
    features: [
      { ...core, effects: {}, start: () => undefined },
      uiState,
      {
        name: 'comments',
        events: { ...composingEvents, ...threadEvents },
        effects: defineEffects({ backendRequests: (_system, requests) => void asked.push(...requests) }),
      },
    ],
    db: {
      topic: ['drafts', 'draft'],
      appId: 'velmorapro',
      env: { platform: 'other', appName: '', version: '' },
      comments: { thread: comment },
      ui: {},
    },
  })
  const words = () => system.db.ui.commentsUi?.drafts
  system.process(event('set-comment-draft', { key: 'thread', content: { text: 'I disagree' } }))
  system.process(event('start-comment-edit', { commentId: 'thread' }))
  system.process(event('set-comment-draft', { key: editKey('thread'), content: { text: 'Much too long' } }))
  expect(words()?.['thread']).toEqual({ text: 'I disagree' })

  system.process(event('save-comment-edit'))
  expect(words()).toEqual({ thread: { text: 'I disagree' } })
  expect(asked.map(({ request }) => request[1])).toEqual([{ commentId: 'thread', content: { text: 'Much too long' } }])
  system.process(asked[0]!.onFailure!)
  expect(system.db.comments!['thread']!.content).toEqual(comment.content)
  expect(system.db.ui.commentsUi?.editing).toBe('thread')
  expect(words()?.[editKey('thread')]).toEqual({ text: 'Much too long' })
})
