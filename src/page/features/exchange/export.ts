/*
 * Turns a wish for a file into effects: some formats are written by the page, the others are
 * requested from the server. The dialog's choices live in `export-options`, are remembered for
 * each script, and are joined by `export` with what its event brings before a writer is chosen.
 * Text without pictures is finished at once; other files come back through later events that save
 * them. `ui.exporting` stays true while such work runs, so whatever ends it, be it success,
 * failure or a refusal, has to set it back.
 */
import { paragraphsOfOrder } from '#domain/document'
import {
  documentToFountain,
  documentToMarkdownSections,
  documentToPlainText,
  outlineToMarkdown,
  type TextSection,
  type TitleBlock,
  titleBlockOf,
  withTitleBlock,
} from '#domain/exchange'
import { lastPageNumber } from '#domain/layout'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  type ModalEntry,
  set,
  type Translate,
  uiValue,
} from '#page/core'
import { scriptImageUrl } from '#page/kit'
import { isSynced } from '#page/sync'
import type { ExportRequest } from '#protocol'
import { exportFileName, versionName } from './file-name'
import { localPdf } from './local-export'
import { outlineChoice } from './outline'
import { exportedDraftPath } from './re-import'
import { exportOptions, exportPath, exportRequest, selectedIds } from './request'
import type { ExportOptions } from './types'

/** How long an export waits for the server to have every letter. */
const longestWait = 5000

const setExporting = (busy: boolean) => set(['ui', 'exporting'], busy)
const setOptions = (options: ExportOptions) => set(['ui', 'values', 'export-options'], options)

/**
 * Compares the entries by identity, not by `modalKey`: one made anew under the same key counts as
 * another dialog.
 */
const isIn = ({ ui }: AppDb, dialog: ModalEntry | undefined) => dialog?.open === true && ui.modal === dialog

/** Whoever closed the dialog in which a file was asked for wants it no more. A message in its place doesn't say so. */
const wasLeft = (db: AppDb, dialog: ModalEntry | undefined) =>
  dialog?.open === true && !isIn(db, dialog) && (!db.ui.modal?.open || db.ui.modal.modalKey === dialog.modalKey)

function pageCount({ read }: EventContext): number {
  const analysis = read('paper-analysis')
  // Without an analysis of the pages, the range offered in the dialog is 1 to 1.
  return analysis ? lastPageNumber(analysis) : 1
}

/** The first page: the script's own name and writers, and what its draft says about them. */
function titleBlock({ db, read }: EventContext): TitleBlock {
  const { title, subtitle, writtenBy } = read('current-script') ?? {}
  return titleBlockOf({ title, subtitle, writtenBy, settings: read('draft-settings').titlePage, document: db.document })
}

const fileName = ({ db, read, now }: EventContext) =>
  exportFileName(read('current-script')?.title ?? '', versionName(db, now))

/** Beside the text, in one file with it: elsewhere nobody could read them where the server has them. */
const pictureFolder = 'pictures'
/**
 * Has to agree with `pictureFolder`: `](pictures/ab12.png)` yields the key `ab12.png`. `matchAll`
 * throws without the `g` flag, and works on a copy, so this shared pattern keeps no position
 * between calls.
 */
const picturesIn = /\]\(pictures\/(\w+\.\w+)\)/g

/**
 * Writes plain text, Markdown for `quorvel`, or Fountain. The text itself is made synchronously;
 * pictures mentioned in it decide whether the file can be downloaded right away.
 */
