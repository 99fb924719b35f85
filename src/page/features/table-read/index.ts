/*
 * Registers what must be present before anybody listens: a menu entry, a tool, the commands and
 * their shortcut. All of them send events whose handling is loaded with the wing. The user's
 * 'tableReads' setting governs every one of these entry points, and only a stored false turns them
 * off, so an unset value counts as on.
 */
import { defineFeature, event, type Subscribe, setting } from '#page/core'
import { lazyPart } from '#page/kit'
import './types'

/**
 * Makes the name known to the type of command contexts, so that whenAll below can use it.
 */
declare module '../commands' {
  interface CommandContexts {
    'table-read-enabled': true
  }
}

const TableReadTool = lazyPart(
  async () => (await import('./tool')).TableReadTool,
  () => false,
)

/** Whoever doesn't want to hear scripts sees nothing of it. */
const isOn = (subscribe: Subscribe): boolean => subscribe('user-setting', setting('tableReads')) !== false

const readKey = { mod: true, alt: true, keyCode: 82, keyLabel: 'r' }

/** The way to hear a script. All else comes when somebody wants to. */
export const tableRead = defineFeature({
  name: 'table-read',
  paragraphMenu: {
    'read-paragraph': {
      place: 45,
      // Returning undefined leaves the menu without this entry. The shortcut is shown only in the
      // edition whose commands answer to it.
      item: ({ db, read, translate }, { id }) =>
        isOn(read)
          ? {
              label: translate('table-read.read-paragraph', 'Read paragraph'),
              icon: 'phosphor/user-sound',
              shortcut: db.appId === 'velmorapro' ? readKey : undefined,
              event: event('start-table-read', { paragraphId: id, readAloud: true }),
            }
          : undefined,
    },
  },
  workspaceParts: {
    'table-read': {
      place: 'tool-row-end',
      order: 80,
      view: TableReadTool,
      // The tool belongs to drafts alone, and not to the prose edition or the research view.
      when: (subscribe) =>
        !subscribe('prose-edition?') &&
        subscribe('topic')[0] === 'drafts' &&
        subscribe('workspace-view') !== 'research' &&
        isOn(subscribe),
    },
  },
  commandContexts: { 'table-read-enabled': isOn },
  commands: {
    'table-read': [
      {
        labels: ['Enter table read mode'],
        events: [event('toggle-table-read', { open: true })],
        whenAll: ['table-read-enabled', 'draft-page'],
        editions: ['velmorapro'],
        skipRefocus: true,
      },
      {
        labels: ['Read current paragraph'],
        shortcut: readKey,
        events: [event('start-table-read', { fromCursor: true, readAloud: true })],
        whenAll: ['table-read-enabled', 'draft-page', 'document-loaded'],
        editions: ['velmorapro'],
      },
    ],
  },
  wing: {
    doors: ['toggle-table-read', 'start-table-read'],
    // The two doors above name the events that need this code; the import is made when load is
    // called.
    load: async () => {
      const { reading, recording, voices } = await import('./wing')
      return [reading, voices, recording]
    },
    // The wing's French texts are imported apart from its code.
    french: async () => [(await import('./fr-wing')).fr],
  },
})
