import type { Document } from '#domain/document'
import type { MergeDecision } from '#domain/merge'
import type { ParagraphOp } from '#domain/operations'
import type { Id, Time, Version } from '../terms'
import type { BranchScope, EditHistorySummary, HistoryChanges } from './shared'

/** ['drafts', id] */
export interface Draft {
  id: Id
  scriptId: Id
  versionId: Version
  document: Document
  complete: true
  /** Id of the snapshot since which changes are marked; absent: they are not. */
  trackingBaseId?: Id
  /** Folded from the accepted operations since that snapshot. */
  changeRecord?: HistoryChanges
}

export type { MergeAction, MergeDecision, MergeResolution } from '#domain/merge'

export type AiEditMode = 'ai.edits.mode/live' | 'ai.edits.mode/branch' | 'ai.edits.mode/first-draft'

/** ['draftInfo', id] */
export interface DraftInfo {
  id: Id
  scriptId: Id
  mainDraftId: Id
  name: string
  versionId: Version
  lastEditedAt: Time
  createdAt: Time
  creatorId: Id
  archived?: true
  /** Visible to everyone with access. */
  shared: boolean
  /** These three of copies only. */
  branchVersion?: Version
  branchScope?: BranchScope
  mergedAt?: Time
  tracksChanges: boolean
  collaboratorIds: Id[]
  options: {
    aiEditMode?: AiEditMode
    aiEditStatus?: string
    /** A copy that also shows what is said about the main draft, to those who have that. */
    mainComments?: true
  }
  settings: DraftSettings
}

export interface Cell {
  text: string
  bold?: boolean
  italic?: boolean
  underline?: boolean
}

export interface Cells {
  left?: Cell
  center?: Cell
  right?: Cell
}

/** Saved by path; not part of the document's history. */
export interface DraftSettings {
  page?: { firstPageSkip?: 0 | 1; introPages?: number; continuedMarks?: boolean; header?: Cells; footer?: Cells }
  titlePage?: {
    writtenBy?: string
    titleBold?: boolean
    titleUnderline?: boolean
    subtitleBold?: boolean
    subtitleUnderline?: boolean
    extraInfo?: Cell
    contactLeft?: Cell
    contact?: Cell
    image?: { imageKey: string; scriptId: Id }
  }
  sceneNumbers?: object
  elements?: object
}

type TextSpan = readonly [start: number, end: number]

export interface HiddenChange {
  inserted: TextSpan[]
  deleted: TextSpan[]
  whole?: true
}

/** ['draftSnapshots', draftId].byId[id] */
export interface Snapshot {
  id: Id
  draftId: Id
  scriptId: Id
  changeId: Version
  previousId?: Id
  createdAt: Time
  authorId?: Id
  description?: string
  revisionColor?: string
  /** Each of these makes the snapshot count as named. */
  info: { revisionEntryId?: Id; published?: true; reviewed?: true }
  /** By paragraph, and by the path to a text where it isn't the content. */
  hiddenChanges?: Record<string, HiddenChange>
  summary: EditHistorySummary
}

/** ['snapshots', id]; never changes. */
export interface SnapshotDocument {
  id: Id
  draftId: Id
  changeId: Version
  document: Document
}

/**
 * The latest entries of a long history, or the last ones before some place. Places count from its oldest entry, so that a
 * part stays the same however many follow.
 */
export interface HistoryPart<Entry> {
  /** How many entries there are in all. */
  total: number
  /** How many are older than these. */
  older: number
  entries: Entry[]
}

export interface HistoryEntry {
  id: Id
  accountId: Id
  time: Time
  ops: readonly ParagraphOp[]
}

export interface AuditLogEntry {
  id: Id
  accountId?: Id
  time: Time
  display: { text: string; color: string; details?: string }
}

export interface MergeComparison {
  mergeId: Id
  /** Ids of snapshots, newest first, back to the branch point. */
  copyVersions: Id[]
  mainVersions: Id[]
  decisions: MergeDecision[]
  /** Who changed what since then. */
  copyChanges: HistoryChanges
  mainChanges: HistoryChanges
  /** What people still talk about in the copy. */
  openThreads: number
}
