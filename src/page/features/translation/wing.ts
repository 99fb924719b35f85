/*
 * Joins the parts of translation mode into one feature: its events and subscriptions, the two
 * pairing rules, the sidebar, and the columns in the centre. Leaving the sidebar mode sends
 * 'open-translation-mode' with the options given.
 */
import { defineFeature, event } from '#page/core'
import { events, subscriptions, translationMode } from './events'
import { keepPairs, markUntranslated } from './pairs'
import { TranslationSidebar } from './sidebar'
import { TwoColumns } from './two-columns'
import './types'

export const translating = defineFeature({
  name: 'translating',
  events,
  subscriptions,
  editRules: { translation: keepPairs },
  interceptors: { translation: markUntranslated },
  sidebarModes: {
    [translationMode]: { panel: TranslationSidebar, exit: (options) => event('open-translation-mode', options) },
  },
  workspaceParts: {
    translation: {
      place: 'center',
      order: 50,
      view: TwoColumns,
      // The mode alone is not enough: without a language there is nothing to put in the second
      // column.
      when: (subscribe) => subscribe('translation-mode?') && subscribe('translation-language') !== undefined,
    },
  },
})
