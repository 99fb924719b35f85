import type { ClipPart } from '#domain/table-read'
import type { Voice } from '#protocol'

/** Lets texts be heard. */
export interface Speech {
  /** The first one is the narrator's, where nobody has chosen another. */
  voices(): Promise<readonly Voice[]>
  /** An MP3 of these parts, one after the other; nothing where these voices have no sound for a single letter. */
  speak(asker: string, parts: readonly ClipPart[]): Promise<Uint8Array | undefined>
}

/** Why something can't be heard, in words for whoever listens. */
export class SpeechFault extends Error {
  constructor(
    message: string,
    /** It isn't the text: no other line would be spoken, either. */
    readonly concernsAll = true,
  ) {
    super(message)
  }
}
