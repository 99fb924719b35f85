/*
 * Puts the exchange of files together as one feature: subscriptions, dialogs, a menu item,
 * commands and the effects that touch the browser. Dialogs, styles and event handlers sit behind
 * dynamic imports, so that their code is fetched apart from this module. The effects do the
 * asynchronous work and report back by dispatching events such as 'text-zipped' or
 * 'final-draft-written', whose handlers come in through `laterEvents`.
 */
import { decodeText } from '#domain/exchange'
import { roleAtLeast } from '#domain/roles'
import { askProgram, at, defineEffects, defineFeature, defineSubscriptions, event } from '#page/core'
import { lazyPart, wingPart } from '#page/kit'
import { exchangeCommands } from './commands'
import { listenToFiles } from './dropped-files'
import { isTooLarge } from './import-file'
import type { ExportOptions } from './types'
import { usualOptions } from './usual-options'
import { FileDropSheet } from './views/file-drop-sheet'
import type { MarkStyleProps, PdfStyleProps } from './views/pdf-style'

export { exportFileName, versionName } from './file-name'
export { canImport, importChoice, importExtensions, isForServer, isTooLarge, tooLargeText } from './import-file'
export type { ExportFormat, ExportOptions } from './types'
export { ImportPicker } from './views/import-picker'

export const PdfStyle = wingPart<PdfStyleProps>(async () => (await import('./views/pdf-style')).PdfStyle)
export const MarkStyle = wingPart<MarkStyleProps>(async () => (await import('./views/pdf-style')).MarkStyle)

const ExportDialog = lazyPart(async () => (await import('./views/export-dialog')).ExportDialog)

const ReImportDialog = lazyPart(async () => (await import('./views/re-import-dialog')).ReImportDialog)

/** How scripts leave as files, and how files become scripts. */
export const exchange = defineFeature({
  name: 'exchange',
  // Handlers must be part of the map in './later-events' to be found here.
  laterEvents: async () => (await import('./later-events')).events,
  subscriptions: defineSubscriptions({
    'export-options': () => (subscribe) => ({
      ...usualOptions(subscribe('app-id')),
      ...(subscribe('ui-value', 'export-options') as ExportOptions | undefined),
    }),
    'exporting?': () => at('ui', 'exporting'),
    'markable-revisions': () => (subscribe) => {
      // The last of the finished revisions is left out and the others run backwards: a, b, c gives
      // b, a. An open draft with a revision colour goes in front of them.
      const [kind, draftId] = subscribe('topic')
      const [, ...finished] = subscribe('finished-revisions').toReversed()
      const inWork = kind === 'drafts' ? subscribe('current-revision-color') : undefined
      return inWork && draftId ? [...finished, { id: draftId, revisionColor: inWork }] : finished
    },
    'prints-marks?': () => (subscribe) =>
      subscribe('version-view')?.olderId !== undefined ||
      subscribe('markable-revisions').length > 0 ||
      subscribe('draft-info', subscribe('current-draft-id') ?? '')?.tracksChanges === true,
    'export-restricted?': () => (subscribe) => {
      // The rule 'all' restricts everybody, admins too; 'non-admin' restricts the roles below
      // admin. Without a project there is no rule and no restriction.
      const projectId = subscribe('current-project-id')
      const project = projectId === undefined ? undefined : subscribe('project-by-id', projectId)
      const rule = project?.settings.exportSettings.exportPermission
      return rule === 'all' || (rule === 'non-admin' && !roleAtLeast(project?.role, 'admin'))
    },
    'file-drag-over?': () => at('ui', 'fileDragOver'),
  }),
  modals: { export: ExportDialog, 're-import-fdx-confirm': ReImportDialog },
  documentMenu: {
    're-import': {
      order: 10,
      // Offered only for a script that was imported from Final Draft, and only where it can be
      // edited.
      item: ({ subscribe, translate }) =>
        subscribe('current-script')?.settings.importedFrom === 'final-draft' && subscribe('can-edit-topic?')
          ? {
              label: translate('re-import.menu', 'Re-import revision'),
              icon: 'phosphor/upload-simple',
              event: event('re-import-fdx/pick'),
            }
          : undefined,
    },
  },
  commands: { exchange: exchangeCommands },
  overlays: { 'file-drop': FileDropSheet },
  // A file may hold a whole script.
  sensitiveEvents: {
    'files-dropped': true,
    'import-scripts': true,
    'import-into-document': true,
    'file-read-for-document': true,
    're-import-fdx/file-picked': true,
    're-import-fdx/start': true,
    're-import-fdx/preview-ready': true,
    'script-not-imported': true,
    'download-content': true,
    'final-draft-written': true,
    'text-zipped': true,
  },
  effects: defineEffects({
    // The desktop program takes name and extension apart, split at the last dot: "Tide.draft.fdx"
    // becomes "Tide.draft" and "fdx". A browser gets a link that is clicked by code.
    saveFile: (_system, { name, ...file }) => {
      if (window.electronBridge) {
        const dot = name.lastIndexOf('.')
        const what = 'url' in file ? { url: file.url } : { content: String(file.content), isBinary: file.isBinary }
        askProgram(['save-file', { name: name.slice(0, dot), extension: name.slice(dot + 1), ...what }])
        return
      }
      const url =
        'url' in file ? file.url : URL.createObjectURL(new Blob([file.content as BlobPart], { type: file.type }))
      const link = Object.assign(document.createElement('a'), { href: url, download: name })
      link.click()
      // The click only starts the download, so the object URL has to outlive it for a while. A URL
      // that was passed in is not ours to revoke.
      if (!('url' in file)) setTimeout(() => URL.revokeObjectURL(url), 60_000)
    },
    // Loading the module, zipping and dispatching share one `catch`, so that a failure in any of
    // these steps ends in 'export-failed'.
    saveWithPictures: ({ dispatch }, text) => {
      import('./picture-zip')
        .then(({ zipWithPictures }) => zipWithPictures(text))
        .then((file) => dispatch(event('text-zipped', { name: text.name, ...file })))
        .catch(() => dispatch(event('export-failed', {})))
    },
    pickFinalDraft: ({ dispatch }) => {
      const input = Object.assign(document.createElement('input'), { type: 'file', accept: '.fdx' })
      input.addEventListener('change', () => {
        const file = input.files?.[0]
        if (!file) return
        // A file over the limit is not read at all and leaves `text` undefined, which the handler
        // takes for "too large". Bytes that can't be decoded give an empty string instead, so that
        // the two cases stay apart.
        const text = isTooLarge(file)
          ? Promise.resolve(undefined)
          : file.arrayBuffer().then((bytes) => decodeText(new Uint8Array(bytes)) ?? '')
        void text.then((text) =>
          dispatch(event('re-import-fdx/file-picked', { file, ...(text !== undefined && { text }) })),
        )
      })
      input.click()
    },
    // The topic is read before the module loads, because the page may show something else by the
    // time the fallback needs it. If loading or writing fails, the same export is asked of the
    // server.
    writeFinalDraft: ({ dispatch, read }, { name, source }) => {
      const topic = read('topic')
      import('#domain/exchange/final-draft')
        .then(({ writeFinalDraft }) =>
          dispatch(event('final-draft-written', { name, content: writeFinalDraft(source), document: source.document })),
        )
        .catch(() => dispatch(event('export', { options: { format: 'fdx' }, topic, byServer: true })))
    },
  }),
  start: listenToFiles,
})
