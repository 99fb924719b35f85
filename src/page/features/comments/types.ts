import type { AnchorCopy, AnchorPlace, Reaction, TextMoves, Thread, ThreadFilter } from '#domain/comments'
import type { RichText } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import type { AppEvent, NoParams } from '#page/core'
import type { Comment, CommentTag, NewComment } from '#protocol'

export type CommentThread = Thread<Comment>

/** A thread that is about to be begun. */
export interface Composer {
  id: Id
  /** What it is about; nothing for a comment on the whole document. */
  paragraphs: readonly AnchorCopy[]
  visibility: Comment['visibility']
  /** Begun in an earlier visit: it is there again, and takes nobody's keyboard. */
  kept?: boolean
}

export interface CommentsUi {
  openThread?: string
  composer?: Composer
  /** Words that weren't sent: under the thread that they answer, the composer's id, the chat's, or a comment's `editKey`. */
  drafts?: Readonly<Record<string, RichText>>
  /** The comment whose words are being changed. */
  editing?: string
  filter?: Omit<ThreadFilter, 'withoutDeletedText' | 'mentioned'> & { mentioningMe?: boolean }
  /** Threads that the pointer is at. */
  pointed?: readonly string[]
  /** Where text went since the comments were loaded. */
  textMoves?: TextMoves
}

export type KeptWords = Readonly<Record<Id, Pick<CommentsUi, 'composer' | 'drafts'>>>

export interface ChatUi {
  chatId?: string
  /** It is open, and the comments have yet to come. */
  isAwaited?: boolean
  replyTo?: string
  /** When the others heard last that one writes here. */
  toldAt?: number
  /** Who writes, and until when that counts. */
  typing?: Readonly<Record<string, Readonly<Record<Id, number>>>>
}

/** Threads whose markers stand on one line of a paragraph. */
export interface MarkedLine {
  line: number
  threadIds: readonly string[]
}

declare module '#page/core' {
  interface UiValues {
    'tag-name': string
  }
  interface UiState {
    /** A comment that an address names, until the comments have come. */
    linkedComment?: string
    commentsUi?: CommentsUi
    chat?: ChatUi
  }
  interface Environment {
    /** Comments that the server hasn't confirmed; they outlast the page. */
    unsentComments?: readonly NewComment[]
    keptWords?: KeptWords
  }
  interface Subscriptions {
    'comments-ui': () => CommentsUi | undefined
    'comment-records': () => Readonly<Record<string, Comment | undefined>> | undefined
    'comment-tag-records': () => Readonly<Record<Id, CommentTag | undefined>> | undefined
    'loaded-comments': (draftId: Id) => NonNullable<AppDb['draftComments']>[Id]
    'loaded-text-moves': (draftId: Id) => readonly (readonly [Id, Id])[] | undefined
    /** The main draft, while a copy of it shows what is said there, too. */
    'main-comments-from': () => Id | undefined
    /** Of the open draft, by name. */
    'comment-tags': () => readonly CommentTag[]
    'comment-threads': () => ReadonlyMap<string, CommentThread>
    'comment-thread': (threadId: string) => CommentThread | undefined
    'text-moves': () => TextMoves
    /** Paragraph → threads whose words may stand in it. */
    'threads-by-paragraph': () => ReadonlyMap<Id, readonly string[]>
    /** Where the words of a thread stand now; none for text that is gone, and for comments on the whole document. */
    'thread-places': (threadId: string) => readonly AnchorPlace[]
    /** The same for what a new comment will be about. */
    'composer-places': () => readonly AnchorPlace[]
    'deleted-text?': (threadId: string) => boolean
    'threads-in': (paragraphId: Id) => readonly string[]
    'marked-lines': (paragraphId: Id) => readonly MarkedLine[]
    /** Those that pass the filter, in the chosen order. */
    'listed-threads': () => readonly string[]
    'comment-filter': () => ThreadFilter
    'comments-shown?': () => boolean
    /** Beside its line, or in the panel where there is no line or no room; in a schedule below what it is about. */
    'thread-shown-in': (threadId: string) => 'margin' | 'panel' | 'drawer'
    'can-comment?': () => boolean
    'can-answer?': (threadId: string) => boolean
    /** Whoever writes here can call the assistant by its name. */
    'assistant-answers?': () => boolean
    /** Who can be called to the open draft. */
    'comment-people': () => readonly { id: Id; name?: string; image?: string; color?: string }[]
    'unread-comments': () => number
    'unsent-comment?': (commentId: string) => 'sending' | 'failed' | undefined
    'chat-ui': () => ChatUi | undefined
    'chat-threads': () => readonly CommentThread[]
  }
  interface Events {
    /** `alone`: no line has come that would ask for them. */
    'load-comments': { force?: boolean; alone?: boolean }
    'comments-loaded': NoParams
    'comments-online': NoParams
    'commented-text-moved': { ops: readonly ParagraphOp[] }
    'fit-comment-margin': NoParams
    'keep-comment-words': NoParams
    /** Something was begun, or sent, in another window. */
    'words-of-other-window': { kept: KeptWords }

