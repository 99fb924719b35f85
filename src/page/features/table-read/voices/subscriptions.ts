/*
 * Derives what the voice views and events read from settings, the loaded library and the script's
 * characters. The provider comes first: it selects the voices, and also the fields in which the
 * narrator's and the characters' voices are stored. Switching it therefore changes casting and
 * roles together.
 */
import { namesOfElement } from '#domain/outline'
import { isBuiltInVoice, type VoiceProvider, voiceFields } from '#domain/table-read'
import { at, defineSubscriptions, scriptSetting, setting, stable } from '#page/core'
import type { VoiceRole } from './types'

/**
 * The script's own provider goes before the user's, and any value but `murf` ends as
 * `eleven-labs`, so the lookups in `voiceFields` get a key that they have.
 */
export const subscriptions = defineSubscriptions({
  'voice-provider': () => (subscribe) =>
    (subscribe('script-setting', scriptSetting('tableRead', 'provider')) ??
      subscribe('user-setting', setting('tableRead', 'provider')) ??
      'eleven-labs') === 'murf'
      ? 'murf'
      : ('eleven-labs' satisfies VoiceProvider),
  // Where the server has no key, the built-in voices stand in, and there is nothing to choose.
  'voice-providers': () =>
    stable((subscribe) =>
      (Object.keys(voiceFields) as VoiceProvider[]).filter(
        (provider) =>
          provider === subscribe('voice-provider') ||
          subscribe('voice-library')?.some((voice) => voice.provider === provider && !isBuiltInVoice(voice.voiceId)),
      ),
    ),
  'provider-voices': () =>
    stable((subscribe) => {
      // Undefined means that no library is loaded; an empty list means that it has nothing for
      // this provider.
      const provider = subscribe('voice-provider')
      return subscribe('voice-library')?.filter((voice) => voice.provider === provider)
    }),
  'voice-casting': () => (subscribe) => {
    const [provider, voices] = [subscribe('voice-provider'), subscribe('provider-voices')]
    const narrator = subscribe('current-script')?.settings.tableRead?.[voiceFields[provider].narrator]
    // Without voices there is no casting at all, so callers needn't handle an empty one.
    return voices?.length ? { provider, voices, narrator } : undefined
  },
  'voice-roles': () =>
    stable((subscribe) => {
      const { character } = voiceFields[subscribe('voice-provider')]
      const voices = subscribe('provider-voices')
      // Undefined until the voices are known. Until then a given voice is kept, and counts as lost
      // only if loading failed. Afterwards, a given `x` with only `a` and `b` known leaves
      // `voiceId` undefined and sets `isLost`.
      const known = voices && new Set(voices.map(({ voiceId }) => voiceId))
      // `filter` makes a new array, so sorting in place leaves the subscribed one as it was.
      return subscribe('story-elements', 'characters')
        .filter(({ count }) => count > 0)
        .sort((one, other) => other.count - one.count)
        .map(({ name, id, color, ofSeries }): VoiceRole => {
          // Characters of the series, or without an id, get no paragraph here, and so neither a
          // voice nor a description.
          const element = id && !ofSeries ? subscribe('paragraph-by-id', id) : undefined
          const given = element?.tableRead?.[character]
          const description = element?.content?.text.trim()
          const cues = element ? [...namesOfElement(element)] : [name.toLowerCase()]
          return {
            name,
            cues,
            id,
            color,
            description,
            voiceId: given && known?.has(given) !== false ? given : undefined,
            isLost: given !== undefined && (known ? !known.has(given) : subscribe('voice-library-failed?') === true),
          }
        })
    }),
  'voice-library': () => at('ui', 'voiceLibrary'),
  'voice-library-failed?': () => at('ui', 'voiceLibraryFailed'),
  'voice-sample': () => at('ui', 'voiceSample'),
  'voice-dialog': () => at('ui', 'voiceDialog'),
  'voice-target': () => at('ui', 'voiceTarget'),
})
