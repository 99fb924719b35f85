import type { Id, Time } from '#domain/ids'
import type { Topic } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { ExportAnswer, ExportRequest } from '#protocol'

export type ExportFormat = 'pdf' | 'fountain' | 'plain-text'

/** What a writer chose in the export dialog. */
export type ExportOptions = Partial<
  Pick<
    ExportRequest,
    'area' | 'fromPage' | 'toPage' | 'character' | 'titlePage' | 'sceneNumbers' | 'noHighlights' | 'watermark'
  >
> & {
  format?: ExportFormat
  includeNotes?: boolean
  includeOutline?: boolean
}

declare module '#page/core' {
  interface UiValues {
    'export-options': ExportOptions
  }
  interface Modals {
    export: undefined
  }
  interface UiState {
    exporting?: boolean
  }
  interface Effects {
    /** A file for the writer's own disk. */
    saveFile: { name: string; content: string; type: string }
  }
  interface Subscriptions {
    /** The dialog's choices over what holds without them. */
    'export-options': () => ExportOptions
    'exporting?': () => boolean
    /** The project forbids this account to export. */
    'export-restricted?': () => boolean
  }
  interface Events {
    'open-export-dialog': { close?: boolean; format?: ExportFormat }
    'change-export-options': ExportOptions
    /** Without options those of the dialog count. `deadline`: until then it waits for the server to have every letter. */
    export: { options?: ExportOptions; topic?: Topic; deadline?: Time }
    'export-succeeded': Answered<ExportAnswer & object> & { unsynced?: boolean }
    'export-failed': Refused
    'download-content': { name: string; extension: string; content: string }
    'download-exported-file': { url: string; name: string; extension: string; draftId?: Id }
  }
}
