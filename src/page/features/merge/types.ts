import type { Document, DocumentFormat } from '#domain/document'
import type { Id } from '#domain/ids'
import type {
  Hunk,
  MergeAction,
  MergeDecision,
  MergeReview,
  MergeSummary,
  ReviewRow,
  ReviewSection,
} from '#domain/merge'
import type { NoParams, Topic } from '#page/core'
import type { CitationRulesProps } from '#page/editor'
import type { Answered, Refused } from '#page/sync'
import type { DraftPushes, MergeComparison, Version } from '#protocol'

/** Both drafts are being filed, they are compared, they can be decided on, the server merges them, it has. */
export type MergeStatus = 'awaiting-versions' | 'comparing' | 'ready' | 'applying' | 'merge-done'

/** What lies under the pointer in a list of choices; its frames show what it would do. */
export interface TriedAction {
  id: Id
  action: MergeAction
}

/** The review of a copy on its way into the main draft. */
export interface MergeState {
  status: MergeStatus
  /** Drafts of which the server has a snapshot. */
  filed?: readonly Id[]
  comparison?: MergeComparison
  review?: MergeReview
  decisions: readonly MergeDecision[]
  /** The part under review; the script unless said otherwise. */
  sectionKey?: string
  /** A paragraph of the change that is looked at. */
  current?: Id
  tried?: TriedAction
  /** The merged document as it would be. */
  preview?: Document
  /** Pages of the copy. */
  pages?: ReadonlyMap<Id, string>
}

export type DraftSide = 'main' | 'copy'

/** What follows from the order of a draft's text, and differs between the two. */
export interface DraftNumbers {
  /** Of the items of numbered lists. */
  items: ReadonlyMap<Id, number>
  footnotes: Readonly<Record<Id, string>>
  /** What the footnotes cite. */
  citations: Omit<CitationRulesProps, 'within'>
}

export type MergeLayout = 'combined' | 'split'
export type MergeFilter = 'unresolved' | 'unread'

declare module '#page/core' {
  interface UiState {
    merge?: MergeState
  }
  interface UiValues {
    'merge-preview-layout': MergeLayout
    'merge-filter': MergeFilter
    /** What becomes of changes that nobody decided on. */
    'merge-method': 'accept' | 'drop'
    'merge-coloring': 'by-type' | 'by-author'
  }
  interface Subscriptions {
    'merge-status': () => MergeStatus | undefined
    'merge-review': () => MergeReview | undefined
    'merge-decisions': () => readonly MergeDecision[] | undefined
    'merge-section-key': () => string | undefined
    'merge-section': () => ReviewSection | undefined
    /** The changes of the open section, in document order. */
    'merge-hunks': () => readonly Hunk[]
    'merge-hunks-by-id': () => ReadonlyMap<Id, Hunk>
    'merge-hunk': (paragraphId: Id) => Hunk | undefined
    /** Those that the filter lets through. */
    'merge-list': () => readonly Hunk[]
    'merge-current-id': () => Id | undefined
    'merge-current-hunk': () => Hunk | undefined
    'merge-current?': (paragraphId: Id) => boolean
    'merge-tried': () => TriedAction | undefined
    'merge-preview': () => Document | undefined
    'merge-open-threads': () => number | undefined
    'merge-pages': () => ReadonlyMap<Id, string> | undefined
    'merge-layout': () => MergeLayout
    'merge-rows': () => readonly ReviewRow[]
    /** Both drafts with their changes marked. */
    'merge-drafts': () => { main: Document; copy: Document } | undefined
    /** What stands in the open section of each, with what was deleted. */
    'merge-main-ids': () => ReadonlySet<Id>
    'merge-copy-ids': () => ReadonlySet<Id>
    'merge-numbers': () => Readonly<Record<DraftSide, DraftNumbers>>
    'merge-format': () => DocumentFormat
    'merge-summary': () => MergeSummary
    'merge-copy-name': () => string
    /** Nobody has written in the open copy yet. */
    'copy-unchanged?': () => boolean
  }
  interface Events {
    /** Leads into the review once the server has all that was written here. */
    'merge/open': { mergeId: Id }
    /** Has both drafts filed and compared; also again, when one of them has changed. */
    'merge/load': NoParams
    'merge/info-loaded': { topic: Topic }
    'merge/version-arrived': { topic: Topic } & Answered<{ draftId: Id }>
    'merge/compared': { topic: Topic } & Answered<MergeComparison>
    /** Shows the review as soon as all three versions are there. */
    'merge/show': { topic: Topic }
    'merge/count-pages': NoParams
    'merge/not-loaded': { topic: Topic } & Refused

    'merge/open-section': { key?: string }
    /** The tabs above lead to the script and to the beats. */
    'merge/follow-view': NoParams
    'merge/select': { id?: Id }
    /** From change to change; by none, to the first one unless there is a current one. */
    'merge/step': { by: 1 | 0 | -1 }
    'merge/try': { tried?: TriedAction }
    /** Decides on the change that a paragraph belongs to; without an action it is open again. */
    'merge/decide': { id: Id; action?: MergeAction }
    'merge/decide-section': { key: string; action?: MergeAction }
    'merge/set-decisions': { decisions: readonly MergeDecision[] }
    'merge/not-decided': { topic: Topic } & Refused
    /** Somebody who reviews the same copy has decided. */
    'merge-decided': DraftPushes['merge-decided']

    'merge/preview': { open: boolean }
    /** Asks first. */
    'merge/merge': { confirmed?: boolean }
    'merge/not-merged': { topic: Topic } & Refused
    'cancel-merge': NoParams
    'close-merge-confirm': NoParams
    'merge-done': { draftId: Id; mainDraftId: Id; finish: boolean }
    /** In the main draft, where the caret was in the copy. */
    'write-on-after-merge': { paragraphId: Id; field: string; offset: number | 'end' }
    'merge-outdated': { mergeId: Id; copyChangeId: Version; mainChangeId: Version }
  }
}
