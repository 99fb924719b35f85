/*
 * Answers which element the settings show and which one follows another.
 */
import { type ElementKind, nextElement } from '#domain/document'
import { defineSubscriptions, scriptSetting, setting } from '#page/core'

declare module '#page/core' {
  interface Subscriptions {
    /** The element that the settings are about. */
    'settings-element': () => ElementKind
    /** What Enter starts behind an element, for this writer. */
    'next-element': (kind: ElementKind) => ElementKind
  }
}

export const subscriptions = defineSubscriptions({
  'settings-element': () => (subscribe) => {
    const kinds = subscribe('document-elements').map(({ kind }) => kind)
    const wanted = subscribe('settings-state')?.subSection
    // A `subSection` that names no element of this document, such as one just deleted, gives way
    // to the first element.
    return kinds.find((kind) => kind === wanted) ?? kinds[0]!
  },
  'next-element': (kind) => (subscribe) => {
    const own = subscribe('script-setting', scriptSetting('scriptFlow'))
    const always = subscribe('user-setting', setting('scriptFlow'))
    // Spread last, the script's choices win over the writer's; `nextElement` gets both as one
    // table.
    return nextElement(kind, subscribe('app-id'), { ...always, ...own })
  },
})
