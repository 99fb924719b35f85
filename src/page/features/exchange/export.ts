import { paragraphsOfOrder } from '#domain/document'
import {
  documentToMarkdownSections,
  outlineToMarkdown,
  paragraphsToPlainText,
  type TextSection,
  type TitleBlock,
  withTitleBlock,
} from '#domain/exchange'
import { set } from '#domain/operations'
import { type AppDb, type AppEvent, defineEvents, type EffectsMap, type EventContext, uiValue } from '#page/core'
import { scriptImageUrl } from '#page/kit'
import { syncSettled } from '#page/sync'
import type { ExportRequest } from '#protocol'
import { exportFileName, versionName } from './file-name'
import { outlineChoice } from './outline'
import { exportOptions, exportPath, exportRequest, selectedIds } from './request'
import type { ExportOptions } from './types'

/** How long an export waits for the server to have every letter, and how often it looks. */
const longestWait = 5000
const waitStep = 200

const setExporting = (busy: boolean) => set(['ui', 'exporting'], busy)
const setOptions = (options: ExportOptions) => set(['ui', 'values', 'export-options'], options)

const pageCount = ({ ui }: AppDb) => (ui.analysis?.lastPage ?? 0) + 1

/** The first page: the script's own name and writers, and what its draft says about them. */
function titleBlock({ read }: EventContext): TitleBlock {
  const { title = '', subtitle = '', writtenBy = '' } = read('current-script') ?? {}
  const { titlePage: page = {} } = read('draft-settings')
  return {
    title: { text: title, bold: page.titleBold, underline: page.titleUnderline },
    subtitle: { text: subtitle, bold: page.subtitleBold, underline: page.subtitleUnderline },
    ...(writtenBy.trim() && { credit: { text: page.writtenBy ?? 'Written by' } }),
    author: { text: writtenBy },
    source: page.extraInfo,
    contactLeft: page.contactLeft,
    contact: page.contact,
  }
}

function textFile(context: EventContext, options: ExportOptions): EffectsMap {
  const { db, read, now } = context
  const isPlain = options.format === 'plain-text'
  const isProse = db.appId === 'quorvel'
  const selected = options.area === 'selection' ? selectedIds(db) : undefined
  const paragraphs = paragraphsOfOrder(db, undefined, selected)
  const sections: (TextSection | false | undefined)[] = [
    options.includeOutline && 'outline',
    options.includeNotes && 'notes',
    options.includeStash && 'stash',
  ]
  const text = isPlain
    ? paragraphsToPlainText(paragraphs)
    : documentToMarkdownSections(
        db.document!,
        sections.filter((section) => !!section),
        {
          paragraphs,
          imageBase: scriptImageUrl(db.env.clientConfig?.filesUrl, read('current-script-id') ?? '', '').slice(0, -1),
        },
      )
  // Prose says itself what it is called.
  const content = isPlain ? text : withTitleBlock(isProse || selected ? {} : titleBlock(context), text)
  const extension = isPlain ? 'txt' : isProse ? 'md' : 'fountain'
  const name = exportFileName(read('current-script')?.title ?? '', versionName(db, now))
  return {
    dbUpdates: [setExporting(false)],
    dispatchAfter: [
      ['download-content', { name, extension, content }],
      ['open-export-dialog', { close: true }],
    ],
  }
}

/** A plan of the story, for those who go on with it elsewhere. */
const outlineFile = ({ db }: EventContext, options: ExportOptions): EffectsMap => ({
  dbUpdates: [setExporting(false)],
  dispatchAfter: [
    [
      'download-content',
      {
        name: 'outline',
        extension: 'txt',
        content: outlineToMarkdown(db.document!, {
          choice: outlineChoice(db.document, options),
          withInbox: options.inboxBeats === true,
        }),
      },
    ],
    ['open-export-dialog', { close: true }],
  ],
})

/** What the page writes by itself; nothing for what only the server can. */
function writerOf({ format, outlineFormat }: ExportOptions): typeof textFile | undefined {
  if (format === 'treatment') return outlineFormat === 'text' ? outlineFile : undefined
  return format === 'pdf' ? undefined : textFile
}

function refusal({ translate }: EventContext): EffectsMap {
  const text = translate('export.restricted', 'Export is disabled for this project.')
  return {
    dbUpdates: [setExporting(false)],
    dispatch: [['add-toast', { kind: 'error', text, duration: 5000 }]],
  }
}

