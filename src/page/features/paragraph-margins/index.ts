import type { Id } from '#domain/ids'
import { defineEvents, defineFeature, event } from '#page/core'
import { marginsKey } from '#page/editor'
import { lazyPart } from '#page/kit'

declare module '#page/core' {
  interface UiValues {
    /** The paragraph whose margins are shown. */
    'paragraph-margins': Id | undefined
  }
  interface Events {
    /** Margins, alignment and space of one paragraph; without an id of the one that has the caret. */
    'show-paragraph-margins': { paragraphId?: Id }
  }
}

const MarginsPopover = lazyPart(async () => (await import('./popover')).MarginsPopover)

/** How one paragraph stands on the page, against what its element says. */
export const paragraphMargins = defineFeature({
  name: 'paragraph-margins',
  events: defineEvents({
    'show-paragraph-margins': ({ db }, { paragraphId = db.ui.focusState?.paragraphId }) => ({
      dispatch: [event('set-ui-value', { key: 'paragraph-margins', value: paragraphId })],
    }),
  }),
  workspaceParts: {
    'paragraph-margins': {
      place: 'page-tools',
      order: 95,
      view: MarginsPopover,
      when: (subscribe) => subscribe('ui-value', 'paragraph-margins') !== undefined,
    },
  },
  commands: {
    'paragraph-margins': [
      {
        labels: ['Paragraph margins'],
        icon: 'phosphor/paragraph',
        shortcut: marginsKey,
        events: [event('show-paragraph-margins', {})],
        whenAll: ['editable-document', 'paragraph-focused'],
        editions: ['velmorapro'],
        skipRefocus: true,
      },
    ],
  },
})
