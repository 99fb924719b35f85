import type { Id, Time, Version } from '../terms'

export type { BranchScope } from '#domain/document'

/** A script's revisions: the entry `start`, then those of `order`. */
export interface RevisionOrder {
  start: Id
  order: Id[]
  entries: Record<Id, { id: Id; color?: string; label: string; locked?: boolean }>
}

export interface Status {
  key: string
  label: string
  /** The name of a palette colour. */
  color: string
  /** Statuses of beats only. */
  icon?: string
}

export type StatusKind = 'script' | 'beat' | 'draft'

/** The orders decide what is shown, the maps hold the statuses. */
export interface Statuses {
  scriptOrder: string[]
  beatOrder: string[]
  draftOrder: string[]
  scriptStatuses: Record<string, Status>
  beatStatuses: Record<string, Status>
  draftStatuses: Record<string, Status>
}

/** A run of changes folded into one, to mark a document by. */
export interface HistoryChanges {
  added: Set<Id>
  removed: Set<Id>
  moved: Set<Id>
  contentChanged: Set<Id>
  changedFields: Record<Id, Set<string>>
  changedFieldTexts: Record<Id, Set<string>>
  changedSections: Set<string>
  paragraphChanges: Record<Id, { changeId: Version; kind: string; owner?: string; revision?: string }>
  trackingInfo: { authors: Id[]; revisionColors: string[] }
}

/** What the changes between two versions amount to. */
export interface EditHistorySummary {
  newOutlineItems?: number
  changedSections?: Set<string>
  timeSpan?: [first: Time, last: Time]
  lines?: number
  changes?: {
    added: Set<Id>
    removed: Set<Id>
    moved: Set<Id>
    contentChanged: Set<Id>
    changedFields: Set<Id>
    changedFieldTexts: Set<Id>
  }
  authors: Set<Id>
  entryCount: number
  outlineChanges?: { added: Set<Id>; removed: Set<Id> }
  totals: { lines: number; words: number; characters: number }
  blocks?: { kind: MergeHunkKind; lines: number; words?: number; paragraphId: Id; headings?: string[] }[]
  sizeByKind?: Partial<Record<MergeHunkKind, number>>
}

export type MergeHunkKind = 'insert' | 'remove' | 'change' | 'move'
