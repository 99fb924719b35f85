/*
 * Types the messages about comments and reviews: requests with their answers, one command, one
 * push, and the queries that fill the page's state. A new comment has one shape for drafts,
 * versions and entities, and later calls refer to it by its `commentId`. A review begins with a
 * request, may be reached through a share token, and is concluded by its id.
 */
import type { Reaction, TextMovePair } from '#domain/comments'
import type { Document, RichText } from '#domain/document'
import type { Call, Read } from '../call'
import type { Comment, Review } from '../records'
import type { Id, Topic, Version } from '../terms'

/** A comment as its writer sends it: the server adds author, time and who is mentioned. */
export type NewComment = Pick<Comment, 'id' | 'topic' | 'content' | 'visibility'> &
  Partial<Pick<Comment, 'parentId' | 'draftId' | 'snapshotId' | 'tags' | 'chat'>> & {
    /**
     * Added apart from the picked fields because its own fields become optional too. Reactions are
     * excluded: they go through `add-comment-reaction`, one at a time.
     */
    info?: Partial<Omit<Comment['info'], 'reactions'>>
  }

/**
 * `on` and `resolved` name the state that is wanted, not a switch to the opposite, so sending the
 * same call twice asks for the same result.
 */
export interface CommentCalls {
  'create-draft-comment': Call<NewComment, { commentId: string }>
  'create-version-comment': Call<NewComment, { commentId: string }>
  'create-entity-comment': Call<NewComment, { commentId: string }>
  'edit-comment': Call<{ commentId: string; content: RichText }>
  'delete-comment': Call<{ commentId: string }>
  'set-comment-resolved': Call<{ commentId: string; resolved: boolean }>
  'set-comment-visibility': Call<{ commentId: string; visibility: Comment['visibility'] }>
  'add-comment-reaction': Call<{ commentId: string; reaction: Reaction; on: boolean }>
  'edit-chat-description': Call<{ commentId: string; description: string }>
  'mark-comments-read': Call<{ commentIds: string[] }>
  'set-comment-tag': Call<{ commentId: string; tagId: Id; on: boolean }>
  'create-comment-tag': Call<
    { draftId: Id; name: string; color?: string; commentId?: string; tagId?: Id },
    { tagId: Id }
  >
  'rename-comment-tag': Call<{ tagId: Id; changes: { name?: string; color?: string } }>
  'delete-tag': Call<{ tagId: Id }>
}

export interface CommentCommands {
  'chat-typing': Call<{ topic: Topic; chatId: string }>
}

/**
 * Shares its name with the command, but carries a list of accounts, where the command names none.
 */
export interface CommentPushes {
  /** `over`: they aren't typing any more. */
  'chat-typing': { topic: Topic; chatId: string; accountIds: Id[]; over?: true }
}

/**
 * The answer lists ids, not the comments themselves.
 */
export interface CommentQueries {
  /** `textMoves`: between which paragraphs text went since it was commented on. */
  'draft-comments': Read<[topic: Topic], { ids: string[]; textMoves: TextMovePair[] }>
}

/**
 * `start-review` takes the share token and answers with the ids of review and draft; the calls
 * after it need only `reviewId`.
 */
export interface ReviewCalls {
  'create-review-request': Call<
    {
      draftId: Id
      snapshotId: Id
      full: boolean
      outline: boolean
      paragraphIds?: Id[]
      context: string
      shareMethod: 'link' | 'email'
      name: string
      email?: string
      watermark: boolean
      previousReviewId?: Id
    },
    { reviewId: Id; shareToken?: string }
  >
  'archive-review': Call<{ reviewId: Id }>
  'start-review': Call<{ shareToken: string }, { reviewId: Id; draftId: Id }>
  'conclude-review': Call<{ reviewId: Id; conclusion: string }>
  'hide-review-request': Call<{ reviewId: Id }>
}

/**
 * `reviews-pre` is keyed by share token and the others by review id. Its answer has to be checked
 * for `removed` before any field of the review is read.
 */
export interface ReviewQueries {
  reviews: Read<[id: Id], Review>
  /** A removed one says no more than that. */
  'reviews-pre': Read<[shareToken: string], Omit<Review, 'commentIds'> | { removed: true }>
  'review-payloads': Read<[id: Id, shareToken?: string], { document: Document; versionId: Version }>
}
