export type { EditHistorySummary, HistoryChanges, HunkKind } from '#domain/compare'
export type { BranchScope } from '#domain/document'
export type { RevisionOrder } from '#domain/history'
export type { Status, Statuses, StatusKind } from '#domain/statuses'