    /** On what is selected, else on the paragraph. */
    'new-comment-at': { paragraphId?: Id; useSelection?: boolean }
    'add-global-comment': { paragraphs?: readonly AnchorCopy[] }
    'set-comment-draft': { key: string; content: RichText | undefined }
    'set-composer-visibility': { visibility: Comment['visibility'] }
    'discard-composer': NoParams
    /** What stands in the composer, the answer to a thread, or words `about` something that has no line. */
    'send-comment': { threadId?: string; about?: AnchorCopy; next?: AppEvent }
    'send-again': { commentId: string }
    'discard-unsent': { commentId: string }
    'comment-sent': { commentId: string }
    'comment-refused': { commentId: string }

    'open-comment-thread': { threadId?: string; paragraphId?: Id; fromList?: boolean }
    /** Asks about words that weren't sent. */
    'close-comment-thread': { next?: AppEvent }
    'select-comment-thread': { threadId: string | undefined; fromList?: boolean }
    'show-open-thread': NoParams
    /** An address leads to it, as soon as the comments are there. */
    'open-linked-comment': { commentId: string }
    'step-comment': { backwards?: boolean; unread?: boolean }
    'point-at-threads': { threadIds?: readonly string[] }
    'close-comment-mode': NoParams
    'toggle-comments': NoParams

    'toggle-comment-resolved': { threadId: string }
    'set-comment-visibility': { threadId: string; visibility: Comment['visibility'] }
    'add-comment-reaction': { commentId: string; reaction: Reaction }
    'start-comment-edit': { commentId: string }
    'save-comment-edit': NoParams
    'cancel-comment-edit': NoParams
    'delete-comment': { commentId: string }
    'copy-comment-link': { commentId: string }
    'mark-comments-read': { commentIds: readonly string[] }
    'toggle-comment-tag': { threadId: string; tagId: Id }
    /** `tagId`: it is used already, before the server has it. */
    'create-comment-tag': { name: string; threadId?: string; tagId?: Id }
    'ask-tag-name': { tagId: Id }
    'save-tag-name': { tagId: Id }
    'rename-comment-tag': { tagId: Id; changes: { name?: string; color?: string } }
    'delete-comment-tag': { tagId: Id }
    'set-comment-filter': { changes: NonNullable<CommentsUi['filter']> }
    /** The server refused a change: the comment is as it was, and the writer hears why. New words stay in their field. */
    'comment-change-failed': { comment: Comment; text: string; words?: RichText }

    /** Whoever opens one types on at once. */
    'open-chat': NoParams
    /** `isLate`: it was open already, and whoever writes elsewhere by now goes on there. */
    'toggle-chat': {
      open?: boolean
      close?: boolean
      fromSidebar?: boolean
      chatId?: string
      new?: boolean
      isLate?: boolean
    }
    'sync-chat-state': NoParams
    'update-chat-draft': { content: RichText }
    'set-chat-reply-target': { messageId?: string }
    'send-chat-message': NoParams
    'edit-chat-description': { chatId: string; description: string }
    'chat-typing': { chatId: string; accountIds: readonly Id[]; over?: true }
    'chat-typing-ended': { chatId: string }
  }
}
