import type { ClipPart } from '#domain/table-read'
import { silence, soundOf } from './mp3'
import { SpeechFault } from './speech'

/** Between two who speak in one clip. */
const pause = 250

/** One MP3 of what a provider answers for each part by itself. */
export async function spokenInTurn(
  parts: readonly ClipPart[],
  speak: (part: ClipPart) => Promise<Uint8Array>,
): Promise<Uint8Array | undefined> {
  const sounds: Uint8Array[] = []
  for (const part of parts) {
    if (!/[\p{L}\d]/u.test(part.text)) continue
    const found = soundOf(await speak(part))
    if (!found) throw new SpeechFault('The provider of the voices sent something that is no sound.')
    if (sounds.length > 0) sounds.push(await silence(pause, found.format))
    sounds.push(found.sound)
  }
  return sounds.length > 0 ? Buffer.concat(sounds) : undefined
}
