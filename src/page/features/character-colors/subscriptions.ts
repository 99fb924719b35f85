import { cueParts, speechKinds, usualSpeechColor } from '#domain/document'
import type { Id } from '#domain/ids'
import { namesOfElement } from '#domain/outline'
import { at, defineSubscriptions, type Subscribe, scriptSetting } from '#page/core'

const nobody: ReadonlySet<string> = new Set()

function speakerOf(subscribe: Subscribe, paragraphId: Id, field: string): string | undefined {
  const kind = subscribe('paragraph-kind', paragraphId) ?? ''
  if (kind === 'dual') {
    const cue = subscribe('paragraph-text', paragraphId, field.startsWith('right') ? 'rightCharacter' : 'character')
    return cueParts(cue?.text ?? '').name
  }
  return kind === 'character' || speechKinds.has(kind)
    ? subscribe('paragraph-analysis', paragraphId)?.speaker
    : undefined
}

export const subscriptions = defineSubscriptions({
  'highlighted-characters': () => (subscribe) =>
    subscribe('script-setting', scriptSetting('highlightedCharacters')) ?? nobody,
  'character-element-ids': () => at('document', 'outline', 'characters'),
  'character-colors': () => (subscribe) =>
    new Map(
      (subscribe('character-element-ids') ?? []).flatMap((id) => {
        const character = subscribe('paragraph-by-id', id)
        if (!character?.color) return []
        return [...namesOfElement(character)].map((name) => [name, character.color!] as const)
      }),
    ),
  'speech-color':
    (paragraphId, field = 'content') =>
    (subscribe) => {
      const shown = subscribe('highlighted-characters')
      const speaker = shown.size ? speakerOf(subscribe, paragraphId, field) : undefined
      if (!speaker || !shown.has(speaker)) return undefined
      return subscribe('character-colors').get(speaker) ?? usualSpeechColor
    },
})
