import type { CommandEntry } from '../types'

const formats = [
  ['Bold', 'b', 'b', false],
  ['Italic', 'i', 'i', false],
  ['Underline', 'u', 'u', false],
  ['Upper-case', 'upper-case', 'u', true],
  ['Strike-through', 's', 'x', true],
] as const

const formatAliases: Readonly<Record<string, readonly string[]>> = {
  Bold: ['Toggle Bold'],
  Italic: ['Toggle Italic'],
  'Upper-case': ['Format all-caps'],
  'Strike-through': ['Strike-thru'],
}

export const editingCommands: readonly CommandEntry[] = [
  {
    id: 'undo',
    labels: ['Undo'],
    shortcut: { mod: true, key: 'z' },
    events: [['undo']],
    whenAny: ['editable-document'],
    inFocus: ['replace-input'],
  },
  {
    id: 'redo',
    labels: ['Redo'],
    shortcut: { mod: true, shift: true, key: 'z' },
    events: [['redo']],
    whenAny: ['editable-document'],
    platforms: ['mac', 'ios'],
  },
  {
    id: 'redo',
    labels: ['Redo'],
    shortcut: { mod: true, key: 'y' },
    events: [['redo']],
    whenAny: ['editable-document'],
    platforms: ['windows', 'android', 'other'],
  },
  ...formats.map(
    ([label, mark, key, shift]): CommandEntry => ({
      id: `format-${mark}`,
      labels: [label, ...(formatAliases[label] ?? [])],
      shortcut: { mod: true, key, shift },
      events: [['toggle-inline-format', { formats: [mark] }]],
      whenAll: ['editable-document', 'paragraph-focused'],
    }),
  ),
  ...(['velmorapro', 'quorvel'] as const).map(
    (edition): CommandEntry => ({
      shortcut: { mod: true, key: 's' },
      events: [
        [
          'add-toast',
          {
            bubble: true,
            emoji: '😎',
            duration: 2000,
            text: `We save your ${edition === 'quorvel' ? 'document' : 'script'} automatically`,
          },
        ],
      ],
      whenAny: ['editable-document'],
      editions: [edition],
      hidden: true,
      inFocus: 'any',
    }),
  ),
]
