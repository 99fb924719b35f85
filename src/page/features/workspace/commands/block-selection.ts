import { event } from '#page/core'
import type { CommandEntry, CommandEvents } from '../../commands'

/*
 * The field in which a selection began hears these keys itself. They stand here for when something else was pressed
 * since, and nothing has the keyboard.
 */

const characters = `§1234567890-=qwertyuiop[]asdfghjkl;'\\\`zxcvbnm,./±!@#$%^&*()_+{}:"|<>?~`

const overSelection = { bodyOnly: true, hidden: true, whenAll: ['editable-document', 'block-selection'] } as const

const typeOver: CommandEvents = (_read, key) => [event('block-replace', { text: key?.key })]

const focusAgain: CommandEvents = (read) => {
  const focus = read('focus-state')
  return focus ? [event('focus-paragraph', focus)] : [event('return-to-writing-place')]
}

export const blockSelectionCommands: readonly CommandEntry[] = [
  ...[...characters].flatMap((key) =>
    [false, true].map((shift): CommandEntry => ({ ...overSelection, shortcut: { key, shift }, events: typeOver })),
  ),
  { ...overSelection, shortcut: { key: 'Tab' }, events: [] },
  ...[{}, { shift: true }, { mod: true }, { alt: true }].flatMap((held): CommandEntry[] => [
    {
      ...overSelection,
      shortcut: { key: 'Backspace', ...held },
      events: [event('block-replace', { backwards: true })],
    },
    { ...overSelection, shortcut: { key: 'Delete', ...held }, events: [event('block-replace', {})] },
  ]),
  { ...overSelection, shortcut: { key: 'Enter' }, events: [event('block-replace', {})] },
  {
    bodyOnly: true,
    hidden: true,
    shortcut: { mod: true, key: 'a' },
    events: [event('block-selection-to-edge', { toStart: true }), event('block-selection-to-edge', { extend: true })],
    whenAny: ['block-selection'],
  },
  ...[...'0123456789'].map(
    (key): CommandEntry => ({
      shortcut: { mod: true, key },
      bodyOnly: true,
      hidden: true,
      whenAll: ['editable-document', 'paragraph-focused'],
      events: (read) => {
        const kind = read('element-shortcuts').digits[key]
        return kind ? [event('change-selected-elements', { kind })] : []
      },
    }),
  ),
  ...['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight'].map(
    (key): CommandEntry => ({
      shortcut: { key },
      bodyOnly: true,
      hidden: true,
      whenAll: ['editable-document', 'document-view'],
      events: focusAgain,
    }),
  ),
]
