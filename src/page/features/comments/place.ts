import { isOfChat } from '#domain/comments'
import type { Id } from '#domain/ids'
import type { Topic } from '#page/core'
import type { Comment } from '#protocol'

/** Where a text can be talked about: in a draft, and in a review of one, which has comments of its own. */
export const isCommented = ([kind]: Topic): boolean => kind === 'drafts' || kind === 'reviews'

/** `mainDraftId`: a copy can also show what is said about the main draft, except in chats. */
export const belongsTo =
  ([kind, id]: Topic, mainDraftId: Id | undefined) =>
  (comment: Comment): boolean =>
    (kind === 'reviews' ? comment.reviewId : comment.draftId) === id ||
    (comment.draftId !== undefined && comment.draftId === mainDraftId && !isOfChat(comment))
