import type { Day, Id } from '#domain/ids'
import type { NoParams } from '#page/core'

declare module '#page/core' {
  interface Forms {
    'change-status': {
      assignedIds: readonly Id[]
      dueDate: Day | undefined
      status: string | undefined
      message: string
    }
  }
  interface Modals {
    'change-status': { scriptId: Id }
  }
  interface Events {
    'set-script-status': { scriptId: Id; status?: string }
    'open-change-status': { scriptId: Id }
    /** With what the dialog holds. */
    'update-document-status': { scriptId: Id }
    'document-status-updated': NoParams
    /** Of the open script. */
    'fetch-status-history': NoParams
  }
}
