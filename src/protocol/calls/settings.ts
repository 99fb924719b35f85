import type { OrderPath, Paragraph } from '#domain/document'
import type { PaperChoice } from '#domain/reports/papers'
import type { Call, Read, Upload } from '../call'
import type { SluglineRule, StatusKind, Template, TemplateSource } from '../records'
import type { Edition, Id, Topic } from '../terms'

/** Where a list of statuses is kept; a project's wins over its scripts'. */
type StatusOwner = { projectId: Id } | { scriptId: Id }
type StatusChange = StatusOwner & { kind: StatusKind; key: string; label?: string; color?: string; icon?: string }

export interface SettingsCalls {
  /** `source` for outlines and notes; `format` and `meta` for formats. */
  'create-template': Call<{
    id?: Id
    name: string
    kind: Template['kind']
    source?: TemplateSource
    format?: object
    meta?: object
  }>
  'rename-template': Call<{ templateId: Id; name: string }>
  'archive-template': Call<{ templateId: Id }>
  'save-export-preset': Call<{ scriptId: Id; name: string; options: object }, { presetId: Id }>
  'reorder-statuses': Call<StatusOwner & { kind: StatusKind; order: string[] }>
  'add-status': Call<StatusChange>
  'update-status': Call<StatusChange>
  'delete-status': Call<StatusOwner & { kind: StatusKind; key: string }>
  'save-slugline-rule': Call<{ scriptId: Id; ruleId: Id; changes: Partial<SluglineRule> }>
  'delete-slugline-rule': Call<{ scriptId: Id; ruleId: Id }>
  'reset-slugline-rules': Call<{ scriptId: Id }>
  'upload-image': Upload<
    { scriptId: Id; purpose: 'paragraph' | 'title-page' | 'call-sheet' | 'shot' | 'element' | 'resource' },
    { imageKey: string; imageSize: [width: number, height: number] }
  >
}

/** What a file has and no document has a place for. Of tables the text is there, of changes what was added. */
export type LeftOut =
  | 'comments'
  | 'changes'
  | 'hidden-text'
  | 'formulas'
  | 'charts'
  | 'tables'
  | 'pictures'
  | 'page-headers'
  | 'list-numbers'

/** Paragraphs with the pictures that were kept for them. */
export interface StoredPictures {
  paragraphs: Paragraph[]
  /** Why there was no room for others. */
  noRoom?: string
}

export interface SettingsCommands {
  'upload-paragraph-images': Call<{ topic: Topic; paragraphs: Paragraph[] }, StoredPictures>
}

export interface SettingsQueries {
  templates: Read<[], { outline: Id[]; notes: Id[]; format: Id[] }>
  'templates-by-token': Read<[token: string], Template>
}

/** POST "/drafts/" draft "/export" and the addresses of its revisions, snapshots and comparisons */
export interface ExportRequest {
  exportKind: 'document' | 'outline' | 'comments' | 'schedule-scenes-sides' | 'schedule-report'
  format: 'pdf' | 'fdx' | 'word' | 'epub' | 'text'
  name: string
  edition: Edition
  area?: 'full' | 'pages' | 'selection' | 'sides' | 'revisions'
  fromPage?: number
  toPage?: number
  paragraphIds?: Id[]
  character?: string
  order?: OrderPath
  changemarks?: 'screen' | 'none' | 'revision' | 'custom'
  revisionIds?: Id[]
  compareBase?: Id
  showStars?: boolean
  star?: string
  colorText?: boolean
  colorMode?: 'by-author' | 'by-revision' | 'by-blue' | 'by-type' | 'none'
  revisionColor?: string
  authorColors?: Record<string, string>
  hideChanges?: boolean
  hideDeletions?: boolean
  titlePage?: boolean
  sceneNumbers?: boolean
  noHighlights?: boolean
  font?: 'courier_prime' | 'courier_prime_sans' | 'lmm' | 'noto_cjk'
  watermark?: string
  withComments?: boolean
  withAlts?: boolean
  tags?: { ids: Set<Id>; untagged?: boolean }
  outline?: { sections: Record<string, Set<string>>; inboxBeats?: boolean }
  /** Scene sides: of the scripts that the schedule was published from. */
  sceneIds?: Id[]
  /** A paper of the schedule. */
  report?: PaperChoice
}

export interface ExportAnswer {
  name: string
  extension: string
  /** Works for 15 minutes, for whoever has it. */
  url: string
}
