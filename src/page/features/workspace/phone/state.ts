import { mainOrder } from '#domain/document'
import { equal } from '#domain/equal'
import type { PathOp } from '#domain/operations'
import { defineEvents, defineSubscriptions, dissoc, event, type NoParams, set } from '#page/core'

declare module '#page/core' {
  interface UiValues {
    /** What a phone shows of the document: the text itself, or one of the panels. */
    'narrow-view': string
  }
  interface Subscriptions {
    'narrow-view': () => string
    /** A panel of a phone lies over the text that has the caret: nobody writes there. */
    'text-covered?': () => boolean
    /** Where the bars hold the formatting instead of the title and the tabs. */
    'writing?': () => boolean
  }
  interface Events {
    /** A phone shows the text again, in place of a panel; elsewhere it is there anyway. */
    'show-document-text': NoParams
    'set-narrow-view': { view: string }
    /** The keyboard of the phone goes, the title and the tabs come back. */
    'blur-editor': NoParams
    /** The line with the caret comes into what is left of the window. */
    'show-caret': NoParams
  }
}

export const documentView = 'document'
/** Not among the tabs: the title opens the drafts, and a button beside it how the text looks. */
export const draftsView = 'drafts'
export const lookView = 'view-menu'

/** A panel in place of the text, or the text again. */
export const showOnPhone = (panel?: string): PathOp =>
  panel === undefined ? dissoc(['ui', 'values'], 'narrow-view') : set(['ui', 'values', 'narrow-view'], panel)

export const events = defineEvents({
  'show-document-text': () => ({ dbUpdates: [showOnPhone()] }),
  'set-narrow-view': (_context, { view }) => ({
    dispatch: [event('set-ui-value', { key: 'narrow-view', value: view }), event('blur-editor')],
  }),
  'show-caret': ({ db }) => {
    const { paragraphId, offset, place } = db.ui.focusState ?? {}
    return paragraphId && place === 'document'
      ? { dispatchAfter: [event('scroll-to-text', { paragraphId, offset: typeof offset === 'number' ? offset : 0 })] }
      : undefined
  },
  'blur-editor': ({ db }) => {
    const { focusState } = db.ui
    if (!focusState) return undefined
    const { paragraphId, field } = focusState
    return {
      editorCommands: [{ paragraphId, field, command: ['quill/blur', {}] }],
      dbUpdates: [dissoc(['ui'], 'focusState')],
    }
  },
})

export const subscriptions = defineSubscriptions({
  'narrow-view': () => (subscribe) => (subscribe('ui-value', 'narrow-view') as string | undefined) ?? documentView,
  'text-covered?': () => (subscribe) =>
    subscribe('narrow-screen?') &&
    subscribe('narrow-view') !== documentView &&
    equal(subscribe('focus-state')?.orderPath, mainOrder),
  'writing?': () => (subscribe) =>
    subscribe('focus-state') !== undefined && !subscribe('text-covered?') && subscribe('can-edit-topic?'),
})
