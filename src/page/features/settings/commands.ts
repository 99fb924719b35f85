/*
 * Builds the commands that lead to pages of the settings, zoom the view and switch the theme.
 * Entries for settings pages spread the result of one helper, which brings icon, event and
 * visibility, and add their own labels and conditions. The theme entries are mapped from a table
 * and save a user setting.
 */
import { event, saveSetting, setting } from '#page/core'
import { type CommandEntry, combinations, pageField } from '../commands'
import type { SettingsPageKey } from './types'

/** Leads to a page of the settings as long as that is offered. */
const page = (key: SettingsPageKey): Pick<CommandEntry, 'events' | 'visible' | 'icon'> => ({
  icon: 'phosphor/gear-six',
  events: [event('show-settings-page', { page: key })],
  // A page that isn't in the registry hides its command. One without `when` counts as offered;
  // otherwise `when` decides, with the same reader as the command.
  visible: (read, registry) => {
    const found = registry('settingsPages')[key]
    return found !== undefined && (found.when?.(read) ?? true)
  },
})

/**
 * Shared by commands that need both an editable document and this edition. Document info and the
 * writing preferences set whenAny on their own and so are not tied to an edition.
 */
const ofDocument = { whenAny: ['editable-document'], editions: ['velmorapro'] } as const

/**
 * Stored value, icon and labels. The value is both what gets saved and what the visibility check
 * compares with, so it must match what the 'theme' setting holds.
 */
const themes = [
  ['night', 'phosphor/moon', ['Theme: Dark', 'Dark Mode', 'Night Mode', 'Display mode']],
  ['system', 'phosphor/monitor', ['Theme: follow system', 'Day Mode / Night mode: follow system', 'Display Mode']],
  ['day', 'phosphor/sun', ['Theme: Light', 'Light Mode', 'Day Mode', 'Display mode']],
] as const

/**
 * The page 'page' stands here twice, under different labels; the shortcut belongs to the first
 * entry alone. Where page(...) is spread first, a later property of the same name in the entry
 * would win.
 */
export const settingsCommands: readonly CommandEntry[] = [
  {
    ...page('page'),
    ...ofDocument,
    labels: ['Document Formatting'],
    shortcut: { mod: true, shift: true, key: 'f' },
    inFocus: [pageField],
  },
  {
    ...page('info'),
    labels: ['Document info'],
    shortcut: { mod: true, shift: true, key: 'i' },
    whenAny: ['editable-document'],
    inFocus: [pageField],
  },
  {
    ...page('kind-format'),
    ...ofDocument,
    labels: ['Customize elements', 'Customize element format', 'Customize kinds', 'Advanced formatting'],
  },
  { ...page('page'), ...ofDocument, labels: ['Customize page layout', 'Page settings', 'Page setup'] },
  {
    ...page('production/scene-numbers'),
    ...ofDocument,
    labels: ['Production Settings', 'Scene / Dialog numbers'],
  },
  {
    labels: ['Toggle scene number assignment'],
    icon: 'phosphor/hash',
    events: [event('toggle-scene-numbering', {})],
    whenAll: ['editable-document', 'paragraph-focused'],
    editions: ['velmorapro'],
  },
  {
    ...page('production/slugline-colors'),
    ...ofDocument,
    labels: ['Customize slugline colors', 'Customize slug colors', 'Customize slugline matching'],
  },
  { ...page('headers-footers'), ...ofDocument, labels: ['Customize page headers and footers'] },
  {
    ...page('title-page'),
    ...ofDocument,
    labels: [
      'Edit title page',
      ...combinations(['Edit', 'Change', 'Update'], ['script title', 'document title', 'title']),
    ],
  },
  {
    id: 'settings',
    labels: combinations(['Open', 'Change', 'Update'], ['settings', 'all settings', 'preferences']),
    group: 'help',
    icon: 'phosphor/gear-six',
    shortcut: { mod: true, key: ',' },
    events: [event('open-settings', {})],
    for: 'all',
    inFocus: [pageField],
  },
  {
    ...page('display-preferences'),
    labels: ['Writing Preferences', 'Display Preferences', 'Display Settings', 'Preferences'],
    whenAny: ['editable-document'],
  },
  {
    id: 'zoom-in',
    labels: ['Zoom in'],
    group: 'view',
    icon: 'phosphor/plus-circle',
    shortcut: { mod: true, key: '=' },
    events: [event('step-zoom', { by: 1 })],
    whenAny: ['document-view'],
    inFocus: [pageField],
  },
  {
    id: 'zoom-out',
    labels: ['Zoom out'],
    group: 'view',
    icon: 'phosphor/minus-circle',
    shortcut: { mod: true, key: '-' },
    events: [event('step-zoom', { by: -1 })],
    whenAny: ['document-view'],
    inFocus: [pageField],
  },
  ...themes.map(
    ([value, icon, labels]): CommandEntry => ({
      labels,
      icon,
      events: [saveSetting(setting('display', 'theme'), value)],
      // Hides the theme that is already chosen. With nothing stored 'system' counts as chosen, so
      // the dark and light themes are offered; with 'night' stored, 'system' and 'day' remain.
      visible: (read) => (read('user-setting', setting('display', 'theme')) ?? 'system') !== value,
    }),
  ),
]
