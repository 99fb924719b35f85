import { event } from '#page/core'
import type { PaletteFind } from '../commands'

/** What was typed in the palette can be looked into by the assistant. */
export const research: PaletteFind = {
  kind: 'words',
  order: 20,
  items: ({ read, translate }, name) =>
    read('ai-available?') && read('topic')[0] === 'drafts' && read('can-edit-topic?')
      ? [
          {
            label: translate('palette.research', "Start AI assisted research for '%1'"),
            name,
            icon: 'phosphor/magic-wand',
            shortcut: { mod: true, key: 'r' },
            events: [event('start-ai-research', { subject: name })],
          },
        ]
      : [],
}
