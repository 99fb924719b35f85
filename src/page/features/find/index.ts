/*
 * Registers search and replace as a feature: its events, commands, panels, menu entry and the
 * watchers that keep results current. Whether the search is open decides most of it, since the
 * panels, the Escape key and a command context all ask isOpen. A change of topic resets the
 * search, a lost worker makes it run again, and edits to the document are reported to it while it
 * is open.
 */
import { at, defineFeature, documentTopicKinds, event, type Subscribe } from '#page/core'
import { findCommands } from './commands'
import * as navigation from './navigation'
import * as search from './search'
import { script } from './sections'
import { subscriptions } from './subscriptions'
import { FindPanel } from './views/panel'
import { PhoneFind, PhoneReplace } from './views/phone'
import './find.css'
import './types'

export type { FindPart, FindSection, FoundMatch } from './types'

declare module '../commands' {
  // Adds these names to the contexts that commands may ask for. Each needs its test under
  // commandContexts below.
  interface CommandContexts {
    'search-open': true
    'just-replaced': true
  }
}

const isOpen = (subscribe: Subscribe) => subscribe('search-open?')

/** Every word of the document, wherever it stands. Other features add the texts that they bring to `findSections`. */
export const find = defineFeature({
  name: 'find',
  events: { ...navigation.events, ...search.events },
  // The events for replacing come through a dynamic import, so their code can load apart from the
  // rest.
  laterEvents: async () => (await import('./replace')).events,
  subscriptions,
  findSections: { script },
  commands: { find: findCommands },
  paletteFinds: {
    search: {
      kind: 'words',
      order: 10,
      // The palette offers its text as a search only while the topic is a kind of document;
      // elsewhere it adds nothing.
      items: ({ db, translate }, name) =>
        documentTopicKinds.has(db.topic[0])
          ? [
              {
                label: translate('palette.search-document', "Search document for '%1'"),
                name,
                icon: 'phosphor/magnifying-glass',
                shortcut: { mod: true, key: 'f' },
                events: [event('open-search', { query: name })],
              },
            ]
          : [],
    },
  },
  commandContexts: { 'search-open': isOpen, 'just-replaced': (read) => read('find-state').replacements > 0 },
  escapes: { find: { order: 5, event: (read) => (isOpen(read) ? event('close-search', { stay: true }) : undefined) } },
  workspaceParts: {
    find: { place: 'page-head', order: 10, view: FindPanel, when: isOpen },
    'phone-find': { place: 'phone-top', order: 10, view: PhoneFind, when: isOpen },
    'phone-replace': { place: 'phone-bottom', order: 10, view: PhoneReplace, when: isOpen },
  },
  documentMenu: {
    find: {
      order: 100,
      // Returning undefined leaves the entry out, so only narrow screens get it.
      item: ({ subscribe, translate }) =>
        // Elsewhere the menu is about what leaves the application.
        subscribe('narrow-screen?')
          ? {
              label: translate('find.title', 'Find and replace'),
              icon: 'phosphor/magnifying-glass',
              event: event('open-search', {}),
            }
          : undefined,
    },
  },
  pathWatchers: {
    search: { paths: [at('topic')], event: event('reset-search') },
    'search-worker': { paths: [at('env', 'workerGone')], event: event('rerun-search-on-change', {}) },
  },
  // Edits made while the search is closed are not reported.
  onDocOps: (system, ops) => {
    // At once: a search that begins now sees these edits, and must not follow them a second time.
    if (system.db.ui.findReplace?.open) system.process(event('searched-text-edited', { ops }))
  },
})