function textFile(context: EventContext, options: ExportOptions): EffectsMap {
  const { db, read } = context
  const isPlain = options.format === 'plain-text'
  const isProse = db.appId === 'quorvel'
  // Also decides about the title block further down: an excerpt in Fountain goes out without one.
  const selected = options.area === 'selection' ? selectedIds(db) : undefined
  const paragraphs = paragraphsOfOrder(db, undefined, selected)
  // Options that weren't chosen leave false or undefined here, which the filter below takes out.
  // Plain text makes no use of these sections.
  const sections: (TextSection | false | undefined)[] = [
    options.includeOutline && 'outline',
    options.includeNotes && 'notes',
    options.includeStash && 'stash',
  ]
  const text = isPlain
    ? documentToPlainText(db.document!, paragraphs)
    : (isProse ? documentToMarkdownSections : documentToFountain)(
        db.document!,
        sections.filter((section) => !!section),
        {
          paragraphs,
          imageBase: pictureFolder,
        },
      )
  // Prose says itself what it is called.
  const content = isPlain
    ? text
    : withTitleBlock(isProse || selected ? {} : titleBlock(context), text, { isFountain: !isProse })
  const extension = isPlain ? 'txt' : isProse ? 'md' : 'fountain'
  const name = fileName(context)
  // Searches the finished text, so pictures outside the exported part aren't asked for. A picture
  // mentioned twice gives two keys here but a single entry in `pictures`.
  const keys = [...content.matchAll(picturesIn)].map(([, key]) => key!)
  if (keys.length > 0) {
    const urlOf = (key: string) => scriptImageUrl(db.env.clientConfig?.filesUrl, read('current-script-id') ?? '', key)
    const pictures = Object.fromEntries(keys.map((key) => [`${pictureFolder}/${key}`, urlOf(key)]))
    // The dialog stays open and `exporting` true until `text-zipped` brings the archive.
    return {
      dbUpdates: [setExporting(true)],
      saveWithPictures: { name, fileName: `${name}.${extension}`, content, pictures },
    }
  }
  // Sets the flag back even though nothing here set it: the question in `askWhetherAllowed` may
  // have done so before this ran.
  return {
    dbUpdates: [setExporting(false)],
    dispatchAfter: [
      event('download-content', { name, extension, content }),
      event('open-export-dialog', { close: true }),
    ],
  }
}

/** A plan of the story, for those who go on with it elsewhere. */
const outlineFile = ({ db }: EventContext, options: ExportOptions): EffectsMap => ({
  dbUpdates: [setExporting(false)],
  dispatchAfter: [
    event('download-content', {
      name: 'outline',
      extension: 'txt',
      content: outlineToMarkdown(db.document!, {
        choice: outlineChoice(db.document, options),
        withInbox: options.inboxBeats === true,
        edition: db.appId,
      }),
    }),
    event('open-export-dialog', { close: true }),
  ],
})

function finalDraftFile(context: EventContext, { changemarks }: ExportOptions): EffectsMap {
  const { db, read } = context
  const { header, footer } = read('draft-settings').page ?? {}
  // Where no tags are found, the defaults lead to an empty list of `categories`.
  const { tags = {} } = db.projects?.[read('current-project-id') ?? '']?.settings.production ?? {}
  // Goes on in `final-draft-written`, which clears the flag, caches the document and starts the
  // download.
  return {
    dbUpdates: [setExporting(true)],
    writeFinalDraft: {
      name: fileName(context),
      source: {
        document: db.document!,
        titlePage: titleBlock(context),
        header,
        footer,
        categories: Object.values(tags),
        revisions: changemarks === 'none' ? undefined : read('revision-order'),
        activeColor: read('current-revision-color'),
      },
    },
  }
}

/** Only the server has the versions that a revision's changes follow from. */
const marksRevisions = ({ db, read }: EventContext, { changemarks }: ExportOptions): boolean =>
  changemarks !== 'none' && db.env.connected !== false && read('prints-marks?')

/** What the page writes by itself; nothing for what only the server can. */
function writerOf(context: EventContext, options: ExportOptions): typeof textFile | undefined {
  const { format, outlineFormat, local } = options
  // `local` counts in the desktop program alone. In a browser such a PDF matches none of the lines
  // below and goes to the server.
  if (format === 'pdf' && local && context.db.env.desktop) return localPdf
  if (format === 'fountain' || format === 'plain-text') return textFile
  if (format === 'treatment' && outlineFormat === 'text') return outlineFile
  // With `changemarks: 'none'` the page writes the file. With marks to print it is left to the
  // server, but once known to be offline the page writes it after all.
  return format === 'fdx' && !marksRevisions(context, options) ? finalDraftFile : undefined
}

function refusal({ translate }: EventContext): EffectsMap {
  const text = translate('export.restricted', 'Export is disabled for this project.')
  return {
    dbUpdates: [setExporting(false)],
    dispatch: [event('add-toast', { kind: 'error', text, duration: 5000 })],
  }
}

