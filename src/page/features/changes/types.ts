import type { ChangeGroup } from '#domain/compare'
import type { Document, RichText } from '#domain/document'
import type { Id } from '#domain/ids'
import type { IssuedPage } from '#domain/layout'
import type { NoParams } from '#page/core'
import type { TextDecoration } from '#page/editor'
import type { Refused } from '#page/sync'
import type { DraftPushes, DraftUserSettings, HistoryChanges, MarkColoring, Snapshot } from '#protocol'

/** How one writer sees the changes of a draft. */
export type MarkSettings = NonNullable<DraftUserSettings['changeMarks']>

/** What happened to a paragraph since the version that it is compared with. */
export interface ParagraphMark {
  ins?: boolean
  del?: boolean
  moved?: boolean
  changed?: boolean
  /** Something was taken out right behind it. */
  deletionFollows?: boolean
  /** The account whose change it is. */
  owner?: Id
  revision?: string
  /** The colour of the revision in which it was made, where the script's file said so. */
  filed?: string
}

/** A change that one can go to: at a paragraph of its own, or at the one before what was taken out. */
export interface ListedChange extends ChangeGroup {
  at: Id
}

declare module '#page/core' {
  interface UiState {
    /** Who changed a paragraph of the open draft since it was opened, where that is news. */
    changeAuthors?: Readonly<Record<Id, Id>>
    /** What was put somewhere since then: the record of changes came with the draft and doesn't know of it. */
    placedLately?: ReadonlySet<Id>
    /** The version whose deletions the pages have been laid out with. */
    deletionsSince?: Id
    /** The changes as they were counted last, and the one that was gone to. */
    changeList?: { document?: Document; changes: readonly ListedChange[]; index: number }
  }
  interface Subscriptions {
    /** The version since which changes are marked in the open draft. */
    'tracking-base-id': () => Id | undefined
    'snapshot-document': (snapshotId: Id) => Document | undefined
    /** With its paragraphs cut where they were cut for locked pages since. */
    'base-document': (snapshotId: Id) => Document | undefined
    'change-author': (paragraphId: Id) => Id | undefined
    'placed-lately': () => ReadonlySet<Id> | undefined
    /** Who changed what, as the server knew it when the document was opened. */
    'change-record': () => HistoryChanges | undefined
    /** Paragraphs of the open draft that somebody moved and that are elsewhere now. */
    'moved-ids': () => ReadonlySet<Id>
    'mark-coloring': () => MarkColoring
    /** What a variable of headers and footers says of the revision on show; nothing where there is none. */
    'revision-text': (variable: string, page: number) => string
    'issued-pages': (
      draftId: Id,
      snapshotId: Id,
      continuedMarks?: boolean,
    ) => Readonly<Record<string, IssuedPage>> | undefined
    /** Those up to what is on show, the newest first. */
    'finished-revisions': () => readonly Snapshot[]
    /**
     * The revision in which a page was handed out last, or is about to be, without a date where it is still in work. None
     * where it never changed.
     */
    'page-revision': (page: number) => Partial<Pick<Snapshot, 'revisionColor' | 'createdAt' | 'info'>> | undefined
    /** The revision that is being written. */
    'current-revision-color': () => string | undefined
    /** The change that was gone to last. */
    'current-change?': (paragraphId: Id) => boolean
    'stars-shown?': () => boolean
    /** Another one changed the paragraph before it. */
    'names-writer?': (paragraphId: Id) => boolean
    /** Of a history view, in their order. */
    'shown-changes': () => readonly ChangeGroup[]
    'begins-change?': (paragraphId: Id) => boolean
    'change-list': () => UiState['changeList']
    'mark-settings': () => MarkSettings
    'paragraph-mark': (paragraphId: Id) => ParagraphMark | undefined
    /** A text with what changed in it marked. */
    'marked-text': (paragraphId: Id, field?: string) => RichText | undefined
    'text-changes': (paragraphId: Id, field?: string) => readonly TextDecoration[]
    /** The class that gives a change its colour. */
    'change-color': (change: Pick<ParagraphMark, 'owner' | 'revision' | 'filed' | 'del'>) => string
  }
  interface Events {
    'change-mark-settings': MarkSettings
    /** From the draft as it is now. */
    'start-change-marks': NoParams
    /** For everybody who has the draft open. Without a snapshot nothing is marked any more, which others are asked about. */
    'set-tracking-base': { draftId: Id; snapshotId?: Id; sure?: boolean }
    /** `isTold`: the others in the draft know already. */
    'tracking-base-set': { draftId: Id; isTold?: boolean }
    /** Somebody else did it. */
    'tracking-changed': DraftPushes['tracking-changed']
    'tracking-base-refused': Refused
    /** Shows the marks of the open draft since whatever version the server says. */
    'follow-tracking-base': NoParams
    'tracking-base-followed': { draftId: Id }
    'note-change-authors': { accountId: Id; paragraphIds: readonly Id[]; placedIds?: readonly Id[] }
    /** Makes room on the pages for what was deleted, or takes it back, as soon as that comes or goes. */
    'lay-out-deletions': NoParams
    'count-changes': NoParams
    'step-change': { backwards?: boolean }
  }
}
