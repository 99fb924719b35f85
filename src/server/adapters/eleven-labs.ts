import type { Voice } from '#protocol'
import { list, mapOf, optional, record, text } from '#protocol/shape'
import type { Speech } from './speech'
import { ask, bytesOf, readAs, type SpeechService, serviceUrl } from './speech-service'
import { spokenInTurn } from './spoken-in-turn'

/** Speaks every language, whichever voice it is. */
const model = 'eleven_multilingual_v2'

const library = record({
  voices: list(
    record({
      voice_id: text,
      name: text,
      description: optional(text),
      labels: optional(mapOf(optional(text))),
    }),
  ),
})

export function elevenLabsFromEnvironment({
  VELMORA_ELEVENLABS_KEY: key,
  VELMORA_ELEVENLABS_URL: url = 'https://api.elevenlabs.io',
}: NodeJS.ProcessEnv): SpeechService | undefined {
  return key
    ? { name: 'ElevenLabs', url: serviceUrl('VELMORA_ELEVENLABS_URL', url), header: 'xi-api-key', key }
    : undefined
}

/** Words that tell voices apart, in one spelling: "middle_aged" is "middle-aged". */
const labelsOf = (labels: Record<string, string | undefined>): Record<string, string> =>
  Object.fromEntries(
    Object.entries(labels).flatMap(([key, value]) =>
      // Its model speaks every language with every voice.
      value && key !== 'language' ? [[key, value.toLowerCase().replace(/[_ ]/g, '-')]] : [],
    ),
  )

export const elevenLabs = (service: SpeechService): Speech => ({
  async voices() {
    const { voices } = await ask(service, '/v1/voices', readAs(library))
    return voices.map(
      ({ voice_id: voiceId, name, description, labels = {} }): Voice => ({
        voiceId,
        provider: 'eleven-labs',
        name,
        ...(description && { description }),
        labels: labelsOf(labels),
      }),
    )
  },
  speak: (_asker, parts) =>
    spokenInTurn(parts, ({ text: words, voiceId, manner }) =>
      ask(service, `/v1/text-to-speech/${encodeURIComponent(voiceId)}?output_format=mp3_44100_64`, bytesOf, {
        text: words,
        model_id: model,
        // It isn't said, and tells how the words before it are.
        ...(manner && { next_text: `(${manner})` }),
      }),
    ),
})
