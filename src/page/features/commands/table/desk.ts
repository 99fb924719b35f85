import { combinations } from '../labels'
import type { CommandEntry } from '../types'

export const deskCommands: readonly CommandEntry[] = [
  {
    id: 'return-to-desk',
    shortcut: { mod: true, key: 'w' },
    labels: ['Return to desk', 'Home', 'Overview'],
    events: [['switch-topic', { topic: ['desk', 'scripts'] }]],
    whenAny: ['off-desk'],
  },
  {
    labels: ['Show Dashboard'],
    shortcut: { key: 'd' },
    events: [['switch-topic', { topic: ['desk'] }]],
    whenAny: ['desk-page'],
  },
  {
    labels: combinations(['Show', 'Browse', 'All'], ['Scripts', 'Documents']),
    shortcut: { key: 's' },
    events: [['switch-topic', { topic: ['desk', 'scripts'] }]],
    whenAny: ['desk-page'],
  },
  {
    labels: combinations(['Show', 'Browse', 'All'], ['Projects', 'Folders']),
    shortcut: { key: 'p' },
    events: [['switch-topic', { topic: ['desk', 'projects'] }]],
    whenAny: ['desk-page'],
  },
  {
    id: 'new-script',
    labels: combinations(['New', 'Add', 'Create'], ['script']),
    shortcut: { key: 'n' },
    events: [['open-new-script-dialog', {}]],
    whenAll: ['desk-page'],
  },
]
