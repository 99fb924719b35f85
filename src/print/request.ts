import type { Document } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import type { DraftSettings, ExportRequest, Script } from '#protocol'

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

/** All that a PDF is made of. */
export interface PdfRequest {
  document: Document
  edition: ExportRequest['edition']
  script: Pick<Script, 'id' | 'title' | 'subtitle' | 'writtenBy'>
  settings: DraftSettings
  options: Partial<PdfOptions>
  /** The version that revised pages are found against; without it they are those that carry a change. */
  baseDocument?: Document
  /** Characters whose lines stand out, by the name in their cues in lower case, with the colours that they have. */
  highlightedCharacters?: Readonly<Record<string, string>>
  draft?: { description?: string; editedAt?: Time }
  revision?: { color?: string; description?: string; date?: Time }
  /** When it is printed, and where: dates are those of this time zone. */
  now: Time
  timeZone?: string
  /** An uploaded picture; nothing when it is gone. */
  readImage?: (scriptId: Id, imageKey: string) => Uint8Array | undefined
}
