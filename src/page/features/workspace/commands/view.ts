import { event } from '#page/core'
import { type CommandEntry, combinations, pageField } from '../../commands'

const windowful = (backwards: boolean): CommandEntry => ({
  shortcut: { key: backwards ? 'PageUp' : 'PageDown' },
  events: [event('move-by-window', { backwards })],
  whenAll: ['document-view', 'paragraph-focused'],
  bodyOnly: true,
  hidden: true,
})

/** Tab belongs to whoever writes: without this all other areas are far away for those who have no pointer. */
const toArea = (label: string, by: 1 | -1): CommandEntry => ({
  for: 'all',
  labels: [label],
  group: 'go',
  icon: 'phosphor/keyboard',
  shortcut: { shift: by < 0, key: 'F6' },
  events: [event('go-to-area', { by })],
  whenAny: ['document-page'],
  inFocus: [pageField],
  skipRefocus: true,
})

/** Where one is in the document, and what stands around it. */
export const viewCommands: readonly CommandEntry[] = [
  {
    id: 'go-to',
    labels: ['Go to...'],
    group: 'go',
    icon: 'phosphor/list-magnifying-glass',
    shortcut: { mod: true, key: 'g' },
    events: [event('toggle-ui-flag', { key: 'go-to-page' })],
    whenAny: ['document-view'],
    editions: ['velmorapro'],
    inFocus: [pageField],
  },
  {
    id: 'go-to-chapter',
    labels: ['Go to chapter...', 'Go to beat...', 'Jump to chapter...', 'Jump to beat...'],
    group: 'go',
    icon: 'phosphor/list-magnifying-glass',
    shortcut: { mod: true, key: 'g' },
    events: [event('open-chapter-search')],
    whenAny: ['document-page'],
    editions: ['quorvel'],
    visible: (read) => read('contents').length > 0,
    inFocus: [pageField],
  },
  toArea('Go to the next area', 1),
  toArea('Go to the previous area', -1),
  windowful(false),
  windowful(true),
  {
    labels: ['Pin / unpin left sidebar', 'Toggle left sidebar pin'],
    icon: 'phosphor/sidebar-simple',
    events: [event('toggle-left-sidebar-pin', {})],
    whenAny: ['document-page'],
  },
  {
    labels: ['Pin / unpin right sidebar', 'Toggle right sidebar pin'],
    icon: 'phosphor/sidebar-simple',
    events: [event('toggle-right-sidebar-pin', {})],
    whenAny: ['document-page'],
  },
  {
    labels: combinations(['Show', 'Open'], ['Contents sidebar', 'Outline sidebar']),
    group: 'go',
    icon: 'phosphor/list-bullets',
    shortcut: { mod: true, alt: true, keyCode: 50, keyLabel: '2' },
    events: [event('go-to-sidebar-tab', { tab: 'nav' })],
    whenAny: ['document-page'],
    inFocus: [pageField],
  },
  {
    labels: ['Show Story Elements sidebar'],
    group: 'go',
    icon: 'phosphor/users-three',
    shortcut: { mod: true, alt: true, keyCode: 54, keyLabel: '6' },
    events: [event('go-to-sidebar-tab', { tab: 'story-elements' })],
    whenAny: ['document-page'],
    editions: ['velmorapro'],
    inFocus: [pageField],
  },
]
