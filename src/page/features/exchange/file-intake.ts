import { set } from '#domain/operations'
import { type AppEvent, defineEvents, type System } from '#page/core'
import { aboutFile, canImport } from './import-file'

const carriesFiles = ({ dataTransfer }: DragEvent) => dataTransfer?.types.includes('Files') === true

/**
 * Files may be let go anywhere over the desk. Whatever took them first (a picture's place in the script) has kept the
 * event for itself; without this the browser would leave the page to show the file.
 */
export function listenToFiles({ dispatch, read }: System): void {
  const onDesk = () => read('topic')[0].startsWith('desk')
  const show = (over: boolean) => {
    if (over !== (read('file-drag-over?') === true)) dispatch(['file-drag-over', { over }])
  }
  document.addEventListener('dragover', (event) => {
    if (!carriesFiles(event) || event.defaultPrevented) return
    event.preventDefault()
    if (event.dataTransfer) event.dataTransfer.dropEffect = onDesk() ? 'copy' : 'none'
    show(onDesk())
  })
  document.addEventListener('dragleave', ({ relatedTarget }) => {
    if (!relatedTarget) show(false)
  })
  document.addEventListener('drop', (event) => {
    show(false)
    if (!carriesFiles(event) || event.defaultPrevented) return
    event.preventDefault()
    const files = [...(event.dataTransfer?.files ?? [])].filter(({ name }) => canImport(name))
    if (onDesk())
      void Promise.all(files.map(async (file) => ({ file, ...(await aboutFile(file)) }))).then((files) =>
        dispatch(['files-dropped', { files }]),
      )
  })
}

export const events = defineEvents({
  'file-drag-over': (_context, { over }) => ({ dbUpdates: [set(['ui', 'fileDragOver'], over)] }),
  'files-dropped': ({ db, translate }, { files }) => {
    const [first] = files
    if (!first) {
      const text = translate('import.none', 'Invalid files for import')
      return { dispatch: [['add-toast', { bubble: true, icon: 'phosphor/warning', text, duration: 3000 }]] }
    }
    const projectId = db.deskUi?.projectId
    const text = translate('import.importing', 'Importing...')
    const notice: AppEvent = ['add-toast', { bubble: true, emoji: '⬆️', text, duration: 3000 }]
    return {
      dispatch: [
        notice,
        files.length > 1
          ? ['import-scripts', { files, projectId }]
          : ['create-or-import-script', { ...first, projectId }],
      ],
    }
  },
  'import-scripts': ({ db, newId, translate }, { files: [next, ...rest], projectId, imported = 0, response }) => {
    const done = response ? imported + 1 : imported
    if (!next)
      return {
        dispatch: [
          ['fetch-desk', { force: true }],
          [
            'add-toast',
            { kind: 'success', duration: 3000, text: translate('import.done', 'Imported scripts: %1', [done]) },
          ],
        ],
      }
    return {
      webRequest: {
        method: 'POST',
        path: '/import_scripts',
        params: {
          edition: db.appId,
          id: newId(),
          projectId,
          meta: { title: next.title, writtenBy: next.writtenBy },
        },
        file: next.file,
        onSuccess: ['import-scripts', { files: rest, projectId, imported: done }],
        onFailure: ['script-not-imported', { fileName: next.file.name, rest, projectId, imported: done }],
      },
    }
  },
  'script-not-imported': ({ translate }, { fileName, rest, projectId, imported, error }) => ({
    dispatch: [
      [
        'add-toast',
        {
          kind: 'error',
          heading: fileName,
          text: error?.message ?? translate('desk.create-failed', 'The script could not be created. Please try again.'),
        },
      ],
      ['import-scripts', { files: rest, projectId, imported }],
    ],
  }),
})
