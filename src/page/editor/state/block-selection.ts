import {
  mainOrder,
  type OrderPath,
  orderIds,
  type Paragraph,
  paragraphById,
  paragraphPlainText,
} from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import {
  type AppDb,
  at,
  defineEvents,
  defineSubscriptions,
  dissoc,
  type EffectsMap,
  event,
  type NoParams,
  type System,
  set,
} from '#page/core'
import { caretGoes, placeOfCaret } from './focus'

/** A place in the text of an order. */
export interface TextPlace {
  paragraphId: Id
  offset: number
}

/**
 * A selection over several paragraphs. A field can only select within itself, so this one is kept outside the fields:
 * the anchor's field keeps the keyboard, and all of them draw their part.
 */
export interface BlockSelection {
  active: boolean
  orderPath: OrderPath
  anchor: TextPlace
  /** The moving end. */
  head: TextPlace
}

/** What is selected of one paragraph. */
export interface SelectedPart {
  paragraph: Paragraph
  start: number
  end: number
}

declare module '#page/core' {
  interface UiState {
    blockSelection?: BlockSelection
    /** Without Shift at hand: each tap moves the other end of the selection there. */
    extendsByTaps?: boolean
  }
  interface Events {
    /** Selects up to a place in another paragraph; back in the anchor's own the selection is the field's again. */
    'extend-pointer-selection': TextPlace & { orderPath?: OrderPath; anchor: TextPlace; scroll?: boolean }
    /** The first or the last place of the order, with or without selecting up to there. */
    'block-selection-to-edge': { toStart?: boolean; extend?: boolean; anchor?: TextPlace }
    'clear-block-selection': NoParams
    /** The caret stands behind what was selected, whoever has the keyboard: nothing that is typed next replaces it. */
    'leave-selection': NoParams
    'extend-by-taps': { on: boolean }
  }
  interface Subscriptions {
    'block-selection': () => BlockSelection | undefined
    'block-selected?': () => boolean
    'extends-by-taps': () => boolean | undefined
    'selected-part': (paragraphId: Id) => { start: number; end: number } | undefined
  }
}

const clear = dissoc(['ui'], 'blockSelection')

interface Ends {
  ids: readonly Id[]
  first: TextPlace
  last: TextPlace
  from: number
  to: number
}

function endsOf(ids: readonly Id[], { anchor, head }: BlockSelection): Ends | undefined {
  const anchorIndex = ids.indexOf(anchor.paragraphId)
  const headIndex = ids.indexOf(head.paragraphId)
  if (anchorIndex < 0 || headIndex < 0) return undefined
  const forward = anchorIndex < headIndex
  return {
    ids,
    first: forward ? anchor : head,
    last: forward ? head : anchor,
    from: Math.min(anchorIndex, headIndex),
    to: Math.max(anchorIndex, headIndex),
  }
}

/** The selected paragraphs from the top, each with what is selected of it. */
export function selectedParts(db: AppDb): SelectedPart[] {
  const selection = db.ui.blockSelection
  const ends = selection?.active ? endsOf(orderIds(db, selection.orderPath), selection) : undefined
  if (!ends) return []
  const { ids, first, last, from, to } = ends
  return ids.slice(from, to + 1).flatMap((id) => {
    const paragraph = paragraphById(db, id)
    if (!paragraph) return []
    // Undo may have shortened a text whose end was selected.
    const { length } = paragraphPlainText(paragraph)
    const start = id === first.paragraphId ? Math.min(first.offset, length) : 0
    const end = id === last.paragraphId ? Math.min(last.offset, length) : length
    return [{ paragraph, start, end }]
  })
}

const textOf = (db: AppDb, id: Id) => paragraphPlainText(paragraphById(db, id) ?? { id, kind: '' })

