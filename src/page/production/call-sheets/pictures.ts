/*
 * Brings a picture file into an image widget of the call sheet. The file is checked and loaded,
 * the loaded image is uploaded to the script, and the key that comes back is written into the
 * layout. The widget's id is handed from event to event, since nothing else remembers which widget
 * asked. Once loading has begun, each failure ends in the same event, and one progress toast lasts
 * until the success or that failure dismisses it.
 */
import { nameOf, setCustom } from '#domain/reports/call-sheet'
import { defineEvents, event } from '#page/core'
import { acceptedImageTypes, noPictureText } from '#page/kit'
import { changed, state } from './work'

const uploadNotice = 'call-sheet-image'

export const events = defineEvents({
  'upload-call-sheet-image': ({ db, translate }, { id, file }) => {
    if (!acceptedImageTypes.split(',').includes(file.type)) {
      return {
        analytics: [
          [
            'file_upload_rejected',
            { type: file.type, name: file.name, target: 'call-sheet', prose: db.appId === 'quorvel' },
          ],
        ],
        dispatch: [event('add-toast', { kind: 'warn', text: noPictureText(translate, file) })],
      }
    }
    const text = translate('call-sheet.adding-image', 'Adding image')
    return {
      dispatchBefore: [event('show-progress-toast', { progressId: uploadNotice, text })],
      loadImage: {
        source: file,
        onSuccess: event('call-sheet-image-loaded', { id }),
        onFailure: event('call-sheet-image-failed', {}),
      },
    }
  },
  'call-sheet-image-loaded': ({ read }, { id, image }) => {
    const scriptId = read('current-script-id')
    if (scriptId === undefined || !image) return { dispatch: [event('call-sheet-image-failed', {})] }
    // The script's id goes along with the success event, so the picture is stored with the script
    // it was uploaded to, even if another one is current by then.
    const upload = {
      scriptId,
      purpose: 'call-sheet' as const,
      file: image,
      onSuccess: event('call-sheet-image-uploaded', { id, scriptId }),
      onFailure: event('call-sheet-image-failed', {}),
    }
    return { dispatch: [event('upload-to-script', upload)] }
  },
  'call-sheet-image-uploaded': (context, { id, scriptId, response }) => {
    const { imageKey, imageSize } = response ?? {}
    const layout = context.read('shown-call-sheet-layout')
    // During the upload the widget may have been deleted or the work closed, and then there is no
    // place for the picture.
    const isThere = nameOf(layout, id) === 'Image' && state(context.db).work !== undefined
    if (!isThere || !imageKey) return { dispatch: [event('call-sheet-image-failed', {})] }
    const picture = { 'image-key': imageKey, 'script-id': scriptId, 'image-size': imageSize }
    return {
      ...changed(context, setCustom(layout, id, picture)),
      dispatchAfter: [event('dismiss-toast', { id: uploadNotice })],
    }
  },
  'call-sheet-image-failed': ({ translate }, { error }) => ({
    dispatch: [
      event('dismiss-toast', { id: uploadNotice }),
      event('add-toast', {
        kind: 'error',
        text: error?.message ?? translate('image.failed', "The image couldn't be uploaded."),
      }),
    ],
  }),
})
