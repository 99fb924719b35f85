/*
 * Lists the commands for a draft's history: taking, opening and stepping through versions, and
 * playing back edits. Each entry joins the labels with a shortcut, the contexts in which it holds
 * and the events that it sends. Most events are fixed; only the palette of versions is put
 * together from the current state, by `versionPalette`. The playback commands depend on the
 * `change-browser` context, which is defined here, too.
 */
import { isNamedSnapshot } from '#domain/history'
import { type AppEvent, event, type Subscribe } from '#page/core'
import { formatDatePlain } from '#page/kit'
import { type CommandEntry, pageField } from '../commands'
import { versionTitle } from './version-title'

/**
 * Adds the name to the interface of the commands, so that `whenAny` can refer to it with its type
 * checked.
 */
declare module '../commands' {
  interface CommandContexts {
    /** Edits are played back one by one. */
    'change-browser': true
  }
}

/** The named versions of the open draft, to choose one by its name. */
function versionPalette(read: Subscribe): readonly AppEvent[] {
  // Without an open draft there is nothing to list, and no events means that no palette opens.
  const draftId = read('current-draft-id')
  if (draftId === undefined) return []
  // Keeps the order of the draft's snapshots. The date in the label tells apart versions that have
  // the same name.
  const items = read('draft-snapshots', draftId)
    .filter(isNamedSnapshot)
    .map((snapshot) => ({
      label: `${versionTitle(snapshot)} · ${formatDatePlain(snapshot.createdAt)}`,
      written: true,
      events: [event('open-version', { snapshotId: snapshot.id, draftId })],
    }))
  // A draft without named versions still opens the palette, with an empty list.
  return [event('open-palette', { level: { title: 'Open snapshot', placeholder: 'Search snapshots', items } })]
}

/**
 * Holds as long as there is a playback at all, whatever its state.
 */
export const commandContexts = { 'change-browser': (read: Subscribe) => read('playback') !== undefined }

/**
 * Shared by the four playback commands, whose shortcuts are j and k, with or without Shift. Tied
 * to playback, these letters aren't taken as commands at other times.
 */
const playing = { whenAny: ['change-browser'], bodyOnly: true } as const

/**
 * Several labels are several wordings for one command. In pairs, the direction is in the
 * parameters: `later: true` goes to the newer neighbour and `{}` to the older one, while playback
 * steps by 1 or -1.
 */
export const commands: readonly CommandEntry[] = [
  {
    labels: [
      'Create snapshot',
      'Create Version',
      'Save as',
      'Create historic draft',
      'Save historic draft',
      'Create historic snapshot',
      'Save historic snapshot',
    ],
    icon: 'phosphor/clock-counter-clockwise',
    shortcut: { mod: true, shift: true, key: 's' },
    events: [event('take-snapshot', {})],
    whenAny: ['editable-document'],
    inFocus: [pageField],
    skipRefocus: true,
  },
  {
    labels: [
      'Open snapshot...',
      'Open version...',
      'Open older version...',
      'Open historic version...',
      'Open older draft...',
      'Open older branch...',
    ],
    icon: 'phosphor/clock-counter-clockwise',
    shortcut: { mod: true, shift: true, key: 'h' },
    events: versionPalette,
    whenAny: ['history-page', 'draft-page'],
    inFocus: [pageField],
  },
  {
    labels: ['Show Drafts sidebar', 'Show Versions sidebar', 'Open Drafts sidebar'],
    group: 'go',
    shortcut: { mod: true, alt: true, keyCode: 49, keyLabel: '1' },
    events: [event('go-to-sidebar-tab', { tab: 'drafts' })],
    whenAny: ['document-page'],
    inFocus: [pageField],
  },
  { labels: ['Browse changes'], icon: 'phosphor/rewind', events: [event('browse-changes')], whenAny: ['draft-page'] },
  {
    labels: [
      'Return to latest version',
      'Return to current version',
      'Return to editable draft',
      'Return to editable branch',
      'Back to editable version',
      'Back to current version',
      'Back to editable draft',
      'Back to editable branch',
      'Continue editing',
      'Continue writing',
    ],
    shortcut: { mod: true, alt: true, key: 'ArrowUp' },
    events: [event('back-to-current-version', {})],
    whenAny: ['history-page'],
  },
  {
    labels: ['Move to next snapshot', 'Move to next version', 'Move to next newer version', 'Move to later version'],
    shortcut: { mod: true, key: 'ArrowUp' },
    events: [event('open-neighbour-version', { later: true })],
    whenAny: ['history-page'],
  },
  {
    labels: [
      'Move to previous snapshot',
      'Move to previous version',
      'Move to next older version',
      'Move to earlier version',
    ],
    shortcut: { mod: true, key: 'ArrowDown' },
    events: [event('open-neighbour-version', {})],
    whenAny: ['history-page'],
  },
  { labels: ['Next change'], shortcut: { key: 'j' }, events: [event('step-playback', { by: 1 })], ...playing },
  { labels: ['Previous change'], shortcut: { key: 'k' }, events: [event('step-playback', { by: -1 })], ...playing },
  {
    labels: ['Next snapshot'],
    shortcut: { shift: true, key: 'j' },
    events: [event('play-neighbour', { later: true })],
    ...playing,
  },
  {
    labels: ['Previous snapshot'],
    shortcut: { shift: true, key: 'k' },
    events: [event('play-neighbour', {})],
    ...playing,
  },
]
