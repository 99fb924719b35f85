import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { Calls, Commands, ExportStatus, TableReadPushes } from '#protocol'

/** What the page itself does before the server begins. `failed`: it never came to that. */
export interface LocalJob {
  state: 'preparing' | 'reviewing' | 'submitting' | 'failed'
  token: Id
  message?: string
}

/** By draft. */
export interface TableReadExports {
  jobs?: Readonly<Record<Id, LocalJob | undefined>>
  statuses?: Readonly<Record<Id, ExportStatus>>
  /** Whose progress is shown in a dialog. */
  progressDraft?: Id
}

/** How far the recording of the open draft is, whoever is at it. */
export interface ExportJob extends Partial<Omit<ExportStatus, 'state'>> {
  state: LocalJob['state'] | ExportStatus['state']
  isActive: boolean
}

interface Step {
  draftId: Id
  /** A step of an older export does nothing. */
  token: Id
}

declare module '#page/core' {
  interface UiState {
    tableReadExports?: TableReadExports
  }
  interface Events {
    /** Starts to record the open draft, goes on where somebody has to look at the voices, or shows how far it is. */
    'start-export': NoParams
    'prepare-export': Step
    'submit-export': Step
    'export-refused': Step & Refused
    /** Whatever was lost on the way: nobody waits longer than this. */
    'export-watchdog': Step
    'stop-export': NoParams
    /** The writer leaves while the voices are looked at. */
    'leave-export': Step
    'export-not-stopped': Refused
    'export-status': TableReadPushes['export-status']
    'refresh-export-status': NoParams
    'export-status-refreshed': Answered<Commands['refresh-export-status']['answer']>
    'download-recording': { exportId: Id }
    'recording-fetched': Answered<Calls['fetch-recording']['answer']>
    'delete-recording': { exportId: Id }
    'recording-deleted': { exportId: Id }
    'dismiss-export-status': NoParams
    'close-export-dialog': NoParams
  }
  interface Subscriptions {
    'table-read-exports': () => TableReadExports | undefined
    'export-job': () => ExportJob | undefined
    /** Whether the panel tells of it: until it is over and somebody has seen that. */
    'export-card?': () => boolean
    'export-dialog?': () => boolean
  }
}
