import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { AppEvent, NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { CreateScriptAnswer, DesktopNews, OperatingSystem, PageMenus, SnapshotFiles } from '#protocol'
import type { LinkParams } from '../desktop-app'

export interface UpdateState {
  percent?: number
  downloaded?: boolean
  error?: string
  dismissed?: boolean
}

declare module '#page/core' {
  interface AppDb {
    backups?: {
      /** Where copies for people go. */
      folder?: string
      known?: SnapshotFiles
      /** The open draft as it was opened or last backed up. */
      last?: Document
    }
    updateState?: UpdateState
  }
  interface Environment {
    os?: OperatingSystem
    storeBuild?: boolean
    /** Of the server that the program came set up for. */
    baseServerId?: string
  }
  interface UiState {
    /** The window is about to go, and waits for the disk. */
    quitToken?: Id
    /** As the program shows them now. */
    nativeMenus?: PageMenus
    /** The browser was asked to sign somebody in here; by this its answer is known. */
    browserSignIn?: string
    /** What a link wanted while nobody was signed in. */
    linkAfterSignIn?: LinkParams
    /** The program is turning to another server. */
    changingServer?: boolean
  }
  interface Effects {
    /** The event follows once all is on the disk that was to be stored until now. */
    whenStored: AppEvent
    /** Clears what is left of the present server, and starts the program anew; without a source, with its own one. */
    changeServer: { source?: string }
    /** Looks into a configuration, and asks whether it may be applied. */
    readConfig: { source: string }
  }
  interface Subscriptions {
    backups: () => AppDb['backups']
    'update-state': () => UpdateState | undefined
  }
  interface Events extends Omit<DesktopNews, 'switch-topic'> {
    /** The window or the whole program is about to go. */
    'quit-request': NoParams
    'await-disk': { token: Id }
    'finish-quit': { token: Id }
    'base-server-known': { id: string }
    'follow-kept-link': NoParams
    /** In the browser people are signed in already, or know how. */
    'sign-in-by-browser': { signUp?: boolean }
    'ask-to-change-server': { source: string; name: string; host: string }
    'change-server': { source?: string }
    'server-not-changed': { message?: string }
    'use-standard-config': NoParams
    'restart-app': NoParams
    'refresh-menu': NoParams
    'check-updates': NoParams
    'install-update': NoParams
    'dismiss-update-progress': NoParams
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
