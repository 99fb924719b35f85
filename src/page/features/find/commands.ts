/*
 * Lists the commands and keys for searching and replacing in a document. Each entry names the
 * events it sends, the contexts in which it counts and, for many, the fields that must have the
 * focus. The same key can therefore do different things: Enter goes to the next result from the
 * search field but replaces from the other one.
 */
import { documentTopicKinds, event } from '#page/core'
import type { CommandEntry } from '../commands'

const fields = ['search-input', 'replace-input']
const whenAny = ['search-open'] as const

/** The keys of the panel. Those that mean something else in the text count in its fields alone. */
export const findCommands: readonly CommandEntry[] = [
  {
    id: 'search',
    labels: ['Search document...', 'Find and replace...'],
    group: 'go',
    icon: 'phosphor/magnifying-glass',
    shortcut: { mod: true, key: 'f' },
    // By its key it takes along what was typed into the palette.
    events: (read, key) => {
      // With ' anna ' typed in the palette, the key opens the search for 'anna'. Blank text gives
      // an empty query, and the search then opens without one. The text is read before the events
      // are sent, as the first of them closes the palette.
      const query = key && read('modal-entry')?.modalKey === 'palette' ? read('palette')?.query.trim() : undefined
      return [event('close-palette'), event('open-search', query ? { query } : {})]
    },
    whenAny: ['palette-open', 'document-page'],
    // An open dialog hides the command unless that dialog is the palette itself, from which it
    // must remain within reach.
    visible: (read) =>
      documentTopicKinds.has(read('topic')[0]) && (!read('modal-open?') || read('modal-entry')?.modalKey === 'palette'),
    inFocus: [...fields, 'command-input'],
    skipRefocus: true,
  },
  {
    labels: ['Close search'],
    group: 'find',
    shortcut: { key: 'Escape' },
    events: [event('close-search', {})],
    whenAny,
    onlyInFocus: fields,
  },
  ...([false, true] as const).flatMap((previous): CommandEntry[] => {
    // Runs twice, for next and then for previous, so that both directions keep matching entries.
    // Previous adds Shift to Mod+G, Enter and Tab, and takes ArrowUp where next takes ArrowDown.
    const step = previous ? 'Previous' : 'Next'
    const common = { events: [event('next-search-result', { previous })], whenAny } as const
    // Enter is bound to the search field alone, because the replace field uses it for replacing.
    // Tab moves by group with an event of its own, so it doesn't take the common part.
    return [
      {
        labels: [`${step} search result`, `Scroll to ${step.toLowerCase()} search result`],
        group: 'find',
        icon: previous ? 'phosphor/caret-up' : 'phosphor/caret-down',
        shortcut: { mod: true, shift: previous, key: 'g' },
        inFocus: fields,
        ...common,
      },
      { shortcut: { key: previous ? 'ArrowUp' : 'ArrowDown' }, onlyInFocus: fields, hidden: true, ...common },
      { shortcut: { key: 'Enter', shift: previous }, onlyInFocus: ['search-input'], hidden: true, ...common },
      {
        labels: [`${step} search result group`, `Filter search result by ${step.toLowerCase()} group`],
        group: 'find',
        shortcut: { key: 'Tab', shift: previous },
        events: [event('next-search-section', { previous })],
        whenAny,
        onlyInFocus: fields,
      },
    ]
  }),
  {
    labels: ['Open replace field'],
    group: 'find',
    shortcut: { mod: true, key: 'r' },
    events: [event('toggle-replace-field', { open: true })],
    whenAny,
    onlyInFocus: fields,
    skipRefocus: true,
  },
  {
    labels: ['Toggle search result preview'],
    group: 'find',
    shortcut: { mod: true, key: 'p' },
    events: [event('toggle-search-option', { path: 'listHidden', noRerun: true })],
    whenAny,
    onlyInFocus: fields,
  },
  {
    labels: ['Replace one'],
    group: 'find',
    shortcut: { key: 'Enter' },
    events: [event('replace-one')],
    whenAll: ['search-open', 'editable-document'],
    onlyInFocus: ['replace-input'],
  },
  {
    labels: ['Replace all'],
    group: 'find',
    shortcut: { key: 'Enter', shift: true },
    events: [event('replace-all')],
    whenAll: ['search-open', 'editable-document'],
    onlyInFocus: ['replace-input'],
  },
  {
    shortcut: { mod: true, key: 'z' },
    events: [event('undo-replacement')],
    whenAll: ['search-open', 'editable-document', 'just-replaced'],
    onlyInFocus: fields,
    hidden: true,
  },
]
