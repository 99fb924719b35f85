export type { EditHistorySummary, HistoryChanges, HunkKind } from '#domain/compare'
export type { BranchScope } from '#domain/document'
export type { RevisionOrder } from '#domain/history'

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
