/*
 * Joins the parts of the breakdown into one feature definition for the page core. Breakdown mode
 * ties them together: the letter commands and the parts above the sheet ask for it, and the side
 * bar is entered under its key. Modals are listed by the key that `open-modal` names, such as
 * `card-images`, so a key changed here must change at its senders too.
 */
import { at, defineFeature, event } from '#page/core'
import type { CommandEntry } from '#page/features/commands'
import * as categories from './categories'
import { CategoryBar } from './category-bar'
import { CreateDialog } from './create-dialog'
import { events } from './events'
import { Highlights } from './highlights'
import { CardImages } from './images'
import { ElementsManager } from './manager/elements-manager'
import * as manager from './manager/state'
import { MergeDialog } from './merge-dialog'
import * as mode from './mode'
import { keepNames } from './names'
import { ReadingCaret } from './reading-caret'
import { BreakdownSidebar } from './sidebar'
import { breakdownMode, keepText, subscriptions } from './state'
import { TaggingBubble } from './tagging-bubble'
import './types'

export { BreakdownTagsPage } from './tags-page'

/**
 * Gives 52 commands, since a shortcut states whether shift is held: 26 letters, without it and
 * with it. Both forms send the same lower-case letter, so A and Shift+A each end in
 * `press-breakdown-letter` with `a`.
 */
const letters = [...'abcdefghijklmnopqrstuvwxyz'].flatMap((letter) =>
  [false, true].map((shift): CommandEntry => {
    return {
      shortcut: { key: letter, shift },
      events: [event('press-breakdown-letter', { letter })],
      whenAll: ['breakdown-mode'],
      hidden: true,
    }
  }),
)

/** What a film needs, marked in its script. */
export const breakdown = defineFeature({
  name: 'breakdown',
  events: { ...mode.events, ...events, ...categories.events },
  subscriptions: { ...subscriptions, ...manager.subscriptions },
  editRules: { breakdown: keepText },
  interceptors: { 'element-names': keepNames },
  commands: { breakdown: letters },
  commandContexts: { 'breakdown-mode': (read) => read('breakdown-mode?') },
  sidebarModes: {
    [breakdownMode]: {
      panel: BreakdownSidebar,
      toolbar: CategoryBar,
      locksText: true,
      exit: (options) => event('set-breakdown-mode', options),
    },
  },
  workspaceParts: {
    'breakdown-highlights': {
      place: 'above-sheet',
      order: 90,
      view: Highlights,
      when: (subscribe) => subscribe('breakdown-mode?'),
    },
    'reading-caret': {
      place: 'above-sheet',
      order: 92,
      view: ReadingCaret,
      // Needs the right to edit besides the mode. The comparison with `true` turns an `undefined`
      // answer into a plain no.
      when: (subscribe) => subscribe('breakdown-mode?') && subscribe('can-edit-topic?') === true,
    },
    'tagging-bubble': {
      place: 'above-sheet',
      order: 91,
      view: TaggingBubble,
      when: (subscribe) => subscribe('breakdown-mode?'),
    },
  },
  modals: {
    'breakdown-taggings': ElementsManager,
    'breakdown-merge': MergeDialog,
    'breakdown-create-tagging': CreateDialog,
    'card-images': CardImages,
  },
  escapes: {
    tagging: {
      order: 4,
      // Gives an event just while a tagging is open. Otherwise the result is `undefined`, and this
      // entry has nothing to close.
      event: (read) => (read('open-tagging') ? event('close-tagging-bubble') : undefined),
    },
  },
  pathWatchers: {
    'breakdown-selection': { paths: [at('ui', 'focusState')], event: event('breakdown-selection-changed') },
  },
})
