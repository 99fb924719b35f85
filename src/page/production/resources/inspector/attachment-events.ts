/*
 * Takes files dropped or picked for a resource and records the stored documents on it. Each file
 * is sorted by kind: a picture goes on to the image upload event, a document becomes a backend
 * request, and anything else ends in a toast. When a document has been stored, the success event
 * writes its details into the resource's attachments, and removal clears that same entry.
 */
import type { Id } from '#domain/ids'
import { keyText } from '#domain/paths'
import { attachmentKind, setFields } from '#domain/schedule'
import { type AppEvent, defineEvents, event, type Translate } from '#page/core'
import type { Answered, DataRequest } from '#page/sync'
import type { StoredFile } from '#protocol'

declare module '#page/core' {
  interface Events {
    'upload-resource-files': { resourceId: Id; files: readonly File[] }
    'resource-file-stored': { resourceId: Id } & Answered<{ file: StoredFile }>
    'remove-resource-attachment': { resourceId: Id; attachmentId: string }
  }
}

/**
 * The keys are the values attachmentKind gives for a file that is neither picture nor document,
 * since the upload handler indexes this table with them directly.
 */
const refusals = (translate: Translate) => ({
  unsupported: translate(
    'resources.file-unsupported',
    'Choose a JPEG, PNG, GIF, PDF, Word, RTF, text, Markdown, Excel, or CSV file.',
  ),
  'too-large': translate('resources.file-too-large', 'Files must be 5 MB or smaller.'),
})

export const events = defineEvents({
  'upload-resource-files': ({ read, translate }, { resourceId, files }) => {
    const scriptId = read('current-script-id')
    // Nothing is uploaded without an open script, without the right to edit, or onto a deleted
    // resource.
    if (scriptId === undefined || !read('can-edit-topic?') || read('resource', resourceId)?.deleted) return undefined
    const dispatch: AppEvent[] = []
    const backendRequests: DataRequest[] = []
    // Files are judged one by one, so one refused file doesn't hold up the others. Two documents
    // and one oversized file give two requests and one toast.
    for (const file of files) {
      const kind = attachmentKind(file)
      if (kind === 'picture') dispatch.push(event('upload-entity-image', { entityId: resourceId, file }))
      else if (kind === 'document')
        backendRequests.push({
          request: ['upload-attachment', { scriptId }],
          requestKey: `upload-attachment ${resourceId}`,
          file,
          onSuccess: event('resource-file-stored', { resourceId }),
          errorNotice: { text: translate('resources.not-uploaded', 'The file could not be uploaded.') },
        })
      else dispatch.push(event('add-toast', { kind: 'error', text: refusals(translate)[kind], duration: 5000 }))
    }
    return { dispatch, backendRequests }
  },
  'resource-file-stored': (_context, { resourceId, response }) => {
    if (!response?.file) return undefined
    // The id becomes part of the path and is left out of the stored value; readers get it back as
    // the key of the attachments object.
    const { id, ...file } = response.file
    // Writing to the path of this one attachment leaves the resource's other attachments alone, so
    // several uploads can finish in whatever order they like.
    return { docOps: [setFields(resourceId, { [keyText(['attachments', id])]: file })] }
  },
  'remove-resource-attachment': (_context, { resourceId, attachmentId }) => ({
    docOps: [setFields(resourceId, { [keyText(['attachments', attachmentId])]: undefined })],
  }),
})
