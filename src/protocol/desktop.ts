import type { Id } from '#domain/ids'
import type { Topic } from './terms'

/** What can be saved where the writer says: a content, or what lies at an address. */
export interface FileToSave {
  /** Without its ending. */
  name: string
  extension: string
  /** The next file of the kind is offered the same folder. */
  kind?: string
  /** Text, or bytes in Base64. */
  content?: string
  isBinary?: boolean
  url?: string
}

/** Who sees their own copies, and of those that say nothing of their writer the ones of these drafts. */
export interface BackupReader {
  accountId?: Id
  draftIds: readonly Id[]
}

export interface DocumentBackup extends BackupReader {
  draftId: Id
  title: string
  /** For people. */
  markdown: string
  /** For the program: everything, as Transit text. */
  document: string
  /** The window goes once both are on the disk. */
  closeAfter?: boolean
}

/** An entry of the native menu, as the page in front wants it; nothing stands for a line between two groups. */
export interface MenuEntry {
  label: string
  /** As the page knows it again. */
  key?: string
  /** Written like "CmdOrCtrl+Shift+F". */
  accelerator?: string
  greyed?: boolean
  submenu?: readonly MenuEntry[]
}

export const menuNames = ['file', 'edit', 'view', 'format', 'document', 'production', 'help'] as const

/** What each of the menus has beside the system's own entries. */
export type PageMenus = { readonly [Name in (typeof menuNames)[number]]?: readonly (MenuEntry | undefined)[] }

/** What a page asks of the desktop program that shows it. */
export interface DesktopRequests {
  /** Comes back as the page's own event, with `appOk`, unless another window shows the topic already. */
  'switch-topic': { topic: Topic; init?: boolean; newWindow?: boolean; urlSuffix?: string }
  'backup-document': DocumentBackup
  'choose-backup-folder': object
  'list-snapshots': BackupReader
  'read-snapshot': BackupReader & { draftId: Id; fileName: string }
  'save-file': FileToSave
  /** `content`: all that the PDF is made of, as Transit text. */
  'print-pdf': { name: string; content: string }
  'show-menu': { menus: PageMenus }
  'quit-now': object
  'set-theme': { preference: 'system' | 'day' | 'night' }
  'fetch-client-config': { url: string }
  'open-external-url': { url: string }
  'show-video': { id: string; title: string }
  'check-updates': object
  'install-update': object
  'restart-app': object
}

export type DesktopRequest = {
  [K in keyof DesktopRequests]: readonly [name: K, params: DesktopRequests[K]]
}[keyof DesktopRequests]

export interface OperatingSystem {
  type: 'macos' | 'windows'
  version: string
  parts: readonly number[]
  /** The application isn't made for it any more. */
  old: boolean
}

/** Draft id → names of its snapshot files, the newest first. */
export type SnapshotFiles = Readonly<Record<Id, readonly string[]>>

/** What the desktop program tells its pages; each is an event there. */
export interface DesktopNews {
  'switch-topic': DesktopRequests['switch-topic'] & { appOk: true }
  'system-info': {
    os?: OperatingSystem
    storeBuild?: boolean
    backupFolder?: string
  }
  'deep-link': { path: string; params: Readonly<Record<string, unknown>> }
  'client-config-fetched': { source?: string }
  'snapshots-listed': { snapshots: SnapshotFiles }
  'snapshot-write-failed': { message: string }
  'snapshot-read': { draftId: Id; fileName: string; content: string }
  'snapshot-read-failed': { draftId: Id; fileName: string; message: string }
  'backup-folder-chosen': { path: string }
  'backup-folder-unusable': object
  'save-finished': { path?: string }
  'file-save-failed': { message: string }
  'print-failed': object
  'menu-command-chosen': { key: string }
  'update-checking': object
  'update-progress': { percent: number }
  'update-downloaded': object
  'update-not-available': object
  'update-error': { message: string }
  'desktop-error': { message: string; stack?: string; cause: string }
}

export type DesktopEvent = { [K in keyof DesktopNews]: readonly [name: K, params: DesktopNews[K]] }[keyof DesktopNews]