/** Somebody who has a share in the script alone doesn't get to see its project's rules; the server knows them. */
function askWhetherAllowed({ db }: EventContext, options: ExportOptions | undefined): EffectsMap {
  // The question is put as an export without paragraphs. What matters is whether it is accepted;
  // the file in the answer isn't used.
  const params: ExportRequest = {
    exportKind: 'document',
    format: 'text',
    name: 'empty',
    edition: db.appId,
    paragraphIds: [],
  }
  // Success runs `export` again with `allowed`, which skips this question and so keeps it from
  // going round in circles. The topic goes along so that the second run can tell whether another
  // document was opened meanwhile.
  return {
    dbUpdates: [setExporting(true)],
    webRequest: {
      method: 'POST',
      path: exportPath(db.topic),
      params,
      onSuccess: event('export', { options, topic: db.topic, allowed: true }),
      onFailure: event('export-failed', {}),
    },
  }
}

function rulesKnown({ read }: EventContext): boolean {
  const projectId = read('current-project-id')
  // A script without a project has no rules to wait for. A project whose `settings` are absent
  // counts as unknown, not as free of restrictions.
  return projectId === undefined || read('project-by-id', projectId)?.settings !== undefined
}

/** The log of a project knows of files that the server never saw, and the server of what may come back. */
function tellLog({ db, read }: EventContext, fileName: string): EffectsMap {
  const [projectId, draftId] = [read('current-project-id'), read('current-draft-id')]
  const project = projectId === undefined ? undefined : read('project-by-id', projectId)
  // A project whose settings aren't known counts as logged, so the file is reported rather than
  // left out.
  const isLogged = projectId !== undefined && (project?.auditLog || !project?.settings)
  // An `.fdx` is reported even outside a project if there is a synced base to name; a `.txt` there
  // is not.
  const version = fileName.endsWith('.fdx') ? db.syncSession?.baseId : undefined
  // Without a draft or a connection nothing is sent, and the empty result leaves the download
  // itself untouched.
  if (!(isLogged || version !== undefined) || draftId === undefined || db.env.connected === false) return {}
  const params = { draftId, fileName, ...(version !== undefined && { version }) }
  return { backendRequests: [{ request: ['file-exported', params] }] }
}

/** Scripts whose choices outlast the page. */
const mostKept = 50
const lastExportsKey = 'last-exports'

/** Also from an earlier visit. */
const lastExports = ({ lastExports: now, env }: AppDb): NonNullable<AppDb['lastExports']> =>
  now ?? (env.storedValues?.[lastExportsKey] as AppDb['lastExports']) ?? {}

/** What was chosen, for the next time; whom and what it was about is another matter then. */
function withChosen({ db, read }: EventContext, all: ExportOptions): EffectsMap {
  const scriptId = read('current-script-id')
  // The fields taken out here still reach the open dialog through `all`; just the remembered copy
  // goes without them.
  const { area: _area, character: _character, fromPage: _from, toPage: _to, revisionIds: _ids, ...options } = all
  if (scriptId === undefined) return { dbUpdates: [setOptions(all)] }
  // Taking the script out and adding it again puts it last, as objects keep the order of insertion
  // for keys that aren't whole numbers. So `slice(-mostKept)` stores the fifty changed most
  // recently: with 51, the one untouched for longest is dropped from storage, though not from
  // memory.
  const { [scriptId]: before, ...others } = lastExports(db)
  // Choices are kept apart by the first part of the topic, so changing them in one place leaves
  // the script's others as they were.
  const kept = { ...others, [scriptId]: { ...before, [db.topic[0]]: options } }
  return {
    dbUpdates: [setOptions(all), set(['lastExports'], kept)],
    storage: { current: { [lastExportsKey]: Object.fromEntries(Object.entries(kept).slice(-mostKept)) } },
  }
}

/** For all else the server has its reasons, and says them. */
const unexplained: ReadonlySet<string | undefined> = new Set([undefined, 'fault', 'offline', 'timeout'])

/** The desktop program prints a script by itself where the server can't. */
const offersLocalPdf = (db: AppDb, dialog: ModalEntry | undefined): boolean => {
  const { format = 'pdf', changemarks } = exportOptions(db)
  // A PDF limited to revisions is left out of the offer, as is a failure that didn't start from
  // the export dialog.
  return db.env.desktop === true && dialog?.modalKey === 'export' && format === 'pdf' && changemarks !== 'revision'
}

