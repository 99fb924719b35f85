import type { Id } from '#domain/ids'
import type { Path } from '#domain/paths'
import type { AppEvent, NoParams } from '#page/core'
import type { CacheEntries, Refused } from '#page/sync'
import type { Script } from '#protocol'

declare module '#page/core' {
  interface Forms {
    'delete-script': { confirmation: string }
  }
  interface UiValues {
    'script-title': string
    'script-subtitle': string
    'project-choice': Id
  }
  interface Events {
    'script-change-refused': { scriptId: Id; before: Readonly<Partial<Script>>; failure: string } & Refused
    'toggle-pin-script': { scriptId: Id }
    'archive-script': { scriptId: Id }
    'unarchive-script': { scriptId: Id }
    'rename-script': { scriptId: Id }
    'save-script-title': { scriptId: Id }
    'move-script-to-project': { scriptId: Id }
    'save-script-project': { scriptId: Id }
    'move-script': { scriptId: Id; projectId?: Id }
    'ask-delete-script': { scriptId: Id }
    'cancel-delete-script': NoParams
    'delete-script': NoParams
    'script-deleted': { scriptId: Id; draftIds?: readonly Id[] }
    'reset-offline-cache': { scriptId: Id; draftIds?: readonly Id[]; quiet?: boolean }
    'export-script': { scriptId: Id }
    'open-script-of-address': { scriptId: Id }
    'export-once-loaded': NoParams
    /** What the desk lists, as this machine has it. */
    'look-for-desk-records': NoParams
    'desk-records-found': { value?: CacheEntries }
    'update-script-record': { scriptId: Id; changes: Readonly<Partial<Script>> }
    /** Shared by all who work on the script. `next` follows when the server has them. */
    'update-script-settings': {
      scriptId: Id
      /** `read`: the text that a new one was made of, for those who write there at once. */
      changes: readonly (readonly [path: Path, value: unknown, read?: string])[]
      next?: AppEvent
    }
    'add-script-tag': { scriptId: Id; tag: string }
    'remove-script-tag': { scriptId: Id; tag: string }
  }
}
