/*
 * Registers spelling as a feature of the page and ties its parts together. Edits reach
 * ChangedTexts, which gathers them and sends check-spelling; the handlers answer with speller
 * messages, which the effect here posts to the worker. The Speller turns the worker's answers into
 * events again. Both objects are made in start, and the other hooks rely on that having run.
 */
import { equal } from '#domain/equal'
import { opParagraphIds } from '#domain/operations'
import { defineEffects, defineFeature, event } from '#page/core'
import { lazyPart, shownWhen } from '#page/kit'
import { ChangedTexts } from './changed-texts'
import { Speller } from './client'
import { listenToRightClicks } from './right-click'
import { isSpellingOn, subscriptions } from './state'
import { SpellingPopover } from './views/spelling-popover'
import './spelling.css'
import './types'

export { SpellingSettings } from './views/spelling-settings'

declare module '#page/core' {
  interface Components {
    spelling: { speller: Speller; changed: ChangedTexts }
  }
}

const OtherLanguage = lazyPart(async () => (await import('./views/other-language')).OtherLanguage)
const SpellingWalk = lazyPart(async () => (await import('./views/spelling-walk')).SpellingWalk)

/** Misspelled words are underlined while one writes. All looking up happens in a worker. */
export const spelling = defineFeature({
  name: 'spelling',
  laterEvents: async () => (await import('./later-events')).events,
  subscriptions,
  effects: defineEffects({
    speller: ({ components }, messages) => {
      for (const message of messages) components.spelling.speller.post(message)
    },
  }),
  modals: { 'spellcheck-too-many-errors': OtherLanguage },
  overlays: {
    'spelling-popover': SpellingPopover,
    'spelling-walk': shownWhen((subscribe) => subscribe('spelling-state')?.mode !== undefined, SpellingWalk),
  },
  commands: {
    spelling: [
      {
        labels: ['Check spelling...', 'Spellcheck document'],
        events: [event('spellcheck-mode', { force: true })],
        whenAll: ['editable-document'],
      },
    ],
  },
  escapes: {
    spelling: {
      order: 10,
      event: (_read, { ui }) => (ui.spellingState?.mode ? event('spellcheck-mode', {}) : undefined),
    },
  },
  draftLoaded: { spelling: { event: event('check-spelling-later') } },
  start: (system) => {
    const changed = new ChangedTexts(system)
    // The method has can be handed over bare because it is an arrow function in a field and keeps
    // its instance.
    system.components.spelling = { speller: new Speller(system, changed.has), changed }
    listenToRightClicks(system)
  },
  onDocOps: (system, ops) => {
    if (isSpellingOn(system.db)) system.components.spelling.changed.add(opParagraphIds(ops))
  },
  // A word counts as left once the caret's paragraph, field or offset differs from the noted one.
  // A paragraph still waiting to be sent is passed over, since its next answer decides afresh
  // whether a word is unfinished. The handler of the event clears unfinished, so the next round
  // returns early.
  afterEvent: (system) => {
    const { focusState, spellingState } = system.db.ui
    const { unfinished } = spellingState ?? {}
    if (!unfinished || system.components.spelling.changed.has(unfinished.paragraphId)) return
    const { paragraphId, field, offset } = focusState ?? {}
    if (!equal({ paragraphId, field, offset }, unfinished)) system.dispatch(event('finish-spelled-word'))
  },
})
