/*
 * Offers the voices of Murf as a `Speech`. The settings become a service only if there is a key,
 * and `murf` uses that service both to list voices and to generate sound. Answers are read through
 * the shapes declared here, before their fields are used.
 */
import type { Voice } from '#protocol'
import { list, optional, record, text } from '#protocol/shape'
import type { Speech } from './speech'
import { ask, readAs, type SpeechService, serviceUrl } from './speech-service'
import { spokenInTurn } from './spoken-in-turn'

/** The narrator, where nobody has chosen another one. */
const usual = 'en-US-terrell'

const library = list(
  record({
    voiceId: text,
    displayName: text,
    gender: optional(text),
    /** "Middle-Aged" */
    description: optional(text),
    accent: optional(text),
    /** "en-US" */
    locale: optional(text),
  }),
)
const generated = record({ encodedAudio: text })

export function murfFromEnvironment({
  VELMORA_MURF_KEY: key,
  VELMORA_MURF_URL: url = 'https://api.murf.ai',
}: NodeJS.ProcessEnv): SpeechService | undefined {
  return key ? { name: 'Murf', url: serviceUrl('VELMORA_MURF_URL', url), header: 'api-key', key } : undefined
}

/**
 * Languages whose code differs from the first part of the locale: "zh-CN" becomes "cmn", while
 * "en-US" is not listed and stays "en".
 */
const languages: Readonly<Record<string, string>> = { zh: 'cmn', no: 'nb' }

const languageIn = (locale: string): string => {
  const [language = ''] = locale.split('-')
  return languages[language] ?? language
}

export const murf = (service: SpeechService): Speech => ({
  // The usual narrator is moved to the front; the sort is stable, so the others keep the order in
  // which the service lists them.
  async voices() {
    const voices = await ask(service, '/v1/speech/voices', readAs(library))
    return voices
      .map(({ voiceId, displayName, gender, description: age, accent, locale = voiceId }): Voice => {
        // Without a locale the voice's id stands in, since it begins the same way: "en-US-terrell"
        // also gives "en".
        const labels = { gender, age, accent, language: languageIn(locale) }
        // Labels without a value are left out altogether, so none of them is undefined.
        const said = Object.entries(labels).flatMap(([key, value]) => (value ? [[key, value.toLowerCase()]] : []))
        // "Terrell (M)"
        const name = displayName.replace(/(?<!\s)\s*\([FM]\)$/, '')
        return { voiceId, provider: 'murf', name, labels: Object.fromEntries(said) }
      })
      .sort((a, b) => Number(b.voiceId === usual) - Number(a.voiceId === usual))
  },
  speak: (_asker, parts) =>
    spokenInTurn(parts, async ({ text: words, voiceId }) => {
      const asked = {
        text: words,
        voiceId,
        format: 'MP3',
        sampleRate: 24_000,
        channelType: 'MONO',
        encodeAsBase64: true,
      }
      // The sound comes inside the JSON as base64, so no second request is needed to fetch it.
      const { encodedAudio } = await ask(service, '/v1/speech/generate', readAs(generated), asked)
      return Buffer.from(encodedAudio, 'base64')
    }),
})
