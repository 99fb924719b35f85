/*
 * Lists what can be done with notes from the keyboard and the palette. An entry joins labels or a
 * shortcut to the events it sends and the contexts it needs; the work itself is done by the
 * handlers of those events. The same key can stand in several entries, so the conditions decide
 * which one is meant.
 */
import { event } from '#page/core'
import { type CommandEntry, pageField } from '../commands'

/**
 * Shared by the keys of the notes list. Arrows, Enter and Escape have their own meaning in the
 * text, so these entries are tied to the list's search field.
 */
const inList = { whenAny: ['notes-list-open'], onlyInFocus: ['notes-list-search'] } as const

export const commands: readonly CommandEntry[] = [
  {
    id: 'open-notes',
    labels: ['Open note...'],
    icon: 'phosphor/note',
    group: 'go',
    shortcut: { mod: true, alt: true, keyCode: 79, keyLabel: 'o' },
    events: [event('find-note')],
    whenAny: ['document-page'],
    inFocus: [pageField],
    skipRefocus: true,
  },
  {
    // The note that shows this key in the palette.
    shortcut: { mod: true, key: 'n' },
    // A function rather than a fixed list, because the row to run depends on what the palette
    // shows when the key is pressed.
    events: (read) => {
      // The first row with this shortcut wins. Without a palette there are no results, and -1
      // stands for "not found" in that case too.
      const index = read('palette')?.results.findIndex(({ shortcut }) => shortcut?.mod && shortcut.key === 'n') ?? -1
      // Row 0 is a valid hit, so the test is for less than zero; without a hit no event is sent.
      return index < 0 ? [] : [event('run-palette-item', { index })]
    },
    whenAll: ['palette-open'],
    inFocus: ['command-input'],
    hidden: true,
  },
  {
    id: 'add-note',
    labels: ['Start new note...', 'Create note', 'Insert note'],
    icon: 'phosphor/note-pencil',
    group: 'write',
    shortcut: { mod: true, alt: true, keyCode: 78, keyLabel: 'n' },
    events: [event('add-note', {})],
    whenAll: ['document-page', 'editable-document'],
    inFocus: [pageField],
    skipRefocus: true,
  },
  {
    labels: ['Turn into New Note'],
    icon: 'phosphor/note',
    events: [event('turn-into-note', {})],
    whenAll: ['editable-document'],
    whenAny: ['text-selected', 'block-selection'],
    skipRefocus: true,
  },
  {
    labels: ['Show notes list', 'Back to notes list', 'Open note...'],
    icon: 'phosphor/note',
    shortcut: { mod: true, key: 'o' },
    events: [event('find-note')],
    whenAny: ['note-open'],
    inFocus: [pageField],
    skipRefocus: true,
  },
  { labels: ['Select active note'], shortcut: { key: 'Enter' }, events: [event('open-active-note')], ...inList },
  {
    labels: ['Reset note search filter'],
    shortcut: { key: 'Escape' },
    events: [event('filter-notes', { query: '' })],
    ...inList,
  },
  {
    labels: ['Create named note'],
    shortcut: { shift: true, key: 'Enter' },
    events: [event('create-named-note')],
    whenAll: ['notes-list-open', 'editable-document'],
    onlyInFocus: ['notes-list-search'],
  },
  { shortcut: { key: 'ArrowRight' }, hidden: true, events: [event('open-active-note')], ...inList },
  { labels: ['Previous note'], shortcut: { key: 'ArrowUp' }, events: [event('step-in-notes', { by: -1 })], ...inList },
  { labels: ['Next note'], shortcut: { key: 'ArrowDown' }, events: [event('step-in-notes', { by: 1 })], ...inList },
  {
    id: 'show-notes',
    labels: ['Show Notes sidebar', 'Open Notes sidebar'],
    group: 'go',
    shortcut: { mod: true, alt: true, keyCode: 52, keyLabel: '4' },
    events: [event('go-to-sidebar-tab', { tab: 'notes' })],
    whenAny: ['document-page'],
    inFocus: [pageField],
  },
]
