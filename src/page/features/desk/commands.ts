/*
 * Lists the commands for moving between the desk and documents and for opening or creating things.
 * An entry carries labels, the events to send and the conditions for offering it; events and
 * visibility that depend on state are functions that read it when called. Several destinations
 * appear twice, once for the desk and once for everywhere else, because only the desk gives them a
 * shortcut.
 */
import type { Id } from '#domain/ids'
import { event, type Subscribe, type System, setting } from '#page/core'
import { type CommandEntry, combinations, pageField } from '../commands'

/**
 * The section names come from the registry's own type, so a misspelt section in hasPage doesn't
 * compile.
 */
type DeskSection = keyof ReturnType<typeof deskPages>
const deskPages = (registry: System['registry']) => registry('deskPages')

/**
 * Gives back a check instead of a result, so the registry is consulted when visibility is asked
 * for and not while this list is being built. A section without a registered page hides its
 * commands.
 */
const hasPage = (section: DeskSection) => (_read: Subscribe, registry: System['registry']) =>
  deskPages(registry)[section] !== undefined

const scripts = combinations(['Show', 'Browse', 'All'], ['Scripts', 'Documents'])

/**
 * The saved setting wins; the first recent draft of the desk data is the fallback. With neither,
 * or with an empty list of recent drafts, the result is undefined.
 */
const lastDraft = (read: Subscribe): Id | undefined =>
  read('user-setting', setting('lastEditedDraft')) ?? read('desk-data')?.recentDrafts?.[0]?.draftId

/**
 * Both entries spread from this share one id, which works because one is for the web only and the
 * other for the desktop only.
 */
const returnToDesk: CommandEntry = {
  id: 'return-to-desk',
  labels: ['Return to desk', 'Home', 'Overview'],
  group: 'go',
  icon: 'phosphor/house',
  events: [event('switch-topic', { topic: ['desk', 'back'] })],
  whenAny: ['off-desk'],
}

/**
 * Shortcuts of a single plain letter occur only in entries for the desk page, since elsewhere such
 * a key is ordinary typing. For the same reason they don't list pageField in inFocus, as the
 * shortcuts with mod do.
 */
export const deskCommands: readonly CommandEntry[] = [
  // Browsers close their tab with this key, whatever a page wants.
  { ...returnToDesk, webOnly: true },
  { ...returnToDesk, desktopOnly: true, shortcut: { mod: true, key: 'w' }, inFocus: [pageField] },
  {
    id: 'open-script',
    labels: ['Open script...'],
    icon: 'phosphor/file-text',
    shortcut: { mod: true, key: 'o' },
    events: [event('open-script-search')],
    whenAny: ['palette-open', 'desk-page', 'document-loaded'],
    inFocus: ['command-input', pageField],
  },
  {
    labels: ['Open project...'],
    icon: 'phosphor/folder',
    shortcut: { shift: true, key: 'p' },
    events: [event('open-project-search')],
    whenAny: ['desk-page'],
    visible: (read) => read('open-projects').length > 0,
  },
  {
    labels: ['Pin script', 'Unpin script'],
    icon: 'phosphor/push-pin',
    // The assertion leans on the visible check below, which hides the command while no script id
    // is known.
    events: (read) => [event('toggle-pin-script', { scriptId: read('current-script-id')! })],
    whenAny: ['document-page'],
    visible: (read) => read('current-script-id') !== undefined,
  },
  {
    labels: ['Show Dashboard'],
    icon: 'phosphor/house',
    shortcut: { key: 'd' },
    events: [event('switch-topic', { topic: ['desk'] })],
    whenAny: ['desk-page'],
  },
  {
    labels: ['Show Dashboard'],
    icon: 'phosphor/house',
    events: [event('switch-topic', { topic: ['desk'] })],
    whenAny: ['off-desk'],
  },
  {
    labels: scripts,
    icon: 'phosphor/files',
    shortcut: { key: 's' },
    events: [event('switch-topic', { topic: ['desk', 'documents'] })],
    whenAny: ['desk-page'],
  },
  {
    labels: scripts,
    icon: 'phosphor/files',
    events: [event('switch-topic', { topic: ['desk', 'documents'] })],
    whenAny: ['off-desk'],
  },
  {
    id: 'return-to-last-document',
    labels: combinations(
      ['Go to', 'Return to', 'Open', 'Edit'],
      ['last', 'previous', 'last opened'],
      ['script', 'branch', 'draft'],
    ),
    icon: 'phosphor/arrow-u-up-left',
    shortcut: { mod: true, key: 'g' },
    // Uses the same lookup as the visible check, so the topic gets a real id as long as the
    // command is offered. Changing one without the other could put undefined into the topic.
    events: (read) => [event('switch-topic', { topic: ['drafts', lastDraft(read)!] })],
    whenAny: ['desk-page'],
    visible: (read) => lastDraft(read) !== undefined,
    inFocus: [pageField],
  },
  {
    labels: combinations(['Show', 'Browse', 'All'], ['Projects', 'Folders']),
    icon: 'phosphor/folder',
    shortcut: { key: 'p' },
    events: [event('switch-topic', { topic: ['desk', 'projects'] })],
    whenAny: ['desk-page'],
    visible: hasPage('projects'),
  },
  {
    labels: combinations(['Show', 'Browse', 'All'], ['projects']),
    icon: 'phosphor/folder',
    events: [event('switch-topic', { topic: ['desk', 'projects'] })],
    whenAny: ['off-desk'],
    visible: hasPage('projects'),
  },
  {
    id: 'new-script',
    labels: combinations(['New', 'Add', 'Create'], ['script']),
    icon: 'phosphor/plus',
    shortcut: { key: 'n' },
    events: [event('open-new-script-dialog', {})],
    whenAll: ['desk-page'],
  },
  {
    id: 'new-project',
    labels: combinations(['New', 'Add', 'Create'], ['project']),
    icon: 'phosphor/folder-plus',
    shortcut: { mod: true, key: 'p' },
    events: [event('open-new-project')],
    whenAll: ['desk-page'],
    visible: hasPage('projects'),
    inFocus: [pageField],
  },
  {
    labels: combinations(['New', 'Add', 'Create'], ['document']),
    icon: 'phosphor/plus',
    events: [event('open-new-script-dialog', {})],
    // On the desk "New script" goes by that name.
    whenAny: ['off-desk'],
    editions: ['quorvel'],
  },
]
