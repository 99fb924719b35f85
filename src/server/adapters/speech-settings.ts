/*
 * Gathers the settings of both voice providers from one environment; either entry may be
 * undefined, so whoever reads them has to check first.
 */
import type { VoiceProvider } from '#domain/table-read'
import { elevenLabsFromEnvironment } from './eleven-labs'
import { murfFromEnvironment } from './murf'
import type { SpeechService } from './speech-service'

export type SpeechSettings = Partial<Record<VoiceProvider, SpeechService | undefined>>

export const speechFromEnvironment = (environment: NodeJS.ProcessEnv): SpeechSettings => ({
  'eleven-labs': elevenLabsFromEnvironment(environment),
  murf: murfFromEnvironment(environment),
})
