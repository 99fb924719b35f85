import type { Attributes } from '#domain/document'
import { at, defineEvents, defineSubscriptions, event, type NoParams, setting } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** After something else had the keyboard, it goes back to where the writer was. */
    'return-to-text': NoParams
  }
  interface Subscriptions {
    'undo-stacks': () => AppDb['ui']['undoRedo']
    'can-undo?': () => boolean
    'can-redo?': () => boolean
    /** Formatting tools come up at a selection instead of standing under the sheet. */
    'format-bubble-mode?': () => boolean
    /** Something is selected that can be copied. */
    'text-selected?': () => boolean
    /** The same object while one types on in the same look: the bars don't draw again for every letter. */
    'marks-at-caret': () => Attributes | undefined
  }
}

export const events = defineEvents({
  'return-to-text': ({ db: { ui }, read }) =>
    ui.focusState && !read('text-covered?')
      ? { dispatchAfter: [event('focus-paragraph', { ...ui.focusState, scroll: false })] }
      : undefined,
})

export const subscriptions = defineSubscriptions({
  'undo-stacks': () => at('ui', 'undoRedo'),
  'can-undo?': () => (subscribe) => (subscribe('undo-stacks')?.undo?.length ?? 0) > 0,
  'can-redo?': () => (subscribe) => (subscribe('undo-stacks')?.redo?.length ?? 0) > 0,
  'format-bubble-mode?': () => (subscribe) => subscribe('user-setting', setting('editor', 'palettePopup')) === true,
  'text-selected?': () => (subscribe) => subscribe('block-selected?') || (subscribe('focus-state')?.length ?? 0) > 0,
  'marks-at-caret': () => at('ui', 'focusState', 'marks'),
})
