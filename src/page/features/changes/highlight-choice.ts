/*
 * Keeps what is picked in the highlight menu in the ui state until it is applied or discarded.
 * Picking merges into the stored choice, and applying removes it and passes its parts on as events
 * that change the settings or open the version again.
 */
import { at, defineEvents, defineSubscriptions, dissoc, event, type NoParams, set } from '#page/core'
import type { MarkColoring } from '#protocol'
import type { ChangeRange } from '../history'

/** Which changes an older version shows, and what their colours say. */
interface HighlightChoice {
  range?: ChangeRange
  coloring?: MarkColoring
}

declare module '#page/core' {
  interface UiState {
    /** What was chosen in the open menu; the page follows when that closes. */
    highlightChoice?: HighlightChoice
  }
  interface Subscriptions {
    'highlight-choice': () => HighlightChoice | undefined
  }
  interface Events {
    'choose-highlights': HighlightChoice
    'apply-highlights': NoParams
    'discard-highlights': NoParams
  }
}

export const subscriptions = defineSubscriptions({ 'highlight-choice': () => at('ui', 'highlightChoice') })

const discard = dissoc(['ui'], 'highlightChoice')

/**
 * Merging lets two picks add up: `{ range: 'none' }` followed by `{ coloring: 'by-author' }`
 * leaves both, while a second range replaces the first.
 */
export const events = defineEvents({
  'choose-highlights': ({ db }, choice) => ({
    dbUpdates: [set(['ui', 'highlightChoice'], { ...db.ui.highlightChoice, ...choice })],
  }),
  'discard-highlights': () => ({ dbUpdates: [discard] }),
  'apply-highlights': ({ db, read }) => {
    const { range, coloring } = db.ui.highlightChoice ?? {}
    // A range is applied only with both ids known; a colouring needs neither.
    const { id: snapshotId, draftId } = read('shown-snapshot') ?? {}
    return {
      dbUpdates: [discard],
      dispatchAfter: [
        ...(coloring ? [event('change-mark-settings', { versionColorMode: coloring })] : []),
        ...(range && snapshotId && draftId ? [event('open-version', { snapshotId, draftId, range })] : []),
      ],
    }
  },
})
