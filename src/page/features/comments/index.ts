/*
 * Registers comments with the page: their events, subscriptions, panels, buttons, menus and
 * commands. Data that changes drives much of it through pathWatchers: a change of the connection
 * leads to 'comments-online', changed drafts to 'keep-comment-words', and changes of the open
 * thread, composer, sidebars or topic to 'fit-comment-margin'. The events of arrival, composing
 * and loading are there from the start, the others come by a dynamic import.
 */
import { at, defineFeature, event, followOtherWindows, type Subscribe } from '#page/core'
import { lazyPart, wingPart } from '#page/kit'
import { commentCommands } from './commands'
import * as arrival from './events/arrival'
import * as composing from './events/composing'
import * as loading from './events/loading'
import { keptWordsKey } from './events/state'
import { findSection } from './find-section'
import { paragraphMenu } from './paragraph-menu'
import { isVersion } from './place'
import { subscriptions } from './subscriptions'
import { CommentMargin } from './views/margin'
import { CloseComments, CommentsButton, CommentTool } from './views/tools'
import './comments.css'
import type { KeptWords } from './types'
import type { CommentTextProps } from './views/comment-text'
import type { RequestProps } from './views/composer'

export { CommentsButton } from './views/tools'

/**
 * Merges into the interface of the commands feature, so that 'can-comment' is a known context; its
 * value comes from commandContexts below.
 */
declare module '../commands' {
  interface CommandContexts {
    'can-comment': true
  }
}

/** For panels of things that people talk about and that have no line of text. */
export const CommentDrawer = wingPart(async () => (await import('./views/drawer')).CommentDrawer)

/**
 * The import stands inside the function, so the code of the panel isn't pulled in together with
 * this module.
 */
const ChatPanel = lazyPart(async () => (await import('./views/chat-panel')).ChatPanel)
const CommentsPanel = lazyPart(async () => (await import('./views/panel')).CommentsPanel)

const isDraft = (subscribe: Subscribe) => subscribe('topic')[0] === 'drafts'

/** Where one asks the assistant, and what people wrote to each other, for other rooms that are talked in. */
export const RequestComposer = lazyPart<RequestProps>(async () => (await import('./views/composer')).RequestComposer)
export const CommentText = lazyPart<CommentTextProps>(async () => (await import('./views/comment-text')).CommentText)

/** What people say about the script: beside its lines, in one list, and in chats. */
export const comments = defineFeature({
  name: 'comments',
  // Whoever begins a comment types on at once.
  start: (system) =>
    followOtherWindows(system, keptWordsKey, (value) =>
      event('words-of-other-window', { kept: (value as KeptWords | undefined) ?? {} }),
    ),
  events: { ...arrival.events, ...composing.events, ...loading.events },
  // Loads chat, sending, tags and threads as one map, apart from the code needed at the start.
  laterEvents: async () => (await import('./events/later')).events,
  subscriptions,
  marginSigns: { comments: { side: 'left', order: 90, view: CommentMargin } },
  sidebarTabs: {
    comments: {
      side: 'left',
      label: 'Comments',
      order: 30,
      panel: CommentsPanel,
      phone: { icon: 'phosphor/chats-circle', order: 40 },
    },
  },
  sidebarModes: { chat: { for: 'all', panel: ChatPanel, exit: (options) => event('toggle-chat', options) } },
  workspaceParts: {
    comments: {
      place: 'nav-bar-end',
      order: 10,
      view: CommentsButton,
      // Drafts and their versions have the button; a review meets neither condition.
      when: (subscribe) => isDraft(subscribe) || isVersion(subscribe('topic')),
    },
    comment: {
      place: 'text-tools',
      order: 30,
      view: CommentTool,
      // The tool goes away while the focus is in the notes, even for somebody who may comment.
      when: (subscribe) => subscribe('can-comment?') && subscribe('focus-state')?.place !== 'notes',
    },
    'close-comments': {
      place: 'page-indicator',
      order: 5,
      view: CloseComments,
      // Needs both the margin and the list of comments on screen; with one of them alone the
      // button is left out.
      when: (subscribe) => subscribe('right-space')?.commentMargin?.shown === true && subscribe('comments-shown?'),
    },
  },
  paragraphMenu,
  findSections: { comments: findSection },
  navigationTargets: {
    commentId: (threadId) => event('open-linked-comment', { commentId: threadId }),
  },
  escapes: {
    comments: {
      order: 15,
      // Escape has something to close here only while a thread or a composer is open. Closing is
      // given 'return-to-text' as the next event.
      event: (_read, { ui }) =>
        ui.commentsUi?.openThread === undefined && !ui.commentsUi?.composer
          ? undefined
          : event('close-comment-thread', { next: event('return-to-text') }),
    },
  },
  commandContexts: { 'can-comment': (read) => read('can-comment?') },
  moreMenu: {
    chat: {
      order: 10,
      for: 'all',
      // A chat can be started in a draft only, although versions and reviews can be commented on
      // too.
      item: ({ subscribe, translate }) =>
        isDraft(subscribe) && subscribe('can-comment?')
          ? {
              label: translate('comments.start-chat', 'Start a chat'),
              icon: 'phosphor/chat-circle',
              event: event('open-chat'),
            }
          : undefined,
    },
  },
  commands: { comments: commentCommands },
  draftLoaded: { comments: { for: 'all', event: event('load-comments', {}) } },
  pathWatchers: {
    'comments-online': { paths: [at('env', 'connected')], event: event('comments-online') },
    'comment-words': { paths: [at('ui', 'commentsUi', 'drafts')], event: event('keep-comment-words') },
    'comment-margin': {
      paths: [
        at('ui', 'commentsUi', 'openThread'),
        at('ui', 'commentsUi', 'composer'),
        at('ui', 'leftSidebar'),
        at('ui', 'rightSidebar', 'mode'),
        at('topic'),
      ],
      event: event('fit-comment-margin'),
    },
  },
  // A batch made up of 'change-content' alone, as in plain typing, is passed over. One operation
  // of another kind is enough to hand on the whole batch, from which 'commented-text-moved' picks
  // the moves.
  onDocOps: (system, ops) => {
    if (ops.some(([kind]) => kind !== 'change-content')) system.dispatch(event('commented-text-moved', { ops }))
  },
})
