/*
 * Sorts dropped files and carries out their import. 'files-dropped' keeps the files whose ending
 * is known, then sends the first into the open document or hands them on to become scripts. A file
 * for the document goes to the server, and the answer comes back as 'file-read-for-document',
 * which turns it into document operations. Several files run through 'import-scripts', which
 * dispatches itself with the rest of the list until none is left; the count travels in the event,
 * not in the page's state.
 */
import { mainOrder, orderIds } from '#domain/document'
import { equal } from '#domain/equal'
import { withFootnotesApart } from '#domain/exchange'
import type { ParagraphOp } from '#domain/operations'
import { type AppDb, type AppEvent, defineEvents, type EventContext, event, set } from '#page/core'
import { canImport, importChoice, isTooLarge, tooLargeText } from './import-file'
import type { ImportPlace } from './types'

/** Where the text of a file goes; nothing where the file becomes a script of its own. */
function placeInDocument({ db, read }: EventContext, place: ImportPlace | undefined): ImportPlace | undefined {
  // Outside a draft, without a document or without the right to edit, no place counts, not even a
  // given one.
  if (!db.document || db.topic[0] !== 'drafts' || !read('can-edit-topic?')) return undefined
  const { focusState } = db.ui
  // A given place goes before the focus. With an app id other than 'quorvel', the main order is no
  // target for either, so that a file dropped there becomes a script.
  if (place && (db.appId === 'quorvel' || !equal(place.orderPath, mainOrder))) return place
  if (focusState && (db.appId === 'quorvel' || !equal(focusState.orderPath, mainOrder)))
    return { orderPath: focusState.orderPath, afterId: focusState.paragraphId }
  return db.appId === 'quorvel' ? { orderPath: mainOrder, afterId: orderIds(db).at(-1) } : undefined
}

/** Behind the paragraph, or at the end when somebody has deleted that meanwhile. */
function insertion(db: AppDb, { orderPath = mainOrder, afterId }: ImportPlace) {
  const ids = orderIds(db, orderPath)
  // With the ids a and b, a deleted x becomes b. In an empty order nothing is left, and the result
  // then has no `after` key.
  const after = afterId === undefined || ids.includes(afterId) ? afterId : ids.at(-1)
  return { ...(after && { after }), orderPath }
}

const importing = ({ translate }: EventContext): AppEvent =>
  event('add-toast', {
    bubble: true,
    icon: 'phosphor/upload-simple',
    text: translate('import.importing', 'Importing...'),
    duration: 3000,
  })

export const events = defineEvents({
  'file-drag-over': (_context, { over }) => ({ dbUpdates: [set(['ui', 'fileDragOver'], over)] }),
  'files-dropped': (context, { files: dropped, place }) => {
    const { db, translate } = context
    const files = dropped.filter(({ name }) => canImport(name))
    const [first] = files
    if (!first) {
      const heading = translate('import.none', 'Invalid files for import')
      const text = translate('desk.choose', 'Choose %1', [importChoice])
      return { dispatch: [event('add-toast', { kind: 'warn', heading, text, duration: 5000 })] }
    }
    const inDocument = placeInDocument(context, place)
    const projectId = db.deskUi?.projectId
    // A document takes the first file alone. Otherwise two or more files go into the queue.
    const appEvent: AppEvent = inDocument
      ? event('import-into-document', { file: first, ...inDocument })
      : files.length > 1
        ? event('import-scripts', { files, projectId })
        : event('create-or-import-script', { file: first, projectId })
    return { dispatch: [importing(context), appEvent] }
  },
  'import-into-document': ({ db, read, translate }, { file, ...place }) => {
    // Checked before the request, so that a file over the limit isn't sent.
    if (isTooLarge(file))
      return { dispatch: [event('add-toast', { kind: 'error', heading: file.name, text: tooLargeText(translate) })] }
    const scriptId = read('current-script-id')
    return {
      backendRequests: [
        {
          request: ['read-import', { edition: 'quorvel', ...(scriptId && { scriptId }) }],
          file,
          onSuccess: event('file-read-for-document', { ...place, topic: db.topic }),
          errorNotice: { text: translate('import.failed', 'The file could not be imported.') },
        },
      ],
    }
  },
  'file-read-for-document': ({ db }, { response, topic, ...place }) => {
    // The topic came along from the request: an answer that arrives after the page has moved to
    // another topic is dropped, as it would land in the wrong document.
    if (!response || !equal(topic, db.topic) || !db.document) return undefined
    const { text, footnotes } = withFootnotesApart(response.paragraphs)
    const last = db.document.footnotes?.at(-1)
    const orderPath = ['document', 'footnotes']
    // New footnotes go behind the last one there is, in an order of their own, whereas the text
    // goes to the chosen place.
    const notes: ParagraphOp[] =
      footnotes.length > 0
        ? [['insert-paragraphs-after', { ...(last && { after: last }), orderPath, paragraphs: footnotes }]]
        : []
    const { noRoom, leftOut } = response
    return {
      docOps: [...notes, ['insert-paragraphs-after', { ...insertion(db, place), paragraphs: text }]],
      dispatch: [
        ...(noRoom === undefined ? [] : [event('add-toast', { kind: 'error', text: noRoom })]),
        ...(leftOut?.length ? [event('file-partly-read', { leftOut })] : []),
      ],
    }
  },
  'import-scripts': (
    { db, newId, translate },
    { files: [next, ...rest], projectId, imported = 0, response, fileName },
  ) => {
    // A response comes only with a success, so failures don't count. Of three files with the
    // second failing, the count goes 0, 1, 1, 2.
    const done = response ? imported + 1 : imported
    // This is about the file before: `fileName` belongs to the response, while `next` has not been
    // sent yet.
    const partly = response?.leftOut ? [event('file-partly-read', { leftOut: response.leftOut, fileName })] : []
    if (!next)
      return {
        dispatch: [
          ...partly,
          event('fetch-desk', { force: true }),
          event('add-toast', {
            kind: 'success',
            duration: 3000,
            text: translate('import.done', 'Imported scripts: %1', [done]),
          }),
        ],
      }
    const others = { rest, projectId, imported: done }
    if (isTooLarge(next))
      return { dispatch: [...partly, event('script-not-imported', { fileName: next.name, tooLarge: true, ...others })] }
    // One request at a time: the next file waits until this one has succeeded or failed, and
    // either way the list goes on.
    return {
      dispatch: partly,
      webRequest: {
        method: 'POST',
        path: '/import_scripts',
        params: { edition: db.appId, id: newId(), projectId },
        file: next,
        onSuccess: event('import-scripts', { files: rest, projectId, imported: done, fileName: next.name }),
        onFailure: event('script-not-imported', { fileName: next.name, ...others }),
      },
    }
  },
  'script-not-imported': ({ translate }, { fileName, rest, projectId, imported, error, tooLarge }) => ({
    dispatch: [
      event('add-toast', {
        kind: 'error',
        heading: fileName,
        text: tooLarge
          ? tooLargeText(translate)
          : (error?.message ?? translate('desk.create-failed', 'The script could not be created. Please try again.')),
      }),
      event('import-scripts', { files: rest, projectId, imported }),
    ],
  }),
})
