import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { NoParams, Topic } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { Review, Version } from '#protocol'

/** What a writer is about to ask for. */
export interface ReviewRequest {
  scope: 'full' | 'selection' | 'outline'
  /** What was selected when the form was opened. */
  paragraphIds: readonly Id[]
  context?: string
  shareMethod: 'link' | 'email'
  /** Of the review, or of who is to read it. */
  name?: string
  email?: string
  watermark?: boolean
  /** The review that this one repeats. */
  previousReviewId?: Id
  fault?: 'email' | 'selection'
}

type Invited = Omit<Review, 'commentIds'> | { removed: true }

declare module '#page/core' {
  interface AppDb {
    reviewsPre?: Readonly<Record<string, Invited | undefined>>
    reviewPayloads?: Readonly<Record<Id, { document: Document; versionId: Version } | undefined>>
  }
  interface UiState {
    reviewRequest?: ReviewRequest
    reviewSheet?: { open?: boolean; introOpen?: boolean }
    reviewConclusion?: string
  }
  interface Environment {
    conclusions?: Readonly<Record<string, string>>
  }
  interface Subscriptions {
    'review-by-id': (reviewId: Id) => Review | undefined
    'review-by-token': (token: string) => Invited | undefined
    /** That of the open topic, also while it is only an invitation. */
    'current-review': () => Omit<Review, 'commentIds'> | undefined
    /** Its writers have taken it back, also before it was opened here. */
    'review-gone?': () => boolean
    /** One is asked for a review of what is open. */
    'reviewer?': () => boolean
    'review-request': () => ReviewRequest | undefined
    'review-sheet-state': () => UiState['reviewSheet']
    'review-sheet': () => NonNullable<UiState['reviewSheet']>
    'review-conclusion': () => string | undefined
    'reviewed-document': () => Document | undefined
  }
  interface Events {
    'open-reviews': NoParams
    'toggle-review-request-form': { open?: boolean; request?: Partial<ReviewRequest> }
    'set-review-request-field': Partial<ReviewRequest>
    'send-review-request': NoParams
    'create-review-request': { draftId: Id; snapshotId: Id }
    'review-requested': Answered<{ reviewId: Id; shareToken?: string }>
    're-request-review': { reviewId: Id }
    'archive-review': { reviewId: Id }
    'hide-review-request': { reviewId: Id }

    'review-invitation-loaded': { topic: Topic }
    'review-loaded': { topic: Topic }
    'review-not-loaded': { topic: Topic } & Refused
    'toggle-review-sheet': NoParams
    'close-review-intro': NoParams
    'start-review': { shareToken: string }
    'review-started': Answered<{ reviewId: Id; draftId: Id }>
    'set-review-conclusion': { text: string }
    'conclude-review': { reviewId: Id }
    'review-concluded': NoParams
  }
}
