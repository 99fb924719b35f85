import {
  hasColumns,
  mainOrder,
  type OrderPath,
  orderIds,
  type Paragraph,
  paragraphById,
  paragraphPlainText,
  richtextKeys,
  type SelectedPart,
  type TextSpan,
  wholePlainText,
  wholeSpans,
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
  /** Of a paragraph with several texts. */
  field?: string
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
    'selected-span': (paragraphId: Id, field: string) => Pick<TextSpan, 'start' | 'end'> | undefined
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

/** A step into two columns takes them as one sign and names none of their texts: in front of it is in front of them all. */
export const fieldOfPlace = (paragraph: Paragraph | undefined, { field, offset }: TextPlace): string =>
  field ?? (paragraph && offset === 0 && hasColumns(paragraph) ? richtextKeys(paragraph)[0]! : 'content')

/** A field only selects within itself: a place in another one lies beyond its edge. */
function offsetWithin(paragraph: Paragraph, field: string, place: TextPlace): number {
  const fields = richtextKeys(paragraph)
  const by = fields.indexOf(fieldOfPlace(paragraph, place)) - fields.indexOf(field)
  return by === 0 ? place.offset : by < 0 ? 0 : paragraphPlainText(paragraph, field).length
}

/** Two columns can't be cut: whoever selects any letter of them, and goes on beyond them, means all of them. */
function partOfColumns(paragraph: Paragraph, first?: TextPlace, last?: TextPlace): SelectedPart {
  const all = wholeSpans(paragraph)
  const within = (field: string, length: number, place: TextPlace) =>
    Math.min(offsetWithin(paragraph, field, place), length)
  const spans = all.map(({ field, end }) => ({
    field,
    start: first ? within(field, end, first) : 0,
    end: last ? within(field, end, last) : end,
  }))
  const isEmpty = all.every(({ end }) => end === 0)
  if (spans.some(({ start, end }) => start < end) || (isEmpty && !last)) return { paragraph, spans: all, isWhole: true }
  const edge = fieldOfPlace(paragraph, (first ?? last)!)
  return { paragraph, spans: spans.filter(({ field }) => field === edge), isWhole: false }
}

/** `first` and `last`: where the selection begins or ends in this paragraph. */
function partOf(paragraph: Paragraph, first?: TextPlace, last?: TextPlace): SelectedPart {
  if (hasColumns(paragraph)) return partOfColumns(paragraph, first, last)
  const { field = 'content' } = first ?? last ?? {}
  // Undo may have shortened a text whose end was selected.
  const { length } = paragraphPlainText(paragraph, field)
  const start = Math.min(first?.offset ?? 0, length)
  const end = Math.min(last?.offset ?? length, length)
  // Whoever begins on an empty line takes it along, whoever ends on one has only come to it.
  const isWhole = (!last || end > 0) && start === 0 && end === length
  return { paragraph, spans: [{ field, start, end }], isWhole }
}

/** Behind all that a paragraph says. */
export function endOfParagraph(paragraph: Paragraph): TextPlace {
  const fields = hasColumns(paragraph) ? richtextKeys(paragraph) : []
  const field = fields.findLast((each) => paragraphPlainText(paragraph, each)) ?? 'content'
  const offset = paragraphPlainText(paragraph, field).length
  return { paragraphId: paragraph.id, field, offset }
}

/** The selected paragraphs from the top, each with what is selected of it. */
export function selectedParts(db: AppDb): SelectedPart[] {
  const selection = db.ui.blockSelection
  const ends = selection?.active ? endsOf(orderIds(db, selection.orderPath), selection) : undefined
  if (!ends) return []
  const { ids, first, last, from, to } = ends
  const parts = ids.slice(from, to + 1).flatMap((id, index) => {
    const paragraph = paragraphById(db, id)
    return paragraph ? [partOf(paragraph, index === 0 ? first : undefined, index === to - from ? last : undefined)] : []
  })
  // Whoever has selected everything means an empty line at the end, too.
  const end = parts.length === ids.length && parts[0]?.isWhole ? parts.at(-1) : undefined
  return end && !wholePlainText(end.paragraph).trim() ? parts.with(-1, { ...end, isWhole: true }) : parts
}

function extend(db: AppDb, orderPath: OrderPath, anchor: TextPlace, head: TextPlace): EffectsMap {
  if (head.paragraphId !== anchor.paragraphId)
    return { dbUpdates: [set(['ui', 'blockSelection'], { active: true, orderPath, anchor, head })] }
  const { paragraphId, field = 'content' } = anchor
  const { blockSelection, focusState } = db.ui
  const headOffset = offsetWithin(paragraphById(db, paragraphId)!, field, head)
  const [offset, end] = [anchor.offset, headOffset].sort((a, b) => a - b) as [number, number]
  const selected = { paragraphId, orderPath, field, offset, length: end - offset }
  return {
    dbUpdates: [
      ...(blockSelection ? [clear] : []),
      // All was selected while the caret was somewhere below.
      ...(focusState?.paragraphId === paragraphId ? [] : [caretGoes(db, selected)]),
    ],
    editorCommands: [{ paragraphId, field, command: ['quill/focus', { anchor: anchor.offset, head: headOffset }] }],
  }
}

export const events = defineEvents({
  'extend-pointer-selection': ({ db }, { orderPath = mainOrder, anchor, scroll = true, ...head }) => ({
    ...extend(db, orderPath, anchor, head),
    dispatchAfter: scroll
      ? [event('scroll-to-paragraph', { paragraphId: head.paragraphId, orderPath, block: 'nearest' })]
      : [],
  }),
  'block-selection-to-edge': ({ db }, { toStart = false, extend: extending = false, ...params }) => {
    const { blockSelection, focusState } = db.ui
    const orderPath = blockSelection?.orderPath ?? focusState?.orderPath ?? mainOrder
    const ids = orderIds(db, orderPath)
    const paragraph = paragraphById(db, toStart ? ids[0] : ids.at(-1))
    if (!paragraph) return undefined
    const { id: paragraphId } = paragraph
    const head = toStart ? { paragraphId, offset: 0 } : endOfParagraph(paragraph)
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
      const { field, end } = last.spans.at(-1)!
      const caret = { paragraphId: last.paragraph.id, orderPath, field, offset: end, length: 0 }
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
  'selected-span': (paragraphId, field) => (subscribe) => {
    const selection = subscribe('block-selection')
    if (!selection?.active) return undefined
    const ends = endsOf(subscribe('order-ids', selection.orderPath) ?? [], selection)
    const index = ends?.ids.indexOf(paragraphId) ?? -1
    if (!ends || index < ends.from || index > ends.to) return undefined
    const [first, last] = [index === ends.from ? ends.first : undefined, index === ends.to ? ends.last : undefined]
    if (!first && !last) return { start: 0, end: Number.POSITIVE_INFINITY }
    const paragraph = subscribe('paragraph-by-id', paragraphId)
    return paragraph && partOf(paragraph, first, last).spans.find((span) => span.field === field)
  },
})
