import { type ElementKind, elementList, elementSets, elementShortcuts, paragraphById } from '#domain/document'
import type { Id } from '#domain/ids'
import { dissoc, set } from '#domain/operations'
import { defineEvents, defineSubscriptions } from '#page/core'

/** The menu by which an empty line becomes another element, by keys or by the pointer. */
export interface ElementPickerState {
  paragraphId: Id
  byButton?: boolean | undefined
  /** What the arrows have gone to. */
  choice?: ElementKind
}

declare module '#page/core' {
  interface UiState {
    elementPickerState?: ElementPickerState
  }
  interface Events {
    'toggle-element-picker': { paragraphId?: Id; byButton?: boolean; close?: boolean }
    /** A digit, a letter, Enter or a kind itself. */
    'pick-element': { key?: string; kind?: ElementKind }
    'move-element-choice': { key: string }
  }
  interface Subscriptions {
    'element-picker-state': () => ElementPickerState | undefined
    'element-menu-open?': () => boolean
    /** Kinds that the open document offers. */
    'element-kinds': () => readonly ElementKind[]
  }
}

const close = dissoc(['ui'], 'elementPickerState')

export const events = defineEvents({
  'toggle-element-picker': ({ db }, { paragraphId = db.ui.focusState?.paragraphId, byButton, close: closing }) => {
    const { elementPickerState: open, focusState } = db.ui
    if (open || closing)
      return open && focusState
        ? { dbUpdates: [close], dispatchAfter: [['focus-paragraph', { ...focusState }]] }
        : { dbUpdates: [close] }
    if (!paragraphId) return undefined
    return { dbUpdates: [set(['ui', 'elementPickerState'], { paragraphId, byButton })] }
  },
  'pick-element': ({ db, read }, { key, kind }) => {
    const picker = db.ui.elementPickerState
    const paragraph = paragraphById(db, picker?.paragraphId)
    if (!picker || !paragraph) return undefined
    const { letters, digits } = elementShortcuts(read('element-kinds'))
    const orderPath = db.ui.focusState?.orderPath
    const picked = kind ?? (key === 'Enter' ? picker.choice : key && (letters[key.toLowerCase()] ?? digits[key]))
    if (picked)
      return {
        dbUpdates: [close],
        dispatchAfter: [['change-element', { paragraphId: paragraph.id, orderPath, kind: picked }]],
      }
    if (key === 'Enter')
      return {
        dbUpdates: [close],
        dispatchAfter: [['insert-new-paragraph', { afterId: paragraph.id, orderPath, kind: paragraph.kind }]],
      }
    return { dispatchAfter: [['toggle-element-picker', { close: true }]] }
  },
  'move-element-choice': ({ db, read }, { key }) => {
    const picker = db.ui.elementPickerState
    if (!picker) return undefined
    const kinds = read('element-kinds')
    const current = picker.choice ?? paragraphById(db, picker.paragraphId)?.kind ?? ''
    const step = key === 'ArrowUp' || key === 'ArrowLeft' ? -1 : 1
    const choice = kinds[(kinds.indexOf(current) + step + kinds.length) % kinds.length]
    return { dbUpdates: [set(['ui', 'elementPickerState', 'choice'], choice)] }
  },
})

export const subscriptions = defineSubscriptions({
  'element-picker-state': () => ['ui', 'elementPickerState'],
  'element-menu-open?': () => (subscribe) => subscribe('element-picker-state') !== undefined,
  'element-kinds': () => (subscribe) => (subscribe('prose-edition?') ? elementSets.general : elementSets.television),
})

export { elementList }
