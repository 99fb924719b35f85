/*
 * Brings changes made in Final Draft back into the open script. A picked file passes through
 * 'find-version' and 'start', which collect what is known of the script as it last left, and a
 * worker then compares it with the text. Its preview is shown in a dialog, and only 'confirm'
 * changes the document. The running job in `ui.reimportJob` links these steps: its id tells
 * current answers from outdated ones, and its document is the base of the computed operations.
 */
import type { Document } from '#domain/document'
import type { ExportedScript } from '#domain/exchange/final-draft'
import { mergeRevisionOrder, type RevisionChange } from '#domain/history'
import type { Id } from '#domain/ids'
import { formatPageLength } from '#domain/layout'
import { followDocument } from '#domain/operations'
import type { Path } from '#domain/paths'
import { type AppEvent, defineEvents, type EffectsMap, type EventContext, event, type NoParams, set } from '#page/core'
import type { Answered } from '#page/sync'
import type { ReImportPreview } from '#protocol'
import { tooLargeText } from './import-file'

interface TextFile {
  name: string
  text: string
}

/** What is shown before anybody agrees to it. */
export interface ReImportInfo extends Pick<ReImportPreview, 'summary' | 'isOlder'> {
  fileName: string
  revisionChanges: readonly RevisionChange[]
}

/**
 * Lives from the start until the changes are applied, turn out to be none, or fail. A new start
 * replaces it, which makes late answers to the old one void.
 */
interface ReImportJob {
  id: Id
  file: TextFile
  /** The script that the file was compared with. */
  document: Document
  /**
   * Missing until the worker has answered, and nothing can be confirmed before that.
   */
  preview?: ReImportPreview
}

declare module '#page/core' {
  interface UiState {
    reimportJob?: ReImportJob
  }
  interface Modals {
    're-import-fdx-confirm': ReImportInfo
  }
  interface Effects {
    pickFinalDraft: true
  }
  interface Events {
    're-import-fdx/pick': NoParams
    're-import-fdx/file-picked': { file: File; text?: string }
    /** `value`: the script as it was when it last left for Final Draft, or came from there, if this browser knows it. */
    're-import-fdx/find-version': { file: TextFile; value?: unknown }
    /** `response`: the script as it was when it left, whoever sent it. */
    're-import-fdx/start': { file: TextFile; own?: ExportedScript } & Answered<{
      document?: Document
    }>
    're-import-fdx/preview-ready': { id: Id; preview: ReImportPreview }
    'reimport-preview-failed': { id: Id; message: string; name?: string; stack?: string }
    're-import-fdx/confirm': NoParams
  }
}

const setJob = (job: ReImportJob | undefined) => set(['ui', 'reimportJob'], job)

const revisionsOf = ({ read }: EventContext, { revisions }: ReImportPreview) => {
  // A script without an order of its own has nothing that the usual one of another program could change.
  const own = read('current-script')?.settings.revisionOrder
  return own && revisions ? mergeRevisionOrder(own, revisions) : undefined
}

/** Where a draft is kept as it was when it left for Final Draft. */
export const exportedDraftPath = (draftId: Id): Path => ['finalDraftExports', draftId]

/**
 * The cache entry is what 'file-picked' reads next time, so a later file is compared with the
 * state reached now. It is written even when there was nothing to change.
 */
const keepExported = ({ read }: EventContext, { exported }: ReImportPreview): EffectsMap['localDb'] => [
  { query: ['db/set-cache', { entries: [[exportedDraftPath(read('current-draft-id') ?? ''), exported]] }] },
]

/**
 * Everything goes out in one set of effects. Clearing the job here also means that a second
 * confirmation finds no preview and does nothing.
 */
function applied(context: EventContext, { document, preview }: Required<ReImportJob>): EffectsMap {
  const { db, read, translate } = context
  const scriptId = read('current-script-id')
  const revisions = revisionsOf(context, preview)
  return {
    // What anybody has written since then stays, too.
    docOps: followDocument(document, db.document!, preview.ops),
    localDb: keepExported(context, preview),
    dbUpdates: [setJob(undefined)],
    dispatch: [
      event('close-modal'),
      ...(scriptId && revisions?.changes.length
        ? [event('update-script-settings', { scriptId, changes: [[['revisionOrder'], revisions.revisionOrder]] })]
        : []),
      event('add-toast', {
        kind: 'success',
        duration: 3000,
        text: translate('re-import.done', 'Revision re-imported'),
      }),
    ],
  }
}

