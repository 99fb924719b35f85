import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { AppEvent, NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { CreateScriptAnswer, DesktopNews, OperatingSystem, SnapshotFiles } from '#protocol'

export interface UpdateState {
  percent?: number
  checking?: boolean
  downloaded?: boolean
  error?: string
  dismissed?: boolean
}

declare module '#page/core' {
  interface AppDb {
    backups?: {
      /** Where copies for people go. */
      folder?: string | undefined
      known?: SnapshotFiles
      /** The open draft as it was opened or last backed up. */
      last?: Document
    }
    updateState?: UpdateState
  }
  interface Environment {
    os?: OperatingSystem | undefined
    storeBuild?: boolean | undefined
  }
  interface UiState {
    /** The window is about to go, and waits for the disk. */
    quitToken?: Id | undefined
  }
  interface Effects {
    /** The event follows once all is on the disk that was to be stored until now. */
    whenStored: AppEvent
  }
  interface Subscriptions {
    backups: () => AppDb['backups']
  }
  interface Events extends Omit<DesktopNews, 'switch-topic'> {
    /** The window or the whole program is about to go. */
    'quit-request': NoParams
    'await-disk': { token: Id }
    'finish-quit': { token: Id }
    /** From here on changes of the open draft count. */
    'watch-for-backup': NoParams
    'back-up-if-changed': NoParams
    'choose-backup-folder': NoParams
    'list-snapshots': NoParams
    /** Makes scripts of the newest copies of a draft; the present script stays as it is. */
    'recover-backups': { draftId: Id; count: number }
    'recover-backup': { draftId: Id; fileName: string }
    'backup-recovered': { title: string } & Answered<CreateScriptAnswer>
    'backup-not-recovered': Refused
  }
}
