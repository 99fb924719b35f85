import { type Paragraph, paragraphById } from '#domain/document'
import { defineEvents, event } from '#page/core'

/** Fetching many pictures takes its time. */
const patience = 120_000
/** Lines of the dialog that says so. */
const mostSteps = 8

const isWebAddress = (source: string | undefined) => /^https?:/.test(source ?? '')

/** A source that only this paste knew is of no use to anybody else. */
const withoutOwnSource = ({ imageSource, ...paragraph }: Paragraph): Paragraph =>
  isWebAddress(imageSource) ? { ...paragraph, imageSource } : paragraph

const noRoomToast = (text: string | undefined) =>
  text === undefined ? [] : ([event('add-toast', { kind: 'error', text })] as const)

export const events = defineEvents({
  'paragraph-images-upload': ({ db, translate }, { paragraphs, paste }) => {
    const pending = paragraphs.filter(({ imageSource }) => imageSource)
    const count = pending.length
    const info = {
      title:
        count === 1
          ? translate('image.uploading-one', 'Uploading 1 image...')
          : translate('image.uploading', 'Uploading %1 images...', [count]),
      steps: pending
        .slice(0, mostSteps)
        .map((_image, index) => translate('image.step', 'Image %1 of %2', [index + 1, count])),
      indeterminate: true,
    }
    return {
      dispatch: [event('open-modal', { modalKey: 'spinner', info })],
      channelMessages: [
        {
          command: ['upload-paragraph-images', { topic: db.topic, paragraphs: pending }],
          timeout: patience,
          onSuccess: event('paragraph-images-uploaded', { paragraphs, paste }),
          onFailure: event('paragraph-images-uploaded', { paragraphs, paste }),
        },
      ],
    }
  },
  'paragraph-images-uploaded': (_context, { paragraphs, paste, response }) => {
    const stored = new Map(response?.paragraphs?.map((paragraph) => [paragraph.id, paragraph]))
    const complete = paragraphs.map((paragraph) => stored.get(paragraph.id) ?? withoutOwnSource(paragraph))
    const { text: _text, images: _images, marks: _marks, topic: _topic, ...place } = paste
    return {
      dispatch: [
        event('close-modal'),
        event('paste-paragraphs', { ...place, paragraphs: complete, picturesStored: true }),
        ...noRoomToast(response?.noRoom),
      ],
    }
  },
  'retry-image-upload': ({ db }, { paragraphId, orderPath }) => {
    const paragraph = paragraphById(db, paragraphId)
    if (!isWebAddress(paragraph?.imageSource)) return undefined
    return {
      dispatch: [event('set-ui-value', { key: 'image-retried', value: paragraphId })],
      channelMessages: [
        {
          command: ['upload-paragraph-images', { topic: db.topic, paragraphs: [paragraph!] }],
          timeout: patience,
          onSuccess: event('image-retried', { paragraphId, orderPath }),
          onFailure: event('image-retried', { paragraphId, orderPath }),
        },
      ],
    }
  },
  'image-retried': ({ db }, { paragraphId, orderPath, response }) => {
    const { imageKey, imageSize } = response?.paragraphs?.[0] ?? {}
    const old = paragraphById(db, paragraphId)
    return {
      dispatch: [event('set-ui-value', { key: 'image-retried' }), ...noRoomToast(response?.noRoom)],
      docOps:
        old && imageKey
          ? [
              [
                'set-fields',
                {
                  id: paragraphId,
                  parentOrder: orderPath,
                  old: { imageSource: old.imageSource },
                  new: { imageKey, imageSize, imageSource: undefined },
                },
              ],
            ]
          : [],
    }
  },
})
