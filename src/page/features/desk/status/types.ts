import type { Day, Id } from '#domain/ids'
import type { StatusChange } from '#domain/statuses'
import type { NoParams } from '#page/core'
import type { AuditLogEntry, HistoryPart, Script, Statuses, StatusHistoryEntry, StatusKind } from '#protocol'

declare module '#page/core' {
  interface Forms {
    'change-status': {
      assignedIds: readonly Id[]
      dueDate: Day | undefined
      status: string | undefined
      message: string
      /** As it was when the dialog opened. */
      before: Script['workflow']
    }
  }
  interface Modals {
    'change-status': { scriptId: Id }
  }
  interface UiValues {
    'status-panel': 'status' | 'audit-log'
  }
  interface Subscriptions {
    'status-history': (scriptId: Id, before?: number) => HistoryPart<StatusHistoryEntry> | undefined
    'audit-log': (draftId: Id, before?: number) => HistoryPart<AuditLogEntry> | undefined
    /** The project that the settings are about: the one on the desk, or that of the open script. */
    'settings-project-id': () => Id | undefined
    /** Whose lists of statuses hold here. */
    'status-owner': () => { projectId: Id } | { scriptId: Id } | undefined
    'status-lists': () => Statuses | undefined
  }
  interface Events {
    'reorder-statuses': { kind: StatusKind; order: readonly string[] }
    'save-status': { kind: StatusKind; status: StatusChange; isNew?: true }
    /** Asks first when scripts have it. */
    'ask-delete-status': { kind: StatusKind; key: string; label: string }
    'delete-status': { kind: StatusKind; key: string }
    'set-script-status': { scriptId: Id; status?: string }
    'open-change-status': { scriptId: Id }
    /** With what the dialog holds. */
    'update-document-status': { scriptId: Id }
    /** What the panel shows of the open script. */
    'fetch-status-panel': NoParams
  }
}
