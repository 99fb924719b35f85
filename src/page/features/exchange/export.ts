import { paragraphsOfOrder } from '#domain/document'
import { documentToMarkdown, paragraphsToPlainText } from '#domain/exchange'
import { set } from '#domain/operations'
import { type AppDb, defineEvents, type EffectsMap, type EventContext, uiValue } from '#page/core'
import { syncSettled } from '#page/sync'
import type { ExportRequest } from '#protocol'
import { exportFileName } from './file-name'
import type { ExportOptions } from './types'

/** How long an export waits for the server to have every letter, and how often it looks. */
const longestWait = 5000
const waitStep = 200

export const defaultOptions: ExportOptions = { format: 'pdf', area: 'full', titlePage: true, sceneNumbers: true }

export const exportOptions = (db: AppDb): ExportOptions => ({ ...defaultOptions, ...uiValue(db, 'export-options') })

/** The version that is shown: its draft, and the address that writes it to a file. */
function exportPath([kind, id = '', draftId = '', otherId = '']: AppDb['topic']): string {
  const paths: Record<string, string> = {
    drafts: `/drafts/${id}`,
    revisions: `/drafts/${draftId}/revisions/${id}`,
    snapshots: `/drafts/${draftId}/snapshots/${id}`,
    'snapshots/compare': `/drafts/${draftId}/snapshots/${id}/compare/${otherId}`,
  }
  const path = paths[kind]
  if (!path) throw new Error(`No matching clause: ${kind}`)
  return `${path}/export`
}

function selectedIds(db: AppDb): string[] | undefined {
  const { focusState } = db.ui
  return focusState?.length ? [focusState.paragraphId] : undefined
}

function textFile(db: AppDb, options: ExportOptions, name: string): EffectsMap {
  const ids = options.area === 'selection' ? selectedIds(db) : undefined
  const paragraphs = paragraphsOfOrder(db, undefined, ids)
  const prose = db.appId === 'quorvel'
  const content =
    options.format === 'plain-text'
      ? paragraphsToPlainText(paragraphs)
      : documentToMarkdown(db.document!, { paragraphs })
  const extension = options.format === 'plain-text' ? 'txt' : prose ? 'md' : 'fountain'
  return { dispatchAfter: [['download-content', { name, extension, content }]] }
}

function refusal({ translate }: EventContext): EffectsMap {
  const text = translate('export.restricted', 'Export is disabled for this project.')
  return {
    dbUpdates: [set(['ui', 'exporting'], false)],
    dispatch: [['add-toast', { kind: 'error', text, duration: 5000 }]],
  }
}

export const events = defineEvents({
  'open-export-dialog': ({ db, read }, { close, format }) => {
    const open = !close && !(read('modal-open?') && read('modal-entry')?.modalKey === 'export')
    if (!open) return { dispatch: [['close-modal']] }
    const lastPage = (db.ui.analysis?.lastPage ?? 0) + 1
    const options: ExportOptions = {
      fromPage: 1,
      toPage: lastPage,
      ...uiValue(db, 'export-options'),
      ...(format && { format }),
    }
    return {
      dbUpdates: [set(['ui', 'values', 'export-options'], options)],
      dispatch: [['open-modal', { modalKey: 'export' }]],
    }
  },
  'change-export-options': ({ db }, changes) => ({
    dbUpdates: [set(['ui', 'values', 'export-options'], { ...uiValue(db, 'export-options'), ...changes })],
  }),
  export: (context, { options: asked, topic, deadline = context.now + longestWait }) => {
    const { db, read, now } = context
    if (!db.document || (topic && topic.join() !== db.topic.join()))
      return { dbUpdates: [set(['ui', 'exporting'], false)] }
    if (read('export-restricted?')) return refusal(context)
    const options = { ...exportOptions(db), ...asked }
    const { format, includeNotes: _notes, includeOutline: _outline, ...chosen } = options
    const name = exportFileName(read('current-script')?.title ?? '')
    if (format !== 'pdf') return textFile(db, options, name)

    const busy = set(['ui', 'exporting'], true)
    const unsynced = !syncSettled(db)
    if (unsynced && now < deadline)
      return {
        dbUpdates: [busy],
        dispatch: [{ event: ['export', { options: asked, topic: db.topic, deadline }], delayMs: waitStep }],
      }
    const params: ExportRequest = { ...chosen, exportKind: 'document', format, name, edition: db.appId }
    if (options.area === 'selection') params.paragraphIds = selectedIds(db)
    return {
      dbUpdates: [busy],
      webRequest: {
        method: 'POST',
        path: exportPath(db.topic),
        params,
        onSuccess: ['export-succeeded', { unsynced }],
        onFailure: ['export-failed', {}],
      },
    }
  },
  'export-succeeded': ({ translate }, { response, unsynced }) => ({
    dbUpdates: [set(['ui', 'exporting'], false)],
    dispatch: [
      ...(unsynced
        ? [
            [
              'add-toast',
              {
                kind: 'warn',
                duration: 8000,
                text: translate(
                  'export.unsynced',
                  'Some parts of your document may be different than your PDF export.',
                ),
              },
            ] as const,
          ]
        : []),
      ['download-exported-file', response!] as const,
      ['open-export-dialog', { close: true }] as const,
    ],
  }),
  'export-failed': ({ translate }, { error, told }) => ({
    dbUpdates: [set(['ui', 'exporting'], false)],
    dispatch: told
      ? []
      : [
          [
            'add-toast',
            {
              kind: 'error',
              text: error?.message ?? translate('export.failed', 'Error while exporting.'),
              contactSupport: true,
            },
          ],
        ],
  }),
  'download-exported-file': (_context, { url }) => ({ openWindow: { url } }),
  'download-content': (_context, { name, extension, content }) => ({
    saveFile: { name: `${name}.${extension}`, content, type: 'text/plain;charset=utf-8' },
  }),
})
