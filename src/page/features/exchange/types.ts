import type { Document, OrderPath } from '#domain/document'
import type { OutlineChoice } from '#domain/exchange'
import type { FinalDraftExport } from '#domain/exchange/final-draft'
import type { Id, Time } from '#domain/ids'
import type { AppEvent, ModalEntry, NoParams, Topic } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { CreateScriptAnswer, ExportAnswer, ExportRequest, LeftOut, Snapshot, StoredPictures } from '#protocol'

/** `treatment`: the outline alone. */
export type ExportFormat = 'pdf' | 'fountain' | 'plain-text' | 'treatment' | 'comments' | 'fdx' | 'word' | 'epub'

/** How changes are told from the rest: as on the screen, not at all, those of some revisions, or as chosen for this file. */
export type ChangeMarkMode = 'screen' | 'none' | 'revision' | 'custom'

/** What a writer chose in the export dialog. */
export type ExportOptions = Partial<
  Pick<
    ExportRequest,
    | 'area'
    | 'fromPage'
    | 'toPage'
    | 'character'
    | 'titlePage'
    | 'sceneNumbers'
    | 'noHighlights'
    | 'withAlts'
    | 'withComments'
    | 'tags'
    | 'font'
    | 'watermark'
    | 'revisionIds'
    | 'showStars'
    | 'colorMode'
  >
> & {
  format?: ExportFormat
  changemarks?: ChangeMarkMode
  includeNotes?: boolean
  includeOutline?: boolean
  includeStash?: boolean
  outline?: OutlineChoice
  outlineFormat?: 'pdf' | 'text'
  inboxBeats?: boolean
  /** The desktop program prints it itself. */
  local?: boolean
}

export type ExportArea = NonNullable<ExportOptions['area']>

export interface ImportPlace {
  orderPath?: OrderPath
  /** Absent: in front of everything. */
  afterId?: Id
}

export interface PicturedText {
  name: string
  fileName: string
  content: string
  /** Where they lie in the file, and where they are now. */
  pictures: Readonly<Record<string, string>>
}

declare module '#page/core' {
  interface AppDb {
    /** What was last chosen for the export of each script, by its id and the kind of version. */
    lastExports?: Readonly<Record<Id, Readonly<Record<string, ExportOptions>>>>
  }
  interface UiValues {
    'export-options': ExportOptions
    'export-preset-name': string
    /** The part of the dialog that is unfolded. */
    'export-section': string
  }
  interface Modals {
    export: undefined
  }
  interface UiState {
    exporting?: boolean
    /** Files are held over the window. */
    fileDragOver?: boolean
  }
  interface Effects {
    /** A file for the writer's own disk. With `isBinary` a text is Base64, for the desktop program. */
    saveFile: { name: string } & ({ content: string | Uint8Array; type: string; isBinary?: boolean } | { url: string })
    /** A text that names pictures goes out as one file with them. */
    saveWithPictures: PicturedText
    writeFinalDraft: { name: string; source: FinalDraftExport }
  }
  interface Subscriptions {
    /** The dialog's choices over what holds without them. */
    'export-options': () => ExportOptions
    'exporting?': () => boolean | undefined
    /**
     * Revisions whose changes can be marked, the oldest first, without the very first: nothing changed before that. The
     * one in work goes by the draft's id and has no date.
     */
    'markable-revisions': () => readonly (Pick<Snapshot, 'id' | 'revisionColor'> & Partial<Snapshot>)[]
    /** What is on show has changes that a file would mark. */
    'prints-marks?': () => boolean
    /** The project forbids this account to export. */
    'export-restricted?': () => boolean
    'file-drag-over?': () => boolean | undefined
  }
  interface Events {
    'open-export-dialog': { close?: boolean; format?: ExportFormat }
    'change-export-options': ExportOptions
    /**
     * Without options those of the dialog count. `allowed`: the server has said that texts may leave. `byServer`: the
     * page couldn't write the file.
     */
    export: { options?: ExportOptions; topic?: Topic; allowed?: boolean; byServer?: boolean }
    /** A file of the open document that the server writes. Until `deadline` it waits for the server to have every letter. */
    'request-export': { params: ExportRequest; done: AppEvent; topic?: Topic; deadline?: Time; from?: ModalEntry }
    /** `done` closes the dialog that it was asked for in, and no other. */
    'export-succeeded': Answered<ExportAnswer & object> & { unsynced?: boolean; done: AppEvent; from?: ModalEntry }
    'export-failed': Refused & { from?: ModalEntry }
    'download-content': { name: string; extension: string; content: string | Uint8Array }
    'text-zipped': { name: string; content: string | Uint8Array; isWhole: boolean }
    /** Says what of a file has no place in a document. */
    'file-partly-read': { leftOut: readonly LeftOut[]; fileName?: string }
    'final-draft-written': { name: string; content: string; document: Document }
    'download-exported-file': { url: string; name: string; extension: string; draftId?: Id }

    'name-export-preset': NoParams
    'save-export-preset': NoParams
    'choose-export-preset': { presetId: Id }

    'file-drag-over': { over: boolean }
    /** Files that were let go: over the desk, or over a document, where `place` says between which paragraphs. */
    'files-dropped': { files: readonly File[]; place?: ImportPlace }
    /** Brings what a file says into the open document. */
    'import-into-document': { file: File } & ImportPlace
    'file-read-for-document': Answered<StoredPictures & { leftOut?: LeftOut[] }> & ImportPlace & { topic: Topic }
    /** One after the other, without opening any. */
    'import-scripts': {
      files: readonly File[]
      projectId?: Id
      imported?: number
      /** What was made last, and of which file. */
      response?: CreateScriptAnswer
      fileName?: string
    }
    'script-not-imported': {
      fileName: string
      tooLarge?: boolean
      rest: readonly File[]
      projectId?: Id
      imported: number
    } & Refused
  }
}
