import { combinations } from '../labels'
import type { CommandEntry } from '../types'

const themes = [
  ['night', ['Theme: Dark', 'Dark Mode', 'Night Mode', 'Display mode']],
  ['system', ['Theme: follow system', 'Day Mode / Night mode: follow system', 'Display Mode']],
  ['day', ['Theme: Light', 'Light Mode', 'Dark Mode', 'Day Mode', 'Display mode']],
] as const

export const viewCommands: readonly CommandEntry[] = [
  {
    id: 'settings',
    labels: combinations(['Open', 'Change', 'Update'], ['settings', 'all settings', 'preferences']),
    shortcut: { mod: true, key: ',' },
    events: [['open-settings', {}]],
  },
  {
    labels: ['Writing Preferences', 'Display Preferences', 'Display Settings', 'Preferences'],
    events: [['show-settings-page', { page: 'display-preferences' }]],
    whenAny: ['editable-document'],
  },
  {
    labels: ['Customize page headers and footers'],
    events: [['show-settings-page', { page: 'headers-footers' }]],
    whenAny: ['editable-document'],
    editions: ['velmorapro'],
  },
  {
    labels: combinations(['Edit', 'Change', 'Update'], ['title', 'script title', 'document title']).toSpliced(
      0,
      0,
      'Edit title page',
    ),
    events: [['show-settings-page', { page: 'title-page' }]],
    whenAny: ['editable-document'],
    editions: ['velmorapro'],
  },
  {
    id: 'go-to',
    labels: ['Go to...'],
    shortcut: { mod: true, key: 'g' },
    events: [['toggle-ui-flag', { key: 'go-to-page' }]],
    whenAny: ['document-view'],
    editions: ['velmorapro'],
  },
  {
    id: 'add-link',
    labels: ['Add Link'],
    shortcut: { mod: true, key: 'k' },
    events: [['open-ui-flag', { key: 'link-popover' }]],
    whenAll: ['editable-document', 'text-selected'],
  },
  {
    id: 'zoom-in',
    labels: ['Zoom in'],
    shortcut: { mod: true, key: '=' },
    events: [['step-zoom', { by: 1 }]],
    whenAny: ['document-view'],
  },
  {
    id: 'zoom-out',
    labels: ['Zoom out'],
    shortcut: { mod: true, key: '-' },
    events: [['step-zoom', { by: -1 }]],
    whenAny: ['document-view'],
  },
  {
    labels: ['Pin / unpin left sidebar', 'Toggle left sidebar pin'],
    events: [['toggle-left-sidebar-pin', {}]],
    whenAny: ['document-page'],
  },
  {
    labels: ['Pin / unpin right sidebar', 'Toggle right sidebar pin'],
    events: [['toggle-right-sidebar-pin', {}]],
    whenAny: ['document-page'],
  },
  {
    labels: combinations(['Show', 'Open'], ['Contents sidebar', 'Outline sidebar']),
    shortcut: { mod: true, alt: true, keyCode: 50, keyLabel: '2' },
    events: [['show-left-sidebar-tab', { tab: 'nav' }]],
    whenAny: ['document-page'],
  },
  {
    labels: ['Show Story Elements sidebar'],
    shortcut: { mod: true, alt: true, keyCode: 54, keyLabel: '6' },
    events: [['show-right-sidebar-tab', { tab: 'story-elements' }]],
    whenAny: ['document-page'],
    editions: ['velmorapro'],
  },
  ...themes.map(
    ([value, labels]): CommandEntry => ({
      labels,
      events: [['set-user-setting', { path: ['display', 'theme'], value }]],
      visible: (read) => (read('user-setting', ['display', 'theme']) ?? 'system') !== value,
    }),
  ),
]