/** Somebody who has a share in the script alone doesn't get to see its project's rules; the server knows them. */
function askWhetherAllowed({ db }: EventContext, options: ExportOptions | undefined): EffectsMap {
  const params: ExportRequest = {
    exportKind: 'document',
    format: 'text',
    name: 'empty',
    edition: db.appId,
    paragraphIds: [],
  }
  return {
    dbUpdates: [setExporting(true)],
    webRequest: {
      method: 'POST',
      path: exportPath(db.topic),
      params,
      onSuccess: ['export', { options, topic: db.topic, allowed: true }],
      onFailure: ['export-failed', {}],
    },
  }
}

function rulesKnown({ read }: EventContext): boolean {
  const projectId = read('current-project-id')
  return projectId === undefined || read('project-by-id', projectId)?.settings !== undefined
}

/** What was chosen, for the next time; whom and what it was about is another matter then. */
function rememberOptions({ db, read }: EventContext): EffectsMap['dbUpdates'] {
  const scriptId = read('current-script-id')
  const { area: _area, character: _character, fromPage: _from, toPage: _to, ...chosen } = exportOptions(db)
  const { revisionIds: _revisions, ...options } = chosen
  return scriptId === undefined ? [] : [set(['lastExports', scriptId, db.topic[0]], options)]
}

export const events = defineEvents({
  'open-export-dialog': ({ db, read }, { close, format }) => {
    const isOpen = read('modal-open?') && read('modal-entry')?.modalKey === 'export'
    if (close || isOpen) return isOpen ? { dispatch: [['close-modal']] } : undefined
    const last = db.lastExports?.[read('current-script-id') ?? '']?.[db.topic[0]]
    return {
      dbUpdates: [setOptions({ ...last, fromPage: 1, toPage: pageCount(db), ...(format && { format }) })],
      dispatch: [['open-modal', { modalKey: 'export' }]],
    }
  },
  'change-export-options': ({ db, read }, changes) => {
    const options = { ...uiValue(db, 'export-options'), ...changes }
    if (options.area === 'sides') options.character ??= read('speaking-characters')[0]?.name
    return { dbUpdates: [setOptions(options)] }
  },
  export: (context, { options: asked, topic, deadline = context.now + longestWait, allowed }) => {
    const { db, read, now } = context
    if (!db.document || (topic && topic.join() !== db.topic.join())) return { dbUpdates: [setExporting(false)] }
    if (read('export-restricted?')) return refusal(context)
    const options = { ...exportOptions(db), ...asked }
    const write = writerOf(options)
    if (write) return allowed || rulesKnown(context) ? write(context, options) : askWhetherAllowed(context, asked)

    if (db.env.connected === false) {
      const text = context.translate(
        'export.offline',
        'You are offline. PDFs can be made again once you are connected.',
      )
      return { dbUpdates: [setExporting(false)], dispatch: [['add-toast', { kind: 'warn', text }]] }
    }
    if (options.changemarks === 'revision' && read('markable-revisions').length === 0) {
      const text = context.translate('export.no-revisions', 'No revisions found for this draft.')
      return { dbUpdates: [setExporting(false)], dispatch: [['add-toast', { kind: 'error', text, duration: 5000 }]] }
    }
    const unsynced = !syncSettled(db)
    if (unsynced && now < deadline)
      return {
        dbUpdates: [setExporting(true)],
        dispatch: [{ event: ['export', { options: asked, topic: db.topic, deadline }], delayMs: waitStep }],
      }
    return {
      dbUpdates: [setExporting(true)],
      webRequest: {
        method: 'POST',
        path: exportPath(db.topic),
        params: exportRequest(context, options),
        onSuccess: ['export-succeeded', { unsynced }],
        onFailure: ['export-failed', {}],
      },
    }
  },
  'export-succeeded': (context, { response, unsynced }) => {
    const text = context.translate(
      'export.unsynced',
      'Some parts of your document may be different than your PDF export.',
    )
    const warning: AppEvent = ['add-toast', { kind: 'warn', duration: 8000, text }]
    return {
      dbUpdates: [setExporting(false), ...(rememberOptions(context) ?? [])],
      dispatch: [
        ...(unsynced ? [warning] : []),
        ['download-exported-file', response!],
        ['open-export-dialog', { close: true }],
      ],
    }
  },
  'export-failed': ({ translate }, { error, told }) => ({
    dbUpdates: [setExporting(false)],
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
