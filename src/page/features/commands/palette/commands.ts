import { event } from '#page/core'
import type { CommandEntry } from '../types'

const inFocus = ['command-input']
const hidden = true

/** What keys do while the palette is open, and the one that opens it. */
export const paletteCommands: readonly CommandEntry[] = [
  {
    shortcut: { mod: true, key: 'k' },
    events: [event('close-palette')],
    whenAll: ['palette-open'],
    inFocus,
    hidden,
  },
  {
    id: 'add-link',
    labels: ['Add Link'],
    icon: 'phosphor/link-simple',
    shortcut: { mod: true, key: 'k' },
    events: [event('close-palette'), event('open-ui-flag', { key: 'link-popover' })],
    whenAll: ['palette-open', 'text-selected', 'editable-document'],
    inFocus,
  },
  ...([1, -1] as const).map(
    (by): CommandEntry => ({
      shortcut: { key: 'Tab', shift: by < 0 },
      events: [event('move-palette-selection', { by })],
      whenAny: ['palette-open'],
      inFocus,
      hidden,
    }),
  ),
  ...Array.from(
    { length: 9 },
    (_, index): CommandEntry => ({
      shortcut: { mod: true, key: String(index + 1) },
      events: [event('run-palette-item', { index })],
      whenAny: ['palette-open'],
      inFocus,
      hidden,
    }),
  ),
  {
    id: 'palette',
    labels: ['Command palette'],
    group: 'go',
    shortcut: { mod: true, key: 'k' },
    events: [event('open-palette', {})],
    whenAll: ['palette-allowed'],
    inFocus: 'any',
  },
  {
    labels: ['Confetti'],
    icon: 'phosphor/confetti',
    events: [event('open-ui-flag', { key: 'confetti' })],
  },
  {
    labels: ['Keyboard shortcuts', 'Show all shortcuts'],
    icon: 'phosphor/keyboard',
    events: [event('toggle-shortcut-sheet')],
    whenAny: ['document-page'],
  },
]
