import type { AnchorCopy } from '#domain/comments'
import type { RichText } from '#domain/document'
import type { Id, Time, Topic } from '../terms'

/** ['comments', id]; a thread is its root and the records with its id as `parentId`. */
export interface Comment {
  id: string
  author: Id
  createdAt: Time
  editedAt?: Time
  parentId?: string
  draftId?: Id
  snapshotId?: Id
  /** Written in a review, or as an answer to what was. */
  reviewId?: Id
  topic: Topic
  content: RichText
  info: {
    /** What it is about, as it was then; nothing for a comment on the whole document. */
    paragraphs: AnchorCopy[]
    clientId?: Id
    replyTo?: string
    reactions?: Record<string, Set<Id>>
    chat?: true
    description?: string
  }
  mentions: Set<Id>
  tags: Set<Id>
  visibility: 'public' | 'private'
  resolvedAt?: Time
  /** Its words are gone; the replies to it stay. */
  deleted?: true
  /** For the asking account. */
  unread?: true
  chat?: true
  /** Only its author sees it until the review that it belongs to is concluded. */
  heldBack?: true
}

/** ['commentTags', id] */
export interface CommentTag {
  id: Id
  draftId: Id
  name: string
  color?: string
}

/** ['reviews', id] */
export interface Review {
  id: Id
  draftId: Id
  scriptId: Id
  snapshotId: Id
  ownerId: Id
  reviewerId?: Id
  createdAt: Time
  completedAt?: Time
  previousReviewId?: Id
  reRequest?: true
  workshopId?: Id
  removed?: true
  full?: boolean
  outline?: boolean
  context?: string
  conclusion?: string
  commentIds: string[]
  /** To the owner, for reviews shared by link. */
  shareToken?: string
  /** To the owner: where the letter went that asked for it. */
  email?: string
  info: { ownerName: string; name?: string; title: string; author?: string; logline?: string; watermark?: boolean }
}
