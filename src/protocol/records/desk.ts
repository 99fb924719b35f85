import type { Category } from '#domain/breakdown/categories'
import type { PaperLanguageId } from '#domain/reports/papers'
import type { Day, Id, Time } from '../terms'
import type { SignIn } from './people'
import type { SentScriptStyle } from './production'
import type { RevisionOrder, Statuses } from './shared'
import type { AssignmentEntry, Role } from './sharing'

export interface Named {
  id: Id
  name: string
}

export type DashboardCard =
  | {
      kind: 'featured'
      title: string
      subtitle?: string
      icon?: string
      label?: string
      cardKind?: 'error' | 'warn' | 'primary' | 'info'
      event?: object
      url?: string
    }
  | {
      kind: 'buttons' | 'links'
      title?: string
      icon?: string
      items: { kind?: string; icon?: string; label: string; event?: object; url?: string; date?: Time }[]
    }

/** ['deskData']: what the desk lists, by id; the records stand in their own places. */
export interface DeskData {
  scriptIds: Id[]
  projectIds: Id[]
  reviewIds: Id[]
  /** Those that the account teaches and those that it was given, the newest first. */
  assignments: AssignmentEntry[]
  invitationIds: Id[]
  scriptCount: number
  /** Newest first, ten. */
  recentDrafts: { draftId: Id; scriptId: Id; name: string; editedAt: Time }[]
  classrooms: { id: Id; teacher: boolean; closed?: true }[]
  organizationIds: Id[]
  teamIds: Id[]
  templates: { outline: Named[]; notes: Named[]; format: Named[] }
  dashboardCards?: {
    id: string
    title: string
    cards: DashboardCard[]
    /** Stands on every page of the desk until it was read. */
    notice?: { title: string; text?: string; label?: string; url?: string }
  }
  signIn: SignIn
}

/** ['scripts', id]; ['deskScriptEntries', id] is the same, with `settings` cut to its first line. */
export interface Script {
  id: Id
  title: string
  subtitle?: string
  writtenBy?: string
  genre?: string
  logline?: string
  ownerId: Id
  createdBy: Id
  createdAt: Time
  lastUpdated: Time
  archived?: true
  deleted?: true
  projectId?: Id
  projectName?: string
  /** Of a schedule: the film that it was made for. */
  ownerTitle?: string
  /** For those who teach: who wrote it for them. */
  student?: string
  /** What they wrote it for, as long as that is there. */
  assignmentId?: Id
  folderId?: Id
  mainDraftId: Id
  /** Only drafts that the account may open. */
  draftIds: Id[]
  membershipIds: Id[]
  reviewIds: Id[]
  commentCount: number
  /** Reached through one draft only. */
  accessScope?: 'draft'
  workflow?: { status?: string; dueDate?: Day; assignedIds: Id[] }
  tableReadExports?: { id: string; createdAt: Time }[]
  settings: ScriptSettings
  /** Its project's, for those who know nothing else of that: whoever writes the script works with its categories. */
  production?: ProjectSettings['production']
  /** Only id, title and main draft are known. */
  placeholder?: true
}

export interface ScriptSettings {
  episode?: number
  seriesBible?: true
  schedule?: true
  bibleVariant?: true
  sortNumber?: number
  linkedDraftId?: Id
  importedFrom?: 'final-draft' | 'fountain' | 'word' | 'pdf' | 'text'
  pageTarget?: number
  tags?: Set<string>
  deskFolder?: string
  revisionOrder?: RevisionOrder
  statuses?: Statuses
  language?: string
  noteCategories?: Record<Id, object>
  exportPresets?: ExportPreset[]
  defaultCallSheetTemplateId?: Id
  tableRead?: { narratorVoiceMurf?: string; narratorVoiceElevenLabs?: string }
  distribution?: { enabled: boolean; pdfSettings: SentScriptStyle; lastGroupId?: Id }
}

export interface ProjectSettings {
  defaultTemplateId?: Id
  statuses?: Statuses
  apiSettings?: { enabled?: true }
  exportSettings: { exportPermission?: 'non-admin' | 'all'; enforceWatermark?: boolean; watermark?: string }
  production: {
    tags: Record<Id, BreakdownTag>
    tagOrder: Id[]
    sluglineColorRules: Record<Id, SluglineRule>
    sluglineColorOrder: Id[]
    mergedNames: Set<string>
    skipMergeSuggestions?: boolean
    revisionOrder?: true
    /** Of all papers. Projects that are older than the choice have English ones. */
    language?: PaperLanguageId
  }
}

/** ['projects', id] */
export interface Project {
  id: Id
  name: string
  kind: 'bible' | 'folder'
  ownerId: Id
  teamId?: Id
  createdAt: Time
  archived?: true
  /** Of the asking account. */
  role: Role
  /** For those who teach: who wrote it for them. */
  student?: string
  /** Both are ids of scripts; a schedule opens through its script's main draft. */
  seriesBible?: Id
  scheduleId?: Id
  scriptIds: Id[]
  folderIds: Id[]
  membershipIds: Id[]
  contactIds: Id[]
  groupIds: Id[]
  auditLog?: true
  settings: ProjectSettings
}

/** ['folders', id] */
export interface Folder {
  id: Id
  name: string
  projectId: Id
  parentId?: Id
}

export type BreakdownTag = Category

export interface SluglineRule {
  id: Id
  intExt?: string
  timeOfDay?: string
  color: string
}

/** ['apiKeys', id]; the key itself is shown once and stored as a hash. */
export interface ApiKey {
  id: Id
  label?: string
  createdAt: Time
  lastUsedAt?: Time
  revokedAt?: Time
}

/** Parts of a document that a new one can begin with; its ids are its own, never a document's. */
export interface TemplateSource {
  beats?: object[]
  variables?: Set<string>
  notes?: object[]
  noteCategories?: object[]
  rootNote?: Id
  script?: object[]
  format?: object
  noteReferences?: Record<string, Id>
}

/** ['templates', id] */
export interface Template {
  id: Id
  name: string
  kind: 'outline' | 'format' | 'notes'
  shareToken: string
  archivedAt?: Time
  /** Of kind 'format'. */
  format?: object
  data: { source?: TemplateSource; meta?: object }
}

export interface ExportPreset {
  id: Id
  name: string
  options: object
}

export interface StatusHistoryEntry {
  status?: string
  message?: string
  authorId: Id
  time: Time
  assignedIds: Id[]
  dueDate?: Day
  /** 0 is the newest. */
  position: number
}
