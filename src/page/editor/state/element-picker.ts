import {
  type Document,
  documentElements,
  type ElementEntry,
  type ElementKeys,
  type ElementKind,
  elementList,
  elementSets,
  elementShortcuts,
  paragraphById,
  paragraphPlainText,
} from '#domain/document'
import type { Id } from '#domain/ids'
import {
  anyPlace,
  at,
  defineEvents,
  defineSubscriptions,
  dissoc,
  event,
  type Subscribe,
  type System,
  scriptSetting,
  set,
  stable,
} from '#page/core'
import type { ScriptUserSettings } from '#protocol'

const offeredKinds = (subscribe: Subscribe): readonly ElementKind[] => {
  if (subscribe('prose-edition?')) return elementSets.general
  return subscribe('elements-template') === 'film' ? elementSets.film : elementSets.television
}

export const noteElements: readonly ElementEntry[] = elementList(elementSets.general)

const isInNote = (subscribe: Subscribe) => subscribe('focus-state')?.place === 'notes'

/** The keys that the writer chose for elements of this script. */
function ownKeys(subscribe: Subscribe): ElementKeys {
  const { numberShortcuts: digits, letterShortcuts: letters } = (subscribe('script-setting', scriptSetting()) ??
    {}) as ScriptUserSettings
  return { ...(digits && { digits }), ...(letters && { letters }) }
}

/** The menu by which an empty line becomes another element, by keys or by the pointer. */
export interface ElementPickerState {
  paragraphId: Id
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
    'toggle-element-picker': { paragraphId?: Id; close?: boolean }
    /** Without a kind the one that was gone to, or another line like this. */
    'pick-element': { kind?: ElementKind }
    'move-element-choice': { key: string }
    /** A letter that is being typed into the line may stand for this kind. */
    'mark-element': { kind: ElementKind; letter: string }
  }
  interface Subscriptions {
    'element-picker-state': () => ElementPickerState | undefined
    'element-menu-open?': () => boolean
    /** What the open document offers, the writer's own elements last. */
    'document-elements': () => readonly ElementEntry[]
    /** The same where the caret is: a note has the elements of prose. */
    'elements-here': () => readonly ElementEntry[]
    'element-shortcuts': () => Required<ElementKeys>
    'element-entry': (kind: ElementKind) => ElementEntry
    'custom-elements': () => Document['customElements']
    /** Which of the built-in elements are offered. */
    'elements-template': () => 'film' | 'television' | undefined
  }
}

const close = dissoc(['ui'], 'elementPickerState')

export const events = defineEvents({
  'toggle-element-picker': ({ db }, { paragraphId = db.ui.focusState?.paragraphId, close: closing }) => {
    const { elementPickerState: open, focusState } = db.ui
    // Whoever types on has the caret where it belongs.
    if (closing) return open && { dbUpdates: [close] }
    if (open) return { dbUpdates: [close], dispatchAfter: focusState && [event('focus-paragraph', { ...focusState })] }
    if (!paragraphId) return undefined
    return { dbUpdates: [set(['ui', 'elementPickerState'], { paragraphId })] }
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
          ? event('change-element', { paragraphId: paragraph.id, orderPath, kind: picked, prefix })
          : event('insert-new-paragraph', { afterId: paragraph.id, orderPath, kind: paragraph.kind }),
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
    const kinds = read('elements-here').map((element) => element.kind)
    const current = picker.choice ?? paragraphById(db, picker.paragraphId)?.kind ?? ''
    const step = key === 'ArrowUp' || key === 'ArrowLeft' ? -1 : 1
    const choice = kinds[(kinds.indexOf(current) + step + kinds.length) % kinds.length]
    return { dbUpdates: [set(['ui', 'elementPickerState', 'choice'], choice)] }
  },
})

/** Whoever goes to another line has left this one as it is, and composed text is an answer, too: no key is for the menu. */
export function closeWhenDone({ db, dispatch }: System): void {
  const { elementPickerState: picker, focusState, blockSelection } = db.ui
  const paragraph = paragraphById(db, picker?.paragraphId)
  if (!picker || !paragraph) return
  const text = paragraphPlainText(paragraph).toLowerCase()
  const isLeft = blockSelection !== undefined || focusState?.paragraphId !== picker.paragraphId
  if (isLeft || (text !== '' && text !== picker.letter)) dispatch(event('toggle-element-picker', { close: true }))
}

export const subscriptions = defineSubscriptions({
  'element-picker-state': () => at('ui', 'elementPickerState'),
  'element-menu-open?': () => (subscribe) => subscribe('element-picker-state') !== undefined,
  'document-elements': () =>
    stable((subscribe) => documentElements(offeredKinds(subscribe), subscribe('custom-elements'), ownKeys(subscribe))),
  'elements-here': () => (subscribe) => (isInNote(subscribe) ? noteElements : subscribe('document-elements')),
  'element-shortcuts': () =>
    stable((subscribe) =>
      isInNote(subscribe)
        ? elementShortcuts(elementSets.general)
        : elementShortcuts(offeredKinds(subscribe), ownKeys(subscribe)),
    ),
  'element-entry': (kind) => (subscribe) =>
    subscribe('document-elements').find((element) => element.kind === kind) ?? elementList([kind])[0]!,
  'custom-elements': () => at('document', 'customElements'),
  'elements-template': () => anyPlace(['document', 'format', 'elementsTemplate']),
})
