/*
 * Keeps the writer's filter for a list of voices, with a default that is worked out on each render
 * until one is set.
 */
import { useState } from 'react'
import type { ViewContext } from '#page/core'
import type { Voice } from '#protocol'
import { noFilter, type VoiceFilter } from './filter'
import { useScriptLanguage } from './use-script-language'

/** Where voices speak different languages, one begins with those of the script. */
export function useVoiceFilter(context: ViewContext, voices: readonly Voice[]) {
  const language = useScriptLanguage(context)
  const [chosen, setFilter] = useState<VoiceFilter>()
  // Voices without a language count as one more kind.
  const isMixed = new Set(voices.map(({ labels }) => labels['language'])).size > 1
  return [chosen ?? (isMixed ? { ...noFilter, labels: { language } } : noFilter), setFilter] as const
}
