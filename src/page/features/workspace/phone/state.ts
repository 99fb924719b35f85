import { dissoc } from '#domain/operations'
import { defineEvents, defineSubscriptions, type NoParams } from '#page/core'

declare module '#page/core' {
  interface UiValues {
    /** What a phone shows of the document: the text itself, or one of the panels. */
    'narrow-view': string
  }
  interface Subscriptions {
    'narrow-view': () => string
    /** Where the bars hold the formatting instead of the title and the tabs. */
    'writing?': () => boolean
  }
  interface Events {
    'set-narrow-view': { view: string }
    /** The keyboard of the phone goes, the title and the tabs come back. */
    'blur-editor': NoParams
  }
}

export const documentView = 'document'

export const events = defineEvents({
  'set-narrow-view': (_context, { view }) => ({
    dispatch: [['set-ui-value', { key: 'narrow-view', value: view }], ['blur-editor']],
  }),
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
  'writing?': () => (subscribe) => subscribe('focus-state') !== undefined && subscribe('can-edit-topic?'),
})
