import { type PathOp, set } from '#domain/operations'
import type { AppDb } from '#page/core'
import type { ChatUi, CommentsUi } from '../types'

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

export const isBlank = (text: { text: string } | undefined): boolean => !text?.text.trim()
