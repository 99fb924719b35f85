import type { Document, Edition } from '#domain/document'
import type { ExportedScript } from '#domain/exchange/final-draft'
import type { FoundText, SearchRequest } from '#domain/find'
import type { RevisionOrder } from '#domain/history'
import type { Id } from '#domain/ids'
import type { DocumentAnalysis, LayoutSuggestions } from '#domain/layout'
import type { NoteReferences } from '#domain/notes'
import type { ParagraphOp } from '#domain/operations'
import type { Topic } from './terms'

/** What a page tells and asks its analysis worker. A feature whose work is done there adds its messages by merging. */
export interface WorkerMessages {
  /** Another document is open now, or the same one anew; its paragraphs follow. Without a document none is open. */
  'analyzer/clean': { topic: Topic; edition: Edition; document?: Document }
  /** More of the document that was announced; it counts once the last ones are there. */
  'analyzer/paragraphs': Pick<Document, 'paragraphs'> & { last: boolean }
  'local-ops': { ops: readonly ParagraphOp[] }
  'remote-ops': { ops: readonly ParagraphOp[] }
  'analyzer.layout/run': object
  'analyzer.layout/tweaks': { targetPages: number }
  /** Whatever was searched before is given up. */
  'analyzer.search/start': SearchRequest & { searchId: Id }
  'analyzer.search/cancel': object
  'analyzer.notes/refs': object
  /** In which order the strips of a board that wait for a day are best shot. */
  'analyzer.schedule/sort': { boardId: Id }
  /** What a file, edited in another program, changes in the open script, and the versions that it may have been made from. */
  'analyzer.reimport/run': { id: Id; text: string; last?: ExportedScript | undefined; left?: Document | undefined }
}

/**
 * What the worker tells; each is an event of the page. An answer about the document names its topic: it counts only
 * while that one is open.
 */
export interface WorkerAnswers {
  'worker-started': { worker: WorkerAbilities }
  'worker-error': WorkerError
  /** The worker's copy is lost: it needs the document anew. */
  'reset-analyzer': object
  'layout-finished': { topic: Topic } & Pick<DocumentAnalysis, 'lastPage' | 'totals'>
  'layout-tweaks-found': { topic: Topic } & LayoutSuggestions
  /** More of what a search has found, in the order of the texts. */
  'search-batch': { searchId: Id; results: readonly FoundText[] }
  'search-done': { searchId: Id }
  'strips-sorted': { topic: Topic; boardId: Id; order: readonly Id[] }
  'strip-sort-failed': Pick<WorkerError, 'message' | 'name' | 'stack'>
  'notes-refs': { topic: Topic; refs: NoteReferences }
  /** Lines of the script that were compared; without them the last steps are under way. */
  'reimport-progress': { id: Id; done?: number; total?: number }
  're-import-fdx/preview-ready': { id: Id; preview: ReImportPreview }
  'reimport-preview-failed': { id: Id } & Pick<WorkerError, 'message' | 'name' | 'stack'>
}

/** How much something is: in how many scenes, and how many lines. */
export interface ScriptPart {
  scenes: number
  lines: number
}

/** What a file would change, before anybody has agreed to it. */
export interface ReImportPreview {
  ops: readonly ParagraphOp[]
  summary: { added: ScriptPart; deleted: ScriptPart; edited: ScriptPart }
  /** Paragraphs came without ids, so that they were found by their words. */
  isOlder: boolean
  /** The revisions that the file knows. */
  revisions?: RevisionOrder
  /** The script as the file has it, with which the next one is compared. */
  exported: ExportedScript
}

/** What the browser lets a worker do with typefaces. */
export interface WorkerAbilities {
  canvas: boolean
  fontFaces: boolean
}

export interface WorkerError {
  message: string
  name?: string
  stack?: string
  file?: string
  line?: number
  column?: number
  /** It had been started a second time, and that didn't help. */
  afterRestart?: boolean
}

export type WorkerMessage = { [K in keyof WorkerMessages]: readonly [K, WorkerMessages[K]] }[keyof WorkerMessages]
export type WorkerAnswer = { [K in keyof WorkerAnswers]: readonly [K, WorkerAnswers[K]] }[keyof WorkerAnswers]

/** The worker's first word, and the only one that isn't encoded. */
export const workerReady = 'velmora-analyzer-ready'
