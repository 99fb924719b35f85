import { type ElementKind, elementList, elementSets, paragraphById, paragraphPlainText } from '#domain/document'
import type { Id } from '#domain/ids'
import { dissoc, set } from '#domain/operations'
import { defineEvents, defineSubscriptions } from '#page/core'

/** The menu by which an empty line becomes another element, by keys or by the pointer. */
export interface ElementPickerState {
  paragraphId: Id
  byButton?: boolean | undefined
  /** What the arrows have gone to, or a letter. */
  choice?: ElementKind
  /** That letter. It stands in the line like any other: only Enter makes more of it than text. */
  letter?: string
}

declare module '#page/core' {
  interface UiState {
    elementPickerState?: ElementPickerState
  }
  interface Events {
    'toggle-element-picker': { paragraphId?: Id; byButton?: boolean; close?: boolean }
    /** Without a kind the one that was gone to, or another line like this. */
    'pick-element': { kind?: ElementKind }
    'move-element-choice': { key: string }
    /** A letter that is being typed into the line may stand for this kind. */
    'mark-element': { kind: ElementKind; letter: string }
  }
  interface Subscriptions {
    'element-picker-state': () => ElementPickerState | undefined
    'element-menu-open?': () => boolean
    /** Kinds that the open document offers, or those of prose while somebody writes in a note. */
    'element-kinds': () => readonly ElementKind[]
  }
}

const close = dissoc(['ui'], 'elementPickerState')

export const events = defineEvents({
  'toggle-element-picker': ({ db }, { paragraphId = db.ui.focusState?.paragraphId, byButton, close: closing }) => {
    const { elementPickerState: open, focusState } = db.ui
    // Whoever types on has the caret where it belongs.
    if (closing) return open && { dbUpdates: [close] }
    if (open) return { dbUpdates: [close], dispatchAfter: focusState && [['focus-paragraph', { ...focusState }]] }
    if (!paragraphId) return undefined
    return { dbUpdates: [set(['ui', 'elementPickerState'], { paragraphId, byButton })] }
  },
  'pick-element': ({ db }, { kind }) => {
    const picker = db.ui.elementPickerState
    const paragraph = paragraphById(db, picker?.paragraphId)
    if (!picker || !paragraph) return undefined
    const orderPath = db.ui.focusState?.orderPath
    const picked = kind ?? picker.choice
    const text = paragraphPlainText(paragraph)
    const prefix = text.toLowerCase() === picker.letter ? text : ''
    return {
      dbUpdates: [close],
      dispatchAfter: [
        picked
          ? ['change-element', { paragraphId: paragraph.id, orderPath, kind: picked, prefix }]
          : ['insert-new-paragraph', { afterId: paragraph.id, orderPath, kind: paragraph.kind }],
      ],
    }
  },
  'mark-element': ({ db }, { kind, letter }) => {
    const picker = db.ui.elementPickerState
    return picker && { dbUpdates: [set(['ui', 'elementPickerState'], { ...picker, choice: kind, letter })] }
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
  'element-kinds': () => (subscribe) =>
    subscribe('prose-edition?') || subscribe('focus-state')?.place === 'notes'
      ? elementSets.general
      : elementSets.television,
})

export { elementList }
