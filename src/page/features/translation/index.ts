/*
 * Offers translation mode in the More menu and ties the feature's larger part to one event. The
 * wing's functions import their modules only when called, and 'open-translation-mode' stands as
 * the door to them.
 */
import { defineFeature, event } from '#page/core'
import './types'

/** The script beside its translation. */
export const translation = defineFeature({
  name: 'translation',
  moreMenu: {
    translation: {
      order: 30,
      // Gives no menu item while 'narrow-screen?' holds.
      item: ({ subscribe, translate }) =>
        subscribe('narrow-screen?')
          ? undefined
          : {
              label: translate('translation.mode', 'Translation Mode'),
              icon: 'phosphor/translate',
              event: event('open-translation-mode', {}),
            },
    },
  },
  wing: {
    doors: ['open-translation-mode'],
    load: async () => [(await import('./wing')).translating],
    french: async () => [(await import('./fr-wing')).fr],
  },
})
