import type { CommandEntry } from '../types'

export const documentCommands: readonly CommandEntry[] = [
  {
    id: 'export',
    labels: ['Export...'],
    shortcut: { mod: true, key: 'e' },
    events: [['open-export-dialog', {}]],
    whenAny: ['document-page'],
  },
  {
    id: 'quick-export',
    labels: ['Quick export...', 'Quick export as PDF...'],
    shortcut: { mod: true, alt: true, keyCode: 69, keyLabel: 'e' },
    events: [['export', {}]],
    whenAny: ['document-page'],
  },
  {
    id: 'collaborators',
    labels: ['Manage', 'Add', 'Invite', 'Remove', 'View', 'Share with'].map((verb) => `${verb} collaborators`),
    shortcut: { mod: true, shift: true, key: 'c' },
    events: [['open-share-dialog', {}]],
    whenAny: ['editable-document'],
  },
]