/** A script that was edited in Final Draft comes home: what was changed there, and nothing else, is changed here. */
export const events = defineEvents({
  're-import-fdx/pick': () => ({ pickFinalDraft: true }),
  're-import-fdx/file-picked': ({ read, translate }, { file, text }) => {
    // Undefined stands for a file over the limit; an empty text goes on.
    if (text === undefined)
      return { dispatch: [event('add-toast', { kind: 'error', heading: file.name, text: tooLargeText(translate) })] }
    const find: AppEvent = event('re-import-fdx/find-version', { file: { name: file.name, text } })
    const path = exportedDraftPath(read('current-draft-id') ?? '')
    // Success and failure lead to the same event, so a missing cache entry only means that `value`
    // is absent.
    return { localDb: [{ query: ['db/read-cache', { path }], onSuccess: find, onFailure: find }] }
  },
  're-import-fdx/find-version': ({ db, read }, { file, value }) => {
    const own = value as ExportedScript | undefined
    const draftId = read('current-draft-id')
    const start: AppEvent = event('re-import-fdx/start', { file, own })
    // Without a draft or a connection the server can't be asked, and the comparison starts with
    // what this browser knows. A failed request goes the same way.
    if (draftId === undefined || !db.env.connected) return { dispatch: [start] }
    const params = { draftId, text: file.text }
    return { backendRequests: [{ request: ['find-exported-version', params], onSuccess: start, onFailure: start }] }
  },
  're-import-fdx/start': ({ db, newId, translate }, { file, own, response }) => {
    if (!db.document) return undefined
    const id = newId()
    const title = translate('re-import.running', 'Calculating changes')
    // The document is kept as it is at this moment, because the operations will refer to it even
    // if somebody goes on writing. The old loader message is cleared, or the spinner would open
    // with the progress of an earlier run.
    return {
      dbUpdates: [setJob({ id, file, document: db.document })],
      dispatch: [
        event('set-ui-value', { key: 'loader-message', value: undefined }),
        event('open-modal', { modalKey: 'spinner', info: { title, indeterminate: true } }),
      ],
      workerMessages: [['analyzer.reimport/run', { id, text: file.text, last: own, left: response?.document }]],
    }
  },
  'reimport-progress': ({ db, translate }, { id, done = 0, total }) => {
    // Progress of a job that has been replaced or ended is ignored.
    if (db.ui.reimportJob?.id !== id) return undefined
    const pages = (lines: number) => formatPageLength(lines)?.trim() ?? '0'
    // A missing total means the last phase, without numbers. Otherwise 1620 of 6480 lines give 25;
    // rounding down keeps 100 for the true end, and the lower bound of 1 avoids a division by
    // zero.
    const value =
      total === undefined
        ? translate('re-import.finishing', 'Finishing changes...')
        : translate('re-import.progress', '%1/ ~%2 pages (%3%)', [
            pages(done),
            pages(total),
            Math.floor((100 * done) / Math.max(1, total)),
          ])
    return { dispatch: [event('set-ui-value', { key: 'loader-message', value })] }
  },
  're-import-fdx/preview-ready': (context, { id, preview }) => {
    const { db, translate } = context
    const { reimportJob: job } = db.ui
    if (job?.id !== id) return undefined
    const revisionChanges = revisionsOf(context, preview)?.changes ?? []
    // A file can differ in its revisions alone, so both lists have to be empty before it counts as
    // the same.
    if (preview.ops.length === 0 && revisionChanges.length === 0) {
      const text = translate('re-import.nothing', 'This file says the same as your script.')
      return {
        dbUpdates: [setJob(undefined)],
        localDb: keepExported(context, preview),
        dispatch: [event('close-modal'), event('add-toast', { kind: 'info', heading: job.file.name, text })],
      }
    }
    const { summary, isOlder } = preview
    const info: ReImportInfo = { fileName: job.file.name, summary, isOlder, revisionChanges }
    // The job keeps the full preview with its operations, while the dialog gets only the summary
    // and the revision changes.
    return {
      dbUpdates: [setJob({ ...job, preview })],
      dispatch: [event('close-modal'), event('open-modal', { modalKey: 're-import-fdx-confirm', info })],
    }
  },
  'reimport-preview-failed': ({ db, translate }, { id, name = 'Error', message, stack }) => {
    if (db.ui.reimportJob?.id !== id) return undefined
    const text = translate('re-import.failed', 'Could not calculate changes. Please try again.')
    // The error arrives as separate fields and is put together again, so that the report carries
    // the name and stack from where it happened.
    return {
      dbUpdates: [setJob(undefined)],
      reportError: { kind: 're-import-fdx--preview-failed', error: Object.assign(new Error(message), { name, stack }) },
      dispatch: [event('close-modal'), event('add-toast', { kind: 'error', text })],
    }
  },
  're-import-fdx/confirm': (context) => {
    const { document, ui } = context.db
    // The preview is taken out and checked by itself: having one proves that the job is there and
    // complete.
    const { preview, ...job } = ui.reimportJob ?? {}
    return document && preview ? applied(context, { ...(job as ReImportJob), preview }) : undefined
  },
})
