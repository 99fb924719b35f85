import { emptyRichText, mainOrder, newParagraph, orderIds } from '#domain/document'
import { type AppEvent, defineEvents, event } from '#page/core'
import { isNoteOrder } from '#page/editor/state/elements'
import { acceptedImageTypes } from '#page/kit'

const isAccepted = ({ type }: File) => acceptedImageTypes.split(',').includes(type)

export const events = defineEvents({
  'image-add': ({ db, translate }, { file, ...place }) => {
    if (!file) return { dispatch: [event('close-image-drop')] }
    if (!isAccepted(file)) {
      const target = place.orderPath && isNoteOrder(db, place.orderPath) ? 'notes' : 'script-image'
      const text = translate('image.not-supported', '%1 not supported', [file.type || file.name])
      return {
        analytics: [
          ['file_upload_rejected', { type: file.type, name: file.name, target, prose: db.appId === 'quorvel' }],
        ],
        dispatch: [event('close-image-drop'), event('add-toast', { kind: 'warn', text, duration: 5000 })],
      }
    }
    const info = {
      title: translate('image.adding', 'Adding image'),
      steps: [translate('image.processing', 'Processing...')],
      indeterminate: true,
    }
    return {
      dispatch: [event('close-image-drop'), event('open-modal', { modalKey: 'spinner', info })],
      loadImage: {
        source: file,
        onSuccess: event('image-loaded', { ...place, file }),
        onFailure: event('image-failed', { ...place, file }),
      },
    }
  },
  'image-loaded': ({ read }, { image, size: _size, ...asked }) => {
    const scriptId = read('current-script-id')
    const { file, ...place } = asked
    if (!scriptId) return { dispatch: [event('image-failed', asked)] }
    const upload: AppEvent = event('upload-to-script', {
      scriptId,
      purpose: 'paragraph',
      file: image ?? file,
      onSuccess: event('image-uploaded', place),
      onFailure: event('image-failed', asked),
    })
    return { dispatch: [upload] }
  },
  'image-uploaded': ({ db, newId }, { orderPath = mainOrder, afterId, replace, response }) => {
    const { imageKey, imageSize } = response ?? {}
    const fields = { imageKey, imageSize }
    if (replace)
      return {
        docOps: [['set-fields', { id: replace, parentOrder: orderPath, old: {}, new: fields }]],
        dispatch: [event('close-modal')],
      }
    const paragraph = newParagraph('image', { withId: newId(), content: emptyRichText, ...fields })
    // Somebody may have deleted that place meanwhile.
    const after =
      afterId === undefined || orderIds(db, orderPath).includes(afterId) ? afterId : orderIds(db, orderPath).at(-1)
    return {
      docOps: [['insert-paragraphs-after', { ...(after && { after }), orderPath, paragraphs: [paragraph] }]],
      dispatch: [event('close-modal'), event('focus-paragraph', { paragraphId: paragraph.id, orderPath })],
    }
  },
  'image-failed': ({ translate }, { file, response: _response, error, told: _told, ...place }) => {
    const again = { label: translate('image.again', 'Try again'), event: event('image-add', { file, ...place }) }
    // Without an answer from the server the file was no picture to begin with.
    const toast = error
      ? { text: error.message ?? translate('image.failed', "The image couldn't be uploaded."), action: again }
      : { text: translate('image.unreadable', "This file can't be read as an image.") }
    return { dispatch: [event('close-modal'), event('add-toast', { kind: 'error', ...toast })] }
  },
  'open-image-drop': ({ db }, { paragraphId = db.ui.focusState?.paragraphId, orderPath }) =>
    paragraphId === undefined
      ? undefined
      : {
          dispatch: [
            event('set-ui-value', {
              key: 'image-drop',
              value: { paragraphId, orderPath: orderPath ?? db.ui.focusState?.orderPath ?? mainOrder },
            }),
          ],
        },
  'close-image-drop': () => ({ dispatch: [event('set-ui-value', { key: 'image-drop' })] }),
})