/**
 * Agreeing sends `export` again with `local: true` laid over the current options, which makes
 * `writerOf` choose `localPdf` instead of the server.
 */
const askForLocalPdf = (translate: Translate): AppEvent =>
  event('open-prompt', {
    severity: 'warn',
    message: translate('export.failed', 'Error while exporting.'),
    info: translate(
      'export.failed-local',
      'Something went wrong loading a PDF from our servers. Do you want to create a PDF locally? It has no images on its title page.',
    ),
    okLabel: translate('export.try-local', 'Try Local export'),
    okEvent: event('export', { options: { local: true } }),
  })

/**
 * Extensions missing here are saved as UTF-8 text.
 */
const types: Readonly<Record<string, string>> = { fdx: 'application/octet-stream', zip: 'application/zip' }

/**
 * A file from the server passes from `export` to `request-export`, which may repeat itself while
 * changes are unsynced, and ends in `export-succeeded` or `export-failed`.
 */
export const events = defineEvents({
  'open-export-dialog': (context, { close, format }) => {
    const { db, read } = context
    const isOpen = read('modal-open?') && read('modal-entry')?.modalKey === 'export'
    // Works as a toggle: sent while the dialog is open, it closes it even without `close`. With
    // `close` and no such dialog it does nothing, so writers can send it after a quick export too.
    if (close || isOpen) return isOpen ? { dispatch: [event('close-modal')] } : undefined
    if (db.document?.kind === 'schedule') return { dispatch: [event('schedule-export-open', {})] }
    const last = lastExports(db)[read('current-script-id') ?? '']?.[db.topic[0]]
    // What came from such a file as notes, sections and cut text goes out again with it.
    const fromFountain = read('current-script')?.settings.importedFrom === 'fountain'
    // Spread first, so what was chosen last time wins: an outline switched off then stays off. The
    // page range is set afresh, and a format given with the event goes over all of them.
    const all = fromFountain && { includeOutline: true, includeNotes: true, includeStash: true }
    return {
      dbUpdates: [setOptions({ ...all, ...last, fromPage: 1, toPage: pageCount(context), ...(format && { format }) })],
      dispatch: [event('open-modal', { modalKey: 'export' })],
    }
  },
  'change-export-options': (context, changes) => {
    const options = { ...uiValue(context.db, 'export-options'), ...changes }
    // Sides need a character, so the first speaking one stands in until somebody is chosen; if
    // nobody speaks it stays undefined. The assignment changes the fresh copy, not the stored
    // options.
    if (options.area === 'sides') options.character ??= context.read('speaking-characters')[0]?.name
    return withChosen(context, options)
  },
  export: (context, { options: asked, topic, allowed, byServer }) => {
    const { db, read } = context
    // A topic comes along when the answer about permission returns. Joining compares the parts,
    // since two arrays with equal contents are not equal themselves.
    if (!db.document || (topic && topic.join() !== db.topic.join())) return { dbUpdates: [setExporting(false)] }
    if (read('export-restricted?')) return refusal(context)
    // The event's own options win: quick export gets its PDF even if the dialog was last set to
    // Fountain.
    const options = { ...exportOptions(db), ...asked }
    const write = byServer ? undefined : writerOf(context, options)
    // The question about permission precedes files that the page writes; for those made by the
    // server none is sent beforehand.
    if (write) return allowed || rulesKnown(context) ? write(context, options) : askWhetherAllowed(context, asked)

    if (options.changemarks === 'revision' && read('markable-revisions').length === 0) {
      const text = context.translate('export.no-revisions', 'No revisions found for this draft.')
      return {
        dbUpdates: [setExporting(false)],
        dispatch: [event('add-toast', { kind: 'error', text, duration: 5000 })],
      }
    }
    // Handed along rather than sent now, so the dialog stays open until the file has come.
    const done = event('open-export-dialog', { close: true })
    return { dispatchAfter: [event('request-export', { params: exportRequest(context, options), done })] }
  },
  'request-export': (
    { db, now, translate },
    { params, done, topic = db.topic, deadline = now + longestWait, ...asked },
  ) => {
    // The dialog open at the first pass is carried through the waiting, so a later one isn't
    // mistaken for it.
    const { from = db.ui.modal } = asked
    if (topic.join() !== db.topic.join()) return { dbUpdates: [setExporting(false)] }
    if (db.env.connected === false) {
      const text = translate('export.offline', 'You are offline. Such files can be made again once you are connected.')
      return { dbUpdates: [setExporting(false)], dispatch: [event('add-toast', { kind: 'warn', text })] }
    }
    const unsynced = !isSynced(db)
    // The deadline is set once and handed on, so repeating doesn't prolong it. Asked for at 10000,
    // it falls at 15000; a pass at 12000 with changes still unsynced waits 3000 more at most.
    // After that the export goes ahead, and `unsynced` leads to a warning.
    if (unsynced && now < deadline)
      return {
        dbUpdates: [setExporting(true)],
        whenSynced: {
          event: event('request-export', { params, done, topic, deadline, ...(from && { from }) }),
          longest: deadline - now,
        },
      }
    return {
      dbUpdates: [setExporting(true)],
      webRequest: {
        method: 'POST',
        path: exportPath(topic),
        params,
        onSuccess: event('export-succeeded', { unsynced, done, ...(from && { from }) }),
        onFailure: event('export-failed', { ...(from && { from }) }),
      },
    }
  },
  'export-succeeded': (context, { response, unsynced, done, from }) => {
    // A file is dropped if its dialog was closed, even if one with the same key has been opened
    // since. With a different modal in its place the file still arrives, but `done` isn't sent.
    if (wasLeft(context.db, from)) return { dbUpdates: [setExporting(false)] }
    const text = context.translate(
      'export.unsynced',
      'Some parts of your document may be different than your %1 export.',
      [response!.extension.toUpperCase()],
    )
    const warning: AppEvent = event('add-toast', { kind: 'warn', duration: 8000, text })
    return {
      dbUpdates: [setExporting(false)],
      dispatch: [
        ...(unsynced ? [warning] : []),
        event('download-exported-file', response!),
        ...(isIn(context.db, from) ? [done] : []),
      ],
    }
  },
  'export-failed': ({ db, translate }, { error, told, from }) => ({
    dbUpdates: [setExporting(false)],
    dispatch:
      told || wasLeft(db, from)
        ? []
        : unexplained.has(error?.code) && offersLocalPdf(db, from)
          ? [askForLocalPdf(translate)]
          : [
              event('add-toast', {
                kind: 'error',
                text: error?.message ?? translate('export.failed', 'Error while exporting.'),
                contactSupport: true,
              }),
            ],
  }),
  'final-draft-written': ({ read }, { name, content, document }) => ({
    dbUpdates: [setExporting(false)],
    // What comes back from there one day was made from this version.
    localDb: [
      { query: ['db/set-cache', { entries: [[exportedDraftPath(read('current-draft-id') ?? ''), document]] }] },
    ],
    dispatch: [
      event('download-content', { name, extension: 'fdx', content }),
      event('open-export-dialog', { close: true }),
    ],
  }),
  'text-zipped': ({ translate }, { name, content, isWhole }) => ({
    dbUpdates: [setExporting(false)],
    dispatchAfter: [
      event('download-content', { name, extension: 'zip', content }),
      event('open-export-dialog', { close: true }),
      ...(isWhole
        ? []
        : [
            event('add-toast', {
              kind: 'warn',
              text: translate(
                'export.pictures-missing',
                'Some pictures could not be loaded and are missing from the file.',
              ),
            }),
          ]),
    ],
  }),
  // Browsers show a PDF; other files go straight to the disk.
  'download-exported-file': ({ db }, { url, name, extension }) =>
    extension === 'pdf' && !db.env.desktop
      ? { openWindow: { url } }
      : { saveFile: { name: `${name}.${extension}`, url } },
  'download-content': (context, { name, extension, content }) => ({
    ...tellLog(context, `${name}.${extension}`),
    saveFile: {
      name: `${name}.${extension}`,
      content,
      type: types[extension] ?? 'text/plain;charset=utf-8',
      isBinary: extension === 'zip',
    },
  }),
})
