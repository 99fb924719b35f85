import { emptyRichText, splitRichText } from '#domain/document/rich-text'
import { type DocumentState, mainOrder, type OrderPath, type Paragraph, type RichText } from '#domain/document/types'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { keyList, valueAt } from '#domain/paths'
import { applyAll, ringsOf } from './compile'
import { normaliseSplit } from './invert'
import { Draft } from './path-ops'
import { blockOrder, fieldPath, isLostOrder, neighbourOf, paragraphPath } from './places'
import { Ring } from './ring'
import { contentDiffOps } from './text-diff'
import { applyTextOps, completeTextLists, completeTextOps, deleteOps, insertOps } from './text-ops'
import type { OpOf, ParagraphOp, ParagraphOps, TextOp } from './types'

/** Completes the parameters of one operation for the state just before it. */
type Completer<P> = (state: DocumentState, params: P) => ParagraphOp[]

const idsAt = (state: DocumentState, path: OrderPath) => (valueAt(state, path) as readonly Id[] | undefined) ?? []

function paragraphOf({ document }: DocumentState, id: Id): Paragraph {
  const paragraph = document?.paragraphs[id]
  if (!paragraph) throw new Error('Paragraph not found', { cause: { id } })
  return paragraph
}

const changeContent = (id: Id, textOps: readonly TextOp[]): ParagraphOp[] =>
  textOps.length === 0 ? [] : [['change-content', { id, textOps }]]

/** To look for each of a few ids is faster than to look at all that are there. */
const few = 20

function placesIn(order: readonly Id[], ids: ReadonlySet<Id>): number[] {
  if (ids.size > few) return order.flatMap((id, place) => (ids.has(id) ? place : []))
  const places = Array.from(ids, (id) => order.indexOf(id)).filter((place) => place >= 0)
  return places.sort((a, b) => a - b)
}

/** The ids cut into blocks that stand together in the order, in the order's own sequence. */
function blocksInOrder(order: readonly Id[], ids: readonly Id[]): number[][] {
  const blocks: number[][] = []
  for (const place of placesIn(order, new Set(ids))) {
    const last = blocks.at(-1)
    if (last?.at(-1) === place - 1) last.push(place)
    else blocks.push([place])
  }
  return blocks
}

const completeInsert: Completer<ParagraphOps['insert-paragraphs-after']> = (_state, params) =>
  params.paragraphs.length === 0 ? [] : [['insert-paragraphs-after', { orderPath: blockOrder(params), ...params }]]

const completeRemove: Completer<ParagraphOps['remove-paragraphs-after']> = (state, params) => {
  const { paragraphs, orderOnly, mapOnly } = params
  if (paragraphs.length === 0) return []
  const recorded = state.document?.paragraphs ?? {}
  const whole = new Map(paragraphs.map((given) => [given.id, orderOnly ? given : (recorded[given.id] ?? given)]))
  const orderPath = blockOrder(params)
  if (mapOnly || isLostOrder(state, orderPath))
    return [['remove-paragraphs-after', { ...params, paragraphs: [...whole.values()] }]]
  const order = idsAt(state, orderPath)
  const ops = blocksInOrder(order, [...whole.keys()]).map((places): ParagraphOp => {
    const ids = places.map((place) => order[place]!)
    const block = { after: order[places[0]! - 1], paragraphs: ids.map((id) => whole.get(id)!) }
    for (const id of ids) whole.delete(id)
    return ['remove-paragraphs-after', { orderPath, ...params, ...block }]
  })
  const unordered = [...whole.values()].filter(({ id }) => !orderOnly && id in recorded)
  return unordered.length === 0
    ? ops
    : [...ops, ['remove-paragraphs-after', { ...params, after: undefined, mapOnly: true, paragraphs: unordered }]]
}

const completeChange: Completer<ParagraphOps['change-content']> = (state, params) => {
  paragraphOf(state, params.id)
  const text = valueAt(state, fieldPath(params.id, params.field)) as RichText | undefined
  const textOps = completeTextOps(text ?? emptyRichText, params.textOps)
  return textOps.length === 0 ? [] : [['change-content', { ...params, textOps }]]
}

