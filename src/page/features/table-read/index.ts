import { defineFeature, event } from '#page/core'
import './types'

const readKey = { mod: true, alt: true, keyCode: 82, keyLabel: 'r' }

/** The way to hear a script. All else comes when somebody wants to. */
export const tableRead = defineFeature({
  name: 'table-read',
  paragraphMenu: {
    'read-paragraph': {
      place: 45,
      item: ({ db, translate }, { id }) =>
        db.appId === 'velmorapro'
          ? {
              label: translate('table-read.read-paragraph', 'Read paragraph'),
              icon: 'phosphor/user-sound',
              shortcut: readKey,
              event: event('start-table-read', { paragraphId: id, readAloud: true }),
            }
          : undefined,
    },
  },
  moreMenu: {
    'table-read': {
      item: ({ subscribe, translate }) =>
        subscribe('prose-edition?') || subscribe('topic')[0] !== 'drafts'
          ? undefined
          : {
              label: translate('table-read.title', 'Table Read'),
              icon: 'phosphor/user-sound',
              event: event('toggle-table-read', {}),
            },
    },
  },
  commands: {
    'table-read': [
      {
        labels: ['Enter table read mode'],
        events: [event('toggle-table-read', { open: true })],
        whenAll: ['draft-page'],
        editions: ['velmorapro'],
        skipRefocus: true,
      },
      {
        labels: ['Read current paragraph'],
        shortcut: readKey,
        events: [event('start-table-read', { fromCursor: true, readAloud: true })],
        whenAll: ['draft-page', 'document-loaded'],
        editions: ['velmorapro'],
      },
    ],
  },
  wing: {
    doors: ['toggle-table-read', 'start-table-read'],
    load: async () => [(await import('./wing')).reading],
    french: async () => (await import('./fr')).fr,
  },
})
