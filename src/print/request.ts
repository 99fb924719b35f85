import type { Document } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import type { DraftSettings, ExportRequest, Script } from '#protocol'
import type { PrintedComments } from './comments-document'

export type PdfOptions = Pick<
  ExportRequest,
  | 'area'
  | 'fromPage'
  | 'toPage'
  | 'paragraphIds'
  | 'character'
  | 'sceneIds'
  | 'titlePage'
  | 'font'
  | 'sceneNumbers'
  | 'noHighlights'
  | 'withAlts'
  | 'watermark'
  | 'order'
  | 'showStars'
  | 'star'
  | 'colorText'
  | 'colorMode'
  | 'revisionColor'
  | 'authorColors'
  | 'hideChanges'
  | 'hideDeletions'
>

export interface Revision {
  color?: string
  /** What the script calls it, such as "2nd Blue"; without one it goes by its colour. */
  label?: string
  description?: string
  date?: Time
  /** Its changes aren't asked for. */
  isUnmarked?: boolean
}

export interface PastRevision extends Revision {
  document: Document
}

/** All that a PDF is made of. */
export interface PdfRequest {
  document: Document
  edition: ExportRequest['edition']
  script: Pick<Script, 'id' | 'title' | 'subtitle' | 'writtenBy'>
  settings: DraftSettings
  options: Partial<PdfOptions>
  /** The version since which changes are marked; without it only those are that the document itself carries. */
  baseDocument?: Document
  /** What everybody has, and revised pages are laid into; where it is absent, the version since which changes are marked. */
  handedOut?: Document
  /** Characters whose lines stand out, by the name in their cues in lower case, with the colours that they have. */
  highlightedCharacters?: Readonly<Record<string, string>>
  /** Who made the changes, by paragraph. */
  changeOwners?: Readonly<Record<Id, { owner: string }>>
  draft?: { description?: string; editedAt?: Time }
  /** The revision that is printed, and those between it and the base, oldest first. */
  revision?: Revision
  revisions?: readonly PastRevision[]
  /** All that were handed out before it, oldest first, where headers name the revision of each page. */
  issued?: readonly PastRevision[]
  /** Printed behind the script, or alone. */
  comments?: PrintedComments
  /** When it is printed, and where: dates are those of this time zone. */
  now: Time
  timeZone?: string
  /** An uploaded picture; nothing when it is gone. */
  readImage?: (scriptId: Id, imageKey: string) => Uint8Array | undefined
}
