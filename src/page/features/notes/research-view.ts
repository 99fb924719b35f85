import { type AppEvent, defineEvents, defineSubscriptions, event, type NoParams, set } from '#page/core'

declare module '#page/core' {
  interface Subscriptions {
    /** The view "research": notes have the middle of the screen, and the document stands beside them. */
    'secondary-note-open?': () => boolean
  }
  interface Events {
    /** What stands beside the page makes room for the notes, or comes back. */
    'follow-view': NoParams
  }
}

export const events = defineEvents({
  'follow-view': ({ db, read }) => {
    const { rightSidebar, openNote } = db.ui
    const isResearch = read('secondary-note-open?')
    if (!isResearch && rightSidebar?.floats !== 'research') return undefined
    const panel: AppEvent[] = isResearch
      ? [
          // Where the list floats, it would lie over the open note.
          openNote
            ? event('select-left-sidebar-tab', { tab: 'notes', selectOnly: true })
            : event('show-left-sidebar-tab', { tab: 'notes' }),
          event('switch-side-panel', { panel: 'notes' }),
        ]
      : openNote
        ? []
        : [event('switch-side-panel', { panel: 'notes', close: true })]
    return {
      dbUpdates: [set(['ui', 'rightSidebar'], { ...rightSidebar, floats: isResearch ? 'research' : undefined })],
      dispatchAfter: [event('restore-sidebars'), ...panel],
    }
  },
})

export const subscriptions = defineSubscriptions({
  'secondary-note-open?': () => (subscribe) => subscribe('workspace-view') === 'research',
})
