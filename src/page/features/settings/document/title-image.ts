/*
 * Uploads a picture for the title page in two steps: the first event sends the file, and the
 * second puts the returned key into the draft settings.
 */
import { defineEvents, event } from '#page/core'
import type { Answered } from '#page/sync'

declare module '#page/core' {
  interface Events {
    /** A picture for the first page, such as a company's mark. */
    'add-title-image': { file?: File }
    'title-image-added': { scriptId: string; draftId?: string } & Answered<{ imageKey: string }>
  }
}

/**
 * The upload box looks up the loading state by this same key.
 */
export const requestKey = 'upload-image title-page'

export const events = defineEvents({
  'add-title-image': ({ read, translate }, { file }) => {
    const scriptId = read('current-script-id')
    if (!file || scriptId === undefined) return undefined
    // The script and draft are noted when the upload starts, so the picture still goes to that
    // draft if another one is open when the answer comes.
    return {
      backendRequests: [
        {
          request: ['upload-image', { scriptId, purpose: 'title-page' }],
          requestKey,
          file,
          onSuccess: event('title-image-added', { scriptId, draftId: read('current-draft-id') }),
          errorNotice: { text: translate('image.failed', "The image couldn't be uploaded.") },
        },
      ],
    }
  },
  'title-image-added': (_context, { scriptId, draftId, response }) =>
    response && {
      dispatch: [
        event('change-draft-settings', {
          ...(draftId && { draftId }),
          changes: [[['titlePage', 'image'], { imageKey: response.imageKey, scriptId }]],
        }),
      ],
    },
})
