import { paragraphById } from '#domain/document'
import { defineFeature, event } from '#page/core'
import { lazyPart } from '#page/kit'
import { findSection } from './find-section'
import { historyKey, paragraphMenu, saveKey } from './menu'
import { subscriptions } from './subscriptions'
import './types'
import { AlternatesSign } from './views/sign'

declare module '../commands' {
  interface CommandContexts {
    'paragraph-has-alternates': true
  }
}

const ParagraphPanel = lazyPart(async () => (await import('./views/paragraph-panel')).ParagraphPanel)

/** Other wordings of a paragraph, kept beside it, and the ones that it had before. */
export const alternates = defineFeature({
  name: 'alternates',
  laterEvents: async () => (await import('./events')).events,
  subscriptions,
  sidePanels: { history: { view: ParagraphPanel, closed: event('show-paragraph-history', { close: true }) } },
  paragraphMenu,
  marginSigns: { alternates: { side: 'left', order: 15, view: AlternatesSign } },
  commandContexts: {
    'paragraph-has-alternates': (_read, db) =>
      (paragraphById(db, db.ui.focusState?.paragraphId)?.alts ?? []).length > 0,
  },
  findSections: { alternates: findSection },
  commands: {
    alternates: [
      {
        labels: ['Save paragraph as alternate', 'Add alternate paragraph', 'Add paragraph alts'],
        events: [event('alternate-create', {})],
        whenAll: ['editable-document', 'paragraph-focused'],
      },
      {
        shortcut: saveKey,
        events: [event('alternate-create', {})],
        whenAll: ['editable-document', 'paragraph-focused'],
        editions: ['velmorapro'],
      },
      {
        labels: ['Open paragraph history'],
        group: 'write',
        shortcut: historyKey,
        events: [event('show-paragraph-history', { tab: 'history' })],
        whenAll: ['editable-document', 'paragraph-focused'],
        skipRefocus: true,
      },
      {
        labels: ['Open paragraph alternates'],
        group: 'write',
        shortcut: { mod: true, shift: true, key: 'a' },
        events: [event('show-paragraph-history', { tab: 'alts' })],
        whenAll: ['editable-document', 'paragraph-focused', 'paragraph-has-alternates'],
        skipRefocus: true,
      },
      {
        labels: ['Switch next paragraph alternate into document', 'Cycle between paragraph alts'],
        group: 'write',
        shortcut: { alt: true, shift: true, keyCode: 65, keyLabel: 'a' },
        events: [event('next-alternate')],
        whenAll: ['editable-document', 'paragraph-focused', 'paragraph-has-alternates'],
      },
    ],
  },
})
