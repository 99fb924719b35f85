import { event } from '#page/core'
import { type CommandEntry, pageField } from '../commands'

export const commentKey = { mod: true, alt: true, keyCode: 77, keyLabel: 'm' }

export const commentCommands: readonly CommandEntry[] = [
  {
    id: 'global-comment',
    labels: ['New global comment', 'New idea'],
    group: 'talk',
    icon: 'phosphor/chats-circle',
    shortcut: { mod: true, key: 'm' },
    events: [event('add-global-comment', {})],
    whenAll: ['can-comment'],
    inFocus: [pageField],
    skipRefocus: true,
  },
  {
    id: 'comment',
    labels: ['Start a comment', 'Start a comment for selection'],
    group: 'talk',
    icon: 'phosphor/chats-circle',
    shortcut: commentKey,
    events: [event('new-comment-at', { useSelection: true })],
    whenAll: ['can-comment'],
    whenAny: ['block-selection', 'paragraph-focused', 'text-selected'],
    skipRefocus: true,
  },
  {
    id: 'show-comments',
    labels: ['Show Comments sidebar', 'Open comments sidebar'],
    group: 'go',
    icon: 'phosphor/chats-circle',
    shortcut: { mod: true, alt: true, keyCode: 51, keyLabel: '3' },
    events: [event('go-to-sidebar-tab', { tab: 'comments' })],
    whenAny: ['document-page'],
    inFocus: [pageField],
  },
  {
    id: 'next-comment',
    labels: ['Next comment'],
    group: 'talk',
    shortcut: { key: 'F8' },
    events: [event('step-comment', {})],
    whenAll: ['document-page'],
    inFocus: 'any',
    skipRefocus: true,
  },
  {
    id: 'previous-comment',
    labels: ['Previous comment'],
    group: 'talk',
    shortcut: { shift: true, key: 'F8' },
    events: [event('step-comment', { backwards: true })],
    whenAll: ['document-page'],
    inFocus: 'any',
    skipRefocus: true,
  },
  {
    id: 'chat',
    labels: ['Open chat', 'Start a chat'],
    group: 'talk',
    icon: 'phosphor/chat-circle',
    events: [event('open-chat')],
    whenAll: ['draft-page', 'can-comment'],
    skipRefocus: true,
  },
]
