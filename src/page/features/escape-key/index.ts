import {
  type AppDb,
  type AppEvent,
  defineEvents,
  defineFeature,
  event,
  type NoParams,
  type Subscribe,
} from '#page/core'

/** Something that Escape closes. */
export interface Escape {
  /** What lies nearest to the writer has the lowest number, and goes first. */
  order: number
  /** Nothing while there is nothing to close. */
  event: (read: Subscribe, db: AppDb) => AppEvent | undefined
}

declare module '#page/core' {
  interface Registries {
    escapes: Record<string, Escape>
  }
  interface Events {
    /** Closes what is open in the workspace, one thing with each press. */
    'workspace-escape': NoParams
  }
}

declare module '../commands' {
  interface CommandContexts {
    'escape-dismissable': true
  }
}

/** Dialogs, menus and popovers close by themselves. */
const openPopup = 'dialog[open], [role="dialog"], [role="menu"], [role="listbox"], [data-takes-escape]'

const sidebar = (side: 'left' | 'right'): Escape => ({
  order: 40,
  event: (read) => {
    const { unpinned, open } = read(`${side}-sidebar`) ?? {}
    return unpinned && open ? event(`close-${side}-sidebar`) : undefined
  },
})

/** One key to get rid of whatever is in the way of the text. */
export const escapeKey = defineFeature({
  name: 'escape-key',
  events: defineEvents({
    'workspace-escape': ({ db, read, registry }) => {
      let appEvent: AppEvent | undefined
      for (const each of Object.values(registry('escapes'))) appEvent ??= each.event(read, db)
      if (!appEvent) return undefined
      // On the board the text is out of sight.
      const isElsewhere =
        db.ui.focusState !== undefined && db.ui.focusState.place !== 'document' && read('workspace-view') === 'script'
      // The keyboard would be lost with a panel that closes.
      const isInPanel = document.activeElement?.closest('aside') != null
      return {
        dispatch: [appEvent],
        dispatchAfter: isElsewhere ? [event('return-to-writing-place')] : isInPanel ? [event('return-to-text')] : [],
      }
    },
  }),
  escapes: {
    'side-panel': {
      order: 30,
      event: (read) => {
        const panel = read('side-panel')
        return panel ? event('switch-side-panel', { panel, close: true }) : undefined
      },
    },
    'left-sidebar': sidebar('left'),
    'right-sidebar': sidebar('right'),
    'outside-text': {
      order: 90,
      event: (read, { ui }) => {
        if (read('workspace-view') !== 'script' || document.activeElement?.closest('[contenteditable=true]'))
          return undefined
        return ui.focusState ? event('focus-paragraph', ui.focusState) : event('return-to-writing-place')
      },
    },
  },
  commandContexts: { 'escape-dismissable': () => document.querySelector(openPopup) === null },
  commands: {
    escape: [
      {
        shortcut: { key: 'Escape' },
        events: [event('workspace-escape')],
        for: 'all',
        whenAll: ['draft-page', 'escape-dismissable'],
      },
    ],
  },
})
