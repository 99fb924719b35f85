/*
 * Carries a picture from a chosen file into a script. `image-add` checks the type and has the file
 * read; `image-loaded` puts the paragraph in place before the upload is over and keeps the file in
 * `comingPictures`; `image-uploaded` writes the key and drops that entry, while `image-failed`
 * leaves a way to try again there. `home` travels through all these steps, so the result still
 * goes to the document it was meant for when another one has been opened.
 */
import { emptyRichText, mainOrder, newParagraph, orderIds } from '#domain/document'
import { type ParagraphOp, withoutUndo } from '#domain/operations'
import { type AppEvent, defineEvents, dissoc, event, set } from '#page/core'
import { isNoteOrder } from '#page/editor'
import { acceptedImageTypes, noPictureText } from '#page/kit'
import { editAtHome, homeOf, isHome, pictureTooLarge, sameTopic } from '#page/sync'

const isAccepted = ({ type }: File) => acceptedImageTypes.split(',').includes(type)

/** While its document is being opened again, nobody can edit it from here. */
const opening = 500

export const events = defineEvents({
  'image-add': ({ db, read, translate }, { file, home, ...place }) => {
    if (!file) return { dispatch: [event('close-image-drop')] }
    if (!isAccepted(file)) {
      const target = place.orderPath && isNoteOrder(db, place.orderPath) ? 'notes' : 'script-image'
      const text = noPictureText(translate, file)
      return {
        analytics: [
          ['file_upload_rejected', { type: file.type, name: file.name, target, prose: db.appId === 'quorvel' }],
        ],
        dispatch: [event('close-image-drop'), event('add-toast', { kind: 'warn', text, duration: 5000 })],
      }
    }
    const scriptId = read('current-script-id')
    const here = homeOf(db)
    // A retry brings its own `home`; otherwise the open document and its current script are taken.
    // Where neither is to be had, `loadImage` stays undefined and nothing is read.
    const of = home ?? (here && scriptId !== undefined ? { ...here, scriptId } : undefined)
    return {
      dispatch: [event('close-image-drop')],
      loadImage: of && {
        source: file,
        onSuccess: event('image-loaded', { ...place, home: of, file }),
        onFailure: event('image-unreadable'),
      },
    }
  },
  'image-unreadable': ({ translate }) => {
    const text = translate('image.unreadable', "This file can't be read as an image.")
    return { dispatch: [event('add-toast', { kind: 'error', text })] }
  },
  /** It has its place at once, and whoever writes goes on. */
  'image-loaded': (context, { home, file, image = file, size, orderPath = mainOrder, afterId, replace }) => {
    const { db, newId } = context
    const fault = pictureTooLarge(context, image)
    // Checked before the paragraph is made, so a picture that is refused leaves no empty place
    // behind.
    if (fault) return { dispatch: [event('add-toast', { kind: 'error', text: fault.message })] }
    // The order can be looked up only while the home document is the open one; elsewhere `afterId`
    // goes on unchecked. With ['a', 'b'] and a deleted 'x', the picture goes after 'b'; in an
    // empty order `after` is left out.
    const ids = isHome(context, home) ? orderIds(db, orderPath) : undefined
    // Somebody may have deleted that place meanwhile.
    const after = afterId === undefined || !ids || ids.includes(afterId) ? afterId : ids.at(-1)
    // A retry keeps the id of the paragraph that is already standing there.
    const paragraph = newParagraph('image', { withId: replace ?? newId(), content: emptyRichText, imageSize: size })
    const place = { home, orderPath, paragraphId: paragraph.id }
    const upload: AppEvent = event('upload-to-script', {
      scriptId: home.scriptId,
      purpose: 'paragraph',
      file: image,
      onSuccess: event('image-uploaded', place),
      onFailure: event('image-failed', { ...place, file }),
    })
    // A new picture inserts its paragraph, while a retry only sets the size on the existing one.
    // Writing `comingPictures` again also replaces the failed entry, and with it the stored retry.
    return {
      ...editAtHome(context, home, [
        replace
          ? ['set-fields', { id: replace, parentOrder: orderPath, old: {}, new: { imageSize: size } }]
          : ['insert-paragraphs-after', { ...(after && { after }), orderPath, paragraphs: [paragraph] }],
      ]),
      dbUpdates: [set(['comingPictures', paragraph.id], { file })],
      dispatch: [upload],
    }
  },
  'image-uploaded': (context, uploaded) => {
    const { home, paragraphId, orderPath, response } = uploaded
    const { imageKey, imageSize } = response ?? {}
    // While the home document is the topic but not loaded yet, the event puts itself off with the
    // same parameters, as often as it takes. Otherwise the key of a finished upload would have
    // nowhere to go.
    if (sameTopic(context.db.topic, home.topic) && context.db.ui.loading !== 'done')
      return { dispatch: [{ event: event('image-uploaded', uploaded), delayMs: opening }] }
    const place: ParagraphOp = [
      'set-fields',
      { id: paragraphId, parentOrder: orderPath, old: {}, new: { imageKey, imageSize } },
    ]
    return {
      // Taking the picture back means all of it.
      ...editAtHome(context, home, withoutUndo([place])),
      dbUpdates: [dissoc(['comingPictures'], paragraphId)],
    }
  },
  'image-failed': ({ translate }, { home, paragraphId, orderPath, file, error }) => {
    // `replace` sends the retry through the whole path again, from reading the original file,
    // without adding a second paragraph. The same event is kept in `comingPictures` and offered in
    // the toast.
    const again = event('image-add', { file, home, orderPath, replace: paragraphId })
    return {
      dbUpdates: [set(['comingPictures', paragraphId], { file, again })],
      dispatch: [
        event('add-toast', {
          kind: 'error',
          text: error?.message ?? translate('image.failed', "The image couldn't be uploaded."),
          action: { label: translate('image.again', 'Try again'), event: again },
        }),
      ],
    }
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
