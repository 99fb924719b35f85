import type { OrderPath, Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { StoredPictures } from '#protocol'
import type { LoadedImage } from './load-image'

/** Where a picture goes: behind a paragraph, or into one that has none yet. */
export interface ImagePlace {
  orderPath?: OrderPath
  afterId?: Id | undefined
  /** The picture paragraph that gets it. */
  replace?: Id
}

declare module '#page/core' {
  interface Events {
    /** Puts a picture into the document. */
    'image-add': ImagePlace & { file?: File | undefined }
    'image-loaded': ImagePlace & { file: File } & LoadedImage
    'image-uploaded': ImagePlace & Answered<{ imageKey: string; imageSize: [width: number, height: number] }>
    'image-failed': ImagePlace & { file: File } & Refused
    /** Fetches the pictures of pasted paragraphs into the script. The paste then goes on, with those that came. */
    'paragraph-images-upload': { paragraphs: readonly Paragraph[]; paste: Events['paste-paragraphs'] }
    'paragraph-images-uploaded': {
      paragraphs: readonly Paragraph[]
      paste: Events['paste-paragraphs']
    } & Answered<StoredPictures>
    /** Asks once more for a picture that didn't come. */
    'retry-image-upload': { paragraphId: Id; orderPath: OrderPath }
    'image-retried': { paragraphId: Id; orderPath: OrderPath } & Answered<StoredPictures>
    /** Shows under a paragraph, the one with the caret unless named, where a picture can be dropped or chosen. */
    'open-image-drop': { paragraphId?: Id; orderPath?: OrderPath }
    'close-image-drop': NoParams
  }
  interface UiValues {
    'image-drop': { paragraphId: Id; orderPath: OrderPath }
    /** The paragraph whose picture is being asked for once more. */
    'image-retried': Id
  }
}
