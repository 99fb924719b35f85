/*
 * Joins pictures to the page: how they are drawn, dropped, pasted, inserted by command and offered
 * as a tool. The event handlers and the drop zone are imported on demand, while what is listed
 * here is there from the start.
 */
import { at, defineFeature, defineSubscriptions, event } from '#page/core'
import { canImport } from '#page/features/exchange'
import { lazyPart } from '#page/kit'
import { effects } from './load-image'
import { listenToPastedImages } from './paste'
import { ImageFigure } from './views/image-figure'
import { ImageTool, offersImages } from './views/image-tool'
import './types'

const ImageDropZone = lazyPart(async () => (await import('./views/image-drop-zone')).ImageDropZone)

export { offersImages }

/** Pictures among the paragraphs. */
export const images = defineFeature({
  name: 'images',
  laterEvents: async () => (await import('./later-events')).events,
  effects,
  subscriptions: defineSubscriptions({ 'coming-picture': (paragraphId) => at('comingPictures', paragraphId) }),
  start: listenToPastedImages,
  paragraphHeads: { image: ImageFigure },
  pageDrops: {
    image: {
      type: 'Files',
      inNotes: true,
      // The first file's name decides. If it can be imported, all the files go to the import;
      // otherwise just the first goes to `image-add`, which also refuses what is no picture.
      event: ({ files }, place) =>
        canImport(files[0]?.name ?? '')
          ? event('files-dropped', { files: [...files], place })
          : event('image-add', { file: files[0], ...place }),
    },
  },
  workspaceParts: {
    'image-drop': {
      place: 'page-tools',
      order: 91,
      view: ImageDropZone,
      // `close-image-drop` sets this key without a value, which takes the zone away.
      when: (subscribe) => subscribe('ui-value', 'image-drop') !== undefined,
    },
    image: { place: 'text-tools', order: 10, view: ImageTool, when: offersImages },
  },
  commands: {
    images: [
      {
        labels: ['Insert image below', 'Add image below', 'Upload image'],
        events: [event('open-image-drop', {})],
        whenAll: ['editable-document', 'paragraph-focused'],
        editions: ['quorvel'],
      },
    ],
  },
})