/** The same for many in a row that change one text. */
export function completeChanges(state: DocumentState, changes: readonly OpOf<'change-content'>[]): ParagraphOp[] {
  const [, { id, field }] = changes[0]!
  paragraphOf(state, id)
  const text = valueAt(state, fieldPath(id, field)) as RichText | undefined
  const lists = completeTextLists(
    text ?? emptyRichText,
    changes.map(([, { textOps }]) => textOps),
  )
  return lists.flatMap((textOps, index): ParagraphOp[] =>
    textOps.length === 0 ? [] : [['change-content', { ...changes[index]![1], textOps }]],
  )
}

const completeSetFields: Completer<ParagraphOps['set-fields']> = (state, params) => {
  const { id, new: fields } = params
  if (id !== undefined) paragraphOf(state, id)
  const record = valueAt(state, id === undefined ? ['document'] : paragraphPath(id))
  const old = (key: string) => valueAt(record, keyList(key))
  const changed = Object.keys(fields).filter((key) => !equal(old(key), fields[key]))
  if (changed.length === 0) return []
  const pick = (value: (key: string) => unknown) => Object.fromEntries(changed.map((key) => [key, value(key)]))
  return [['set-fields', { ...params, old: pick(old), new: pick((key) => fields[key]) }]]
}

/** A split cuts off all that follows the cut and the new paragraph begins with exactly that; the rest is an edit. */
const completeSplit: Completer<ParagraphOps['split']> = (state, params) => {
  const { id, cutOps, secondParagraph, parentOrder = mainOrder } = params
  const content = paragraphOf(state, id).content ?? emptyRichText
  const [head, tail] = splitRichText(content, Math.min(content.text.length, ...cutOps.map(({ pos }) => pos)))
  const cutsTail = equal(applyTextOps(content, cutOps), head)
  if (!cutsTail || tail.text === '')
    return [
      ...changeContent(id, cutsTail ? [] : completeTextOps(content, cutOps)),
      normaliseSplit(['split', { ...params, parentOrder, cutOps: [] }]),
    ]
  const split = { ...params, parentOrder, cutOps: deleteOps(head.text.length, tail) }
  return [
    ['split', { ...split, secondParagraph: { ...secondParagraph, content: tail } }],
    ...changeContent(secondParagraph.id, contentDiffOps(tail, secondParagraph.content ?? emptyRichText)),
  ]
}

/** A merge adds exactly the second paragraph's text at the end of the target; the rest is an edit. */
const completeMerge: Completer<ParagraphOps['merge']> = (state, params) => {
  const { target, joinOps, parentOrder = mainOrder } = params
  const content = paragraphOf(state, target).content ?? emptyRichText
  const second = paragraphOf(state, params.secondParagraph.id)
  const joinPos = content.text.length
  const allText = insertOps(joinPos, second.content ?? emptyRichText)
  const rest = contentDiffOps(applyTextOps(content, allText), applyTextOps(content, joinOps))
  const order = idsAt(state, parentOrder)
  const index = order.indexOf(second.id)
  const place = index < 0 ? {} : { secondAfter: neighbourOf(target, order[index - 1]) }
  return [
    ['merge', { ...params, parentOrder, secondParagraph: second, joinOps: allText, joinPos, ...place }],
    ...changeContent(target, rest),
  ]
}

/**
 * Each move takes one block that stands together; what was picked here and there becomes several moves. They are carried
 * out in the orders that are given.
 */
function movesOfBlocks(params: ParagraphOps['paragraphs/move'], from: Ring, to: Ring): ParagraphOp[] {
  const { ids, fromPath = mainOrder, toPath = mainOrder, toAfter } = params
  const isMoved = new Set(ids)
  let target = toAfter
  while (target !== undefined && isMoved.has(target)) target = to.before(target)
  const ops: ParagraphOp[] = []
  const there = [...isMoved].filter(from.has)
  for (let first = 0, next = 0; first < there.length; first = next) {
    const fromAfter = from.before(there[first])
    do next += 1
    while (next < there.length && from.behind(there[next - 1]) === there[next])
    const block = there.slice(first, next)
    if (from !== to || fromAfter !== target)
      ops.push(['paragraphs/move', { ...params, ids: block, fromPath, fromAfter, toPath, toAfter: target }])
    from.take(block)
    to.put(target, block)
    target = block.at(-1)
  }
  return ops
}

