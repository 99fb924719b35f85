import { isOfChat } from '#domain/comments'
import type { Id } from '#domain/ids'
import type { Topic } from '#page/core'
import type { Comment } from '#protocol'

export const isVersion = ([kind]: Topic): boolean => kind === 'revisions' || kind.startsWith('snapshots')

/** Where a text can be talked about: in a draft, its versions, and a review of one, which has comments of its own. */
export const isCommented = (topic: Topic): boolean =>
  topic[0] === 'drafts' || topic[0] === 'reviews' || isVersion(topic)

/** What is said about a version is said about its draft. */
export const commentedDraft = ([kind, id, draftId]: Topic): Id | undefined => (kind === 'drafts' ? id : draftId)

/** `mainDraftId`: a copy can also show what is said about the main draft, except in chats. */
export const belongsTo =
  (topic: Topic, mainDraftId: Id | undefined) =>
  (comment: Comment): boolean =>
    topic[0] === 'reviews'
      ? comment.reviewId === topic[1]
      : (comment.draftId === commentedDraft(topic) && !(isVersion(topic) && isOfChat(comment))) ||
        (comment.draftId !== undefined && comment.draftId === mainDraftId && !isOfChat(comment))
