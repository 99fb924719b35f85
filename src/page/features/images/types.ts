import type { OrderPath, Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import type { AppEvent, NoParams } from '#page/core'
import type { Answered, DocumentHome, Refused } from '#page/sync'
import type { StoredPictures } from '#protocol'
import type { LoadedImage } from './load-image'

/** Where a picture goes: behind a paragraph, or into one that has none yet. */
export interface ImagePlace {
  orderPath?: OrderPath
  afterId?: Id
  /** The picture paragraph that gets it. */
  replace?: Id
}

/** The document that a picture was put into, and the script that keeps it. */
export interface PictureHome extends DocumentHome {
  scriptId: Id
}

interface PicturePlace {
  home: PictureHome
  orderPath: OrderPath
  paragraphId: Id
}

/** A picture that this page has and the server hasn't. */
export interface ComingPicture {
  file: Blob
  /** It didn't get there; this tries once more. */
  again?: AppEvent
}

declare module '#page/core' {
  interface AppDb {
    /** Paragraph → its picture. It goes on its way whatever the window shows. */
    comingPictures?: Readonly<Record<Id, ComingPicture | undefined>>
  }
  interface Subscriptions {
    'coming-picture': (paragraphId: Id) => ComingPicture | undefined
  }
  interface Events {
    /** Puts a picture into the document: the open one, unless it has another home. */
    'image-add': ImagePlace & { file?: File; home?: PictureHome }
    'image-loaded': ImagePlace & { home: PictureHome; file: File } & LoadedImage
    'image-unreadable': NoParams
    'image-uploaded': PicturePlace & Answered<{ imageKey: string; imageSize: [width: number, height: number] }>
    'image-failed': PicturePlace & { file: File } & Refused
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