/** These and who stands next to them, in the order's own sequence: a move of a few asks for nobody else. */
function around(order: readonly Id[], ids: readonly Id[]): Id[] {
  const places = placesIn(order, new Set(ids)).flatMap((place) => [place - 1, place, place + 1])
  return [...new Set([0, ...places])].sort((a, b) => a - b).flatMap((place) => order[place] ?? [])
}

const completeMove: Completer<ParagraphOps['paragraphs/move']> = (state, params) => {
  const { ids, fromPath = mainOrder, toPath = mainOrder, toAfter } = params
  if (isLostOrder(state, fromPath)) return [['paragraphs/move', params]]
  const ringOf = (path: OrderPath) => {
    const order = idsAt(state, path)
    return new Ring(ids.length > few ? order : around(order, toAfter === undefined ? ids : [...ids, toAfter]))
  }
  const from = ringOf(fromPath)
  return movesOfBlocks(params, from, equal(fromPath, toPath) ? from : ringOf(toPath))
}

/** The same for many in a row within one order, or from one into another; nothing where one of them isn't plain. */
export function completeMoves(state: DocumentState, moves: readonly OpOf<'paragraphs/move'>[]) {
  const [from, to] = ringsOf(state, moves) ?? []
  if (!from || !to) return undefined
  const ops: ParagraphOp[] = []
  for (const [, params] of moves) {
    if (!to.has(params.toAfter) || (from !== to && params.ids.some(to.has))) return undefined
    for (const op of movesOfBlocks(params, from, to)) ops.push(op)
  }
  return ops
}

const completers: { [K in keyof ParagraphOps]: Completer<ParagraphOps[K]> } = {
  'insert-paragraphs-after': completeInsert,
  'remove-paragraphs-after': completeRemove,
  'change-content': completeChange,
  'set-fields': completeSetFields,
  split: completeSplit,
  merge: completeMerge,
  'paragraphs/move': completeMove,
}

const idsOf = ({ paragraphs }: ParagraphOps['insert-paragraphs-after']) => paragraphs.map(({ id }) => id)

/** Ids that leave one order and enter another in the next step are moved: only so can others still work with them. */
function withMoves(ops: readonly ParagraphOp[]): ParagraphOp[] {
  const result: ParagraphOp[] = []
  for (const op of ops) {
    const last = result.at(-1)
    const isSecondStep =
      last?.[0] === 'remove-paragraphs-after' &&
      op[0] === 'insert-paragraphs-after' &&
      last[1].orderOnly &&
      op[1].orderOnly &&
      equal(new Set(idsOf(last[1])), new Set(idsOf(op[1])))
    if (!isSecondStep) result.push(op)
    else {
      const { paragraphs: _paragraphs, orderOnly: _orderOnly, orderPath: _orderPath, after, ...flags } = op[1]
      const places = { fromPath: blockOrder(last[1]), toPath: blockOrder(op[1]), toAfter: after }
      result.splice(-1, 1, ['paragraphs/move', { ...flags, ...places, ids: idsOf(op[1]) }])
    }
  }
  return result
}

/**
 * The same changes as operations that carry what they replace and name their places exactly, which undo and the
 * transform rely on. `state` is the one just before they are applied; an operation that changes nothing there is left
 * out, one that is several in truth becomes several.
 */
export function completeOps(state: DocumentState, ops: readonly ParagraphOp[]): ParagraphOp[] {
  const draft = new Draft(state)
  return withMoves(ops).flatMap(([kind, params], index, all) => {
    const complete = (completers[kind] as Completer<typeof params>)(draft.value, params)
    if (index < all.length - 1) applyAll(draft, complete)
    return complete
  })
}
