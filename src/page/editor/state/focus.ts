import type { Attributes, OrderPath } from '#domain/document'
import { mainOrder, orderIds, paragraphById, richTextOf } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import type { PathOp } from '#domain/operations'
import {
  type AppDb,
  type AppEvent,
  at,
  defineEffects,
  defineEvents,
  defineSubscriptions,
  dissoc,
  event,
  set,
} from '#page/core'
import { leaveForText } from '#page/kit'
import type { EditorCommand } from '../fields/commands'
import type { FieldPlace } from '../fields/registry'
import type { TextPlace } from './block-selection'

/** Which part of the application a field's order belongs to. */
export type FocusPlace = 'document' | 'stash' | 'notes' | 'beats' | 'comments' | 'taggings' | 'shots'

/** The field that has the caret, and what is selected there. It stays when a toolbar takes the keyboard. */
export interface FocusState {
  paragraphId: Id
  orderPath: OrderPath
  field: string
  offset: number | 'end'
  length: number
  /** Marks of the text at the caret. */
  marks: Attributes
  place: FocusPlace
  /** The writer types here or has just chosen the element: words are offered. A caret that comes by only passes. */
  isWriting?: boolean
}

declare module '#page/core' {
  interface Registries {
    /** Where a link leads that points to a paragraph outside the text, by its kind. */
    linkTargets: Record<string, (paragraphId: Id) => AppEvent>
  }
  interface UiState {
    focusState?: FocusState
  }
  interface Effects {
    /** For fields that are drawn as editors; a focus also for one that is about to be. */
    editorCommands: readonly { paragraphId: Id; field?: string; command: EditorCommand }[]
    /** All that is typed until this field has the keyboard is for it. */
    awaitField: FieldPlace
  }
  interface Events {
    /** Puts the caret into a field. An order alone: at the end of its last paragraph. */
    'focus-paragraph': {
      paragraphId?: Id
      orderPath?: OrderPath
      field?: string
      offset?: number | 'end'
      length?: number
      isWriting?: boolean
      /** The page scrolls as far as it must to show the caret. */
      scroll?: boolean
      /** Its field is still to come, with a panel that may have to be loaded: what is typed until then is for it. */
      awaited?: boolean
    }
    /** To the text that another one points to. */
    'follow-paragraph-link': { paragraphId: Id }
    /** A field's own report. */
    'paragraph-selection-changed': Omit<FocusState, 'offset' | 'place'> & { offset: number; isCarried?: boolean }
  }
  interface Subscriptions {
    'focus-state': () => FocusState | undefined
    'focused-paragraph-id': () => Id | undefined
    'field-focused?': (paragraphId: Id, field: string) => boolean
  }
}

export function focusPlace(db: AppDb, orderPath: OrderPath): FocusPlace {
  if (equal(orderPath, mainOrder)) return 'document'
  const owner = orderPath[1] === 'paragraphs' ? paragraphById(db, orderPath[2])?.kind : undefined
  if (owner === 'document/note' || orderPath[1] === 'notes') return 'notes'
  if (owner === 'stash-item' || orderPath[1] === 'stash') return 'stash'
  if (owner === 'production/shot-list') return 'shots'
  if (orderPath[1] === 'outline') return 'beats'
  if (orderPath[2] === 'taggings') return 'taggings'
  return orderPath.includes('comments') ? 'comments' : 'document'
}

/** Where the caret is, as far as its field has reported it. */
export function placeOfCaret({ ui, document }: AppDb): TextPlace | undefined {
  if (!ui.focusState) return undefined
  const { paragraphId, field, offset } = ui.focusState
  const paragraph = document?.paragraphs[paragraphId]
  const end = (paragraph && richTextOf(paragraph, field)?.text.length) ?? 0
  return { paragraphId, field, offset: offset === 'end' ? end : offset }
}

/** The field that has the caret from now on. What its marks are, it reports itself. */
export const caretGoes = (db: AppDb, to: Omit<FocusState, 'marks' | 'place'>): PathOp =>
  set(['ui', 'focusState'], { ...to, marks: {}, place: focusPlace(db, to.orderPath) } satisfies FocusState)

export const events = defineEvents({
  'focus-paragraph': ({ db }, { orderPath = mainOrder, field = 'content', offset = 'end', length = 0, ...params }) => {
    const paragraphId = params.paragraphId ?? orderIds(db, orderPath).at(-1)
    if (!paragraphId || !paragraphById(db, paragraphId) || (offset !== 'end' && offset < 0)) return undefined
    return {
      dbUpdates: [
        caretGoes(db, { paragraphId, orderPath, field, offset, length, isWriting: params.isWriting }),
        dissoc(['ui'], 'blockSelection'),
      ],
      ...(params.awaited && { awaitField: { paragraphId, field } }),
      editorCommands: [
        { paragraphId, field, command: ['quill/focus', { offset, length, scroll: params.scroll ?? true }] },
      ],
    }
  },
  'follow-paragraph-link': ({ db, registry, translate }, { paragraphId }) => {
    const lead = registry('linkTargets')[paragraphById(db, paragraphId)?.kind ?? '']
    if (lead) return { dispatch: [lead(paragraphId)] }
    return {
      dispatch: [
        orderIds(db).includes(paragraphId)
          ? event('focus-paragraph', { paragraphId, offset: 0 })
          : event('add-toast', { kind: 'warn', text: translate('link.not-found', 'Not found'), duration: 3000 }),
      ],
    }
  },
  // While several paragraphs are selected, the anchor's field has nothing to report.
  'paragraph-selection-changed': ({ db }, { isCarried, ...selection }) => {
    const { paragraphId, orderPath, field, offset, length } = selection
    const { focusState, blockSelection } = db.ui
    // The caret may have gone on with its text while this field still had the keyboard.
    const hasCaret = focusState?.paragraphId === paragraphId && focusState.field === field
    if (!paragraphById(db, paragraphId) || !hasCaret || blockSelection) return undefined
    // What goes along with others' letters does so on their screens, too.
    const isWriting = focusState.isWriting && (isCarried || placeOfCaret(db)?.offset === offset)
    const isSeen = !isCarried && (db.ui.participants?.length ?? 0) > 1
    return {
      dbUpdates: [set(['ui', 'focusState'], { ...selection, place: focusPlace(db, orderPath), isWriting })],
      dispatch: isSeen
        ? [event('send-selection', { topic: db.topic, selection: { paragraphId, field, orderPath, offset, length } })]
        : [],
    }
  },
})

export const subscriptions = defineSubscriptions({
  'focus-state': () => at('ui', 'focusState'),
  'focused-paragraph-id': () => at('ui', 'focusState', 'paragraphId'),
  'field-focused?': (paragraphId, field) => (subscribe) => {
    if (subscribe('focused-paragraph-id') !== paragraphId) return false
    return subscribe('focus-state')?.field === field
  },
})

export const effects = defineEffects({
  awaitField: ({ components: { fields } }, { paragraphId, field }) => {
    const hasKeyboard = () => fields.editor(paragraphId, field)?.view.hasFocus() === true
    if (!hasKeyboard()) leaveForText({ isPromised: true, isIt: hasKeyboard })
  },
  editorCommands: ({ components }, commands) => {
    for (const { paragraphId, field = 'content', command } of commands)
      components.fields.run(paragraphId, field, command)
    // What a command has written comes before all that follows it, also for undo.
    components.fields.flush()
  },
})
