import type { RichText } from '#domain/document'
import type { PathOp } from '#domain/operations'
import { type AppDb, type AppEvent, event, set } from '#page/core'
import type { NewComment } from '#protocol'
import type { ChatUi, CommentsUi, KeptWords } from '../types'

export const stateOf = (db: AppDb): CommentsUi => db.ui.commentsUi ?? {}

export const update = (db: AppDb, changes: Partial<CommentsUi>): PathOp =>
  set(['ui', 'commentsUi'], { ...stateOf(db), ...changes })

export const chatOf = (db: AppDb): ChatUi => db.ui.chat ?? {}

export const updateChat = (db: AppDb, changes: Partial<ChatUi>): PathOp =>
  set(['ui', 'chat'], { ...chatOf(db), ...changes })

export function withoutDraft(db: AppDb, key: string): CommentsUi['drafts'] {
  const { [key]: _sent, ...drafts } = stateOf(db).drafts ?? {}
  return drafts
}

/** After a change that was shown at once and then refused. */
export const asServerHas: AppEvent = event('load-comments', { force: true })

/** The new words of a comment lie apart from an answer to it. */
export const editKey = (commentId: string): string => `edit ${commentId}`

/** A message that is being written to the chat lies among the other words that weren't sent. */
export const chatDraftKey = 'chat'

export const chatDraft = (db: AppDb, content: RichText): PathOp =>
  update(db, { drafts: { ...stateOf(db).drafts, [chatDraftKey]: content } })

export const isBlank = (text: { text: string } | undefined): boolean => !text?.text.trim()

export const keptWordsKey = 'comment-words'

/** What was begun and not sent, by the id of what was open: also from an earlier visit. */
export const keptWords = ({ env }: AppDb): KeptWords =>
  env.keptWords ?? (env.storedValues?.[keptWordsKey] as KeptWords | undefined) ?? {}

export const unsentKey = 'unsent-comments'

/** Comments that the server hasn't confirmed, also from an earlier visit. */
export const unsent = ({ env }: AppDb): readonly NewComment[] =>
  env.unsentComments ?? (env.storedValues?.[unsentKey] as readonly NewComment[] | undefined) ?? []
