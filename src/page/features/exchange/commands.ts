/*
 * Lists the commands and shortcuts for exporting and for bringing a revision back in. The entries
 * do no work themselves: they name the events to send and the contexts in which they apply, and
 * the handlers of those events decide what happens.
 */
import { event } from '#page/core'
import { type CommandEntry, pageField } from '../commands'

/**
 * Shortcut key, format, label and editions. The keys need no modifier, since the commands made
 * from these rows apply while the export dialog is open.
 */
const exportFormats = [
  ['p', 'pdf', 'Export PDF...', ['velmorapro', 'quorvel']],
  ['f', 'fountain', 'Export Fountain...', ['velmorapro', 'quorvel']],
  ['d', 'fdx', 'Export Final Draft...', ['velmorapro']],
] as const

export const exchangeCommands: readonly CommandEntry[] = [
  {
    for: 'all',
    id: 'export',
    labels: ['Export...', 'Print...'],
    icon: 'phosphor/export',
    shortcut: { mod: true, key: 'e' },
    events: [event('open-export-dialog', {})],
    whenAny: ['document-page'],
    inFocus: [pageField],
  },
  {
    id: 'quick-export',
    labels: ['Quick export...', 'Quick export as PDF...'],
    icon: 'phosphor/file-pdf',
    shortcut: { mod: true, alt: true, keyCode: 69, keyLabel: 'e' },
    events: [event('export', { options: { format: 'pdf' } })],
    whenAny: ['document-page'],
    inFocus: [pageField],
  },
  {
    // Wherever the key means nothing else: the browser would print its own window, cut off where that ends.
    shortcut: { mod: true, key: 'p' },
    events: [],
    inFocus: 'any',
    hidden: true,
  },
  {
    for: 'all',
    shortcut: { mod: true, key: 'p' },
    events: [event('open-export-dialog', { format: 'pdf' })],
    whenAny: ['document-page'],
    // Holds the entry back while a modal is open. Sent with the export dialog already up,
    // `open-export-dialog` would close it instead of choosing PDF.
    visible: (read) => !read('modal-open?'),
    inFocus: 'any',
    hidden: true,
  },
  {
    labels: ['Re-import revision...', 'Import changes from Final Draft'],
    icon: 'phosphor/upload-simple',
    events: [event('re-import-fdx/pick')],
    whenAll: ['editable-document'],
    editions: ['velmorapro'],
  },
  ...exportFormats.map(
    ([key, format, label, editions]): CommandEntry => ({
      labels: [label],
      shortcut: { key },
      events: [event('change-export-options', { format })],
      whenAny: ['export-dialog-open'],
      editions,
    }),
  ),
  {
    labels: ['Start export'],
    shortcut: { key: 'Enter' },
    events: [event('export', {})],
    whenAny: ['export-dialog-open'],
  },
]