function extend(db: AppDb, orderPath: OrderPath, anchor: TextPlace, head: TextPlace): EffectsMap {
  if (head.paragraphId !== anchor.paragraphId)
    return { dbUpdates: [set(['ui', 'blockSelection'], { active: true, orderPath, anchor, head })] }
  const { paragraphId } = anchor
  const { blockSelection, focusState } = db.ui
  const [offset, end] = [anchor.offset, head.offset].sort((a, b) => a - b) as [number, number]
  const selected = { paragraphId, orderPath, field: 'content', offset, length: end - offset }
  return {
    dbUpdates: [
      ...(blockSelection ? [clear] : []),
      // All was selected while the caret was somewhere below.
      ...(focusState?.paragraphId === paragraphId ? [] : [caretGoes(db, selected)]),
    ],
    editorCommands: [{ paragraphId, command: ['quill/focus', { anchor: anchor.offset, head: head.offset }] }],
  }
}

export const events = defineEvents({
  'extend-pointer-selection': ({ db }, { orderPath = mainOrder, anchor, paragraphId, offset, scroll = true }) => ({
    ...extend(db, orderPath, anchor, { paragraphId, offset }),
    dispatchAfter: scroll ? [event('scroll-to-paragraph', { paragraphId, orderPath, block: 'nearest' })] : [],
  }),
  'block-selection-to-edge': ({ db }, { toStart = false, extend: extending = false, ...params }) => {
    const { blockSelection, focusState } = db.ui
    const orderPath = blockSelection?.orderPath ?? focusState?.orderPath ?? mainOrder
    const ids = orderIds(db, orderPath)
    const paragraphId = toStart ? ids[0] : ids.at(-1)
    if (!paragraphId) return undefined
    const head = { paragraphId, offset: toStart ? 0 : textOf(db, paragraphId).length }
    if (!extending) return { dispatchAfter: [event('focus-paragraph', { ...head, orderPath })] }
    const anchor = params.anchor ?? blockSelection?.anchor ?? placeOfCaret(db)
    if (!anchor) return undefined
    return {
      ...extend(db, orderPath, anchor, head),
      dispatchAfter: [event('scroll-to-paragraph', { paragraphId, orderPath, block: 'nearest' })],
    }
  },
  'extend-by-taps': (_context, { on }) => ({ dbUpdates: [set(['ui', 'extendsByTaps'], on)] }),
  'clear-block-selection': ({ db }) => (db.ui.blockSelection ? { dbUpdates: [clear] } : undefined),
  'leave-selection': ({ db }) => {
    const { focusState, blockSelection } = db.ui
    const last = selectedParts(db).at(-1)
    if (blockSelection && last) {
      const { orderPath } = blockSelection
      const caret = { paragraphId: last.paragraph.id, orderPath, field: 'content', offset: last.end, length: 0 }
      return { dbUpdates: [clear, caretGoes(db, caret)] }
    }
    if (!focusState?.length || focusState.offset === 'end') return undefined
    const { paragraphId, field } = focusState
    const offset = focusState.offset + focusState.length
    return {
      dbUpdates: [set(['ui', 'focusState'], { ...focusState, offset, length: 0 })],
      editorCommands: [{ paragraphId, field, command: ['quill/set-selection', { offset }] }],
    }
  },
})

/** What was selected by taps is done with when its text changes, or the writing ends. */
export function endTaps({ db, dispatch }: System, own: readonly ParagraphOp[] = []): void {
  if (db.ui.extendsByTaps && (own.some(([, { remote }]) => !remote) || !db.ui.focusState))
    dispatch(event('extend-by-taps', { on: false }))
}

export const subscriptions = defineSubscriptions({
  'block-selection': () => at('ui', 'blockSelection'),
  'block-selected?': () => (subscribe) => subscribe('block-selection')?.active === true,
  'extends-by-taps': () => at('ui', 'extendsByTaps'),
  'selected-part': (paragraphId) => (subscribe) => {
    const selection = subscribe('block-selection')
    if (!selection?.active) return undefined
    const ends = endsOf(subscribe('order-ids', selection.orderPath) ?? [], selection)
    const index = ends?.ids.indexOf(paragraphId) ?? -1
    if (!ends || index < ends.from || index > ends.to) return undefined
    return {
      start: index === ends.from ? ends.first.offset : 0,
      end: index === ends.to ? ends.last.offset : Number.POSITIVE_INFINITY,
    }
  },
})
