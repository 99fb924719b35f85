import { type Id, idMadeOf } from '#domain/ids'
import { type Cast, isBuiltInVoice, type VoiceProvider } from './cast'
import type { SpokenLine } from './lines'

/** What one clip lets be heard, one after the other. */
export interface Clip {
  paragraphId: Id
  /** Made of all that is heard: whoever asks for the same words in the same voices gets the same clip. */
  audioId: Id
  parts: readonly ClipPart[]
}

export interface ClipPart {
  text: string
  voiceId: string
  /** "quietly", for voices that know how. */
  manner?: string
}

export function clipOf({ id, speeches }: SpokenLine, { narrator, characters }: Cast): Clip {
  const parts = speeches.map(({ speaker, text, manner }): ClipPart => {
    const voiceId = (speaker && characters.get(speaker)) || narrator
    return { text, voiceId, ...(manner && !isBuiltInVoice(voiceId) && { manner }) }
  })
  const heard = parts.flatMap(({ voiceId, text, manner = '' }) => [voiceId, text, manner])
  return { paragraphId: id, audioId: idMadeOf('clip', ...heard), parts }
}

export const clipPath = (scriptId: Id, { paragraphId, audioId }: Pick<Clip, 'paragraphId' | 'audioId'>): string =>
  `/table-reads/scripts/${scriptId}/${paragraphId}/${audioId}.mp3`

/** What a voice sounds like. */
export const samplePath = (provider: VoiceProvider, voiceId: string): string =>
  `/table-reads/voices/${provider}/${encodeURIComponent(voiceId)}`

/** A whole script as it was recorded. */
export const recordingPath = (id: Id): string => `/table_reads/${id}`
