/*
 * Makes small random documents and random edits of them, for simulations with several writers.
 * `randomEdit` picks a kind of operation, its maker looks at the state and proposes operations
 * that fit there, and `completeOps` finishes them; `randomEdits` applies each result before it
 * makes the next. Every choice goes through the `choose` of the hand, and new ids and letters come
 * from its `names`. A maker answers with an empty list where its edit isn't possible, so an edit
 * may turn out to be nothing.
 */
import { type Choose, pick } from '#domain/choices'
import { richText } from '#domain/document/rich-text'
import type { Attributes, Document, DocumentState, OrderPath, Paragraph, RichText } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { keyText, valueAt } from '#domain/paths'
import { applyOps } from '../compile'
import { completeOps } from '../complete'
import { handOver } from '../hand-over'
import type { OpKind, ParagraphOp, ParagraphOps, TextOp } from '../types'

/** Gives ids and letters that nobody else in the same case has used, so that a doubled or lost one is noticed. */
export interface Names {
  id: () => Id
  letter: () => string
}

/**
 * Each author has 2000 letters: A begins at 0x4e00, B 2000 further on. Authors must therefore
 * begin with different capitals, and not far down the alphabet, since `lettersIn` finds letters
 * only up to 0x9fff. Ids carry the whole name, such as `A1`.
 */
export function freshNames(author: string): Names {
  let ids = 0
  let letters = 0
  const firstLetter = 0x4e00 + 2000 * (author.codePointAt(0)! - 'A'.codePointAt(0)!)
  return { id: () => `${author}${++ids}`, letter: () => String.fromCodePoint(firstLetter + letters++) }
}

export interface Hand {
  choose: Choose
  names: Names
  /** Never takes text away, so that every letter must still be there in the end. */
  keepsText?: boolean
  /** Now and then replaces a text as a whole. */
  setsTexts?: boolean
}

/**
 * Two of the five are empty, so that a good part of the letters stands without any mark.
 */
const marks: readonly Attributes[] = [{}, {}, { b: true }, { highlight: 'blue' }, { highlight: 'red', b: true }]
const newMarks: readonly Attributes[] = [
  { b: true },
  { b: undefined },
  { highlight: 'red' },
  { highlight: undefined, i: true },
]

/**
 * From no letter up to `longest`. Each letter has a range of its own, so marks can change from one
 * letter to the next.
 */
function randomText({ choose, names }: Hand, longest: number): RichText {
  const letters = Array.from({ length: choose(longest + 1) }, () => names.letter())
  return richText(
    letters.join(''),
    letters.map((_, start) => ({ start, end: start + 1, attrs: pick(choose, marks) })),
  )
}

const newParagraph = (hand: Hand, longest = 2): Paragraph => ({
  id: hand.names.id(),
  kind: 'action',
  content: randomText(hand, longest),
})

/**
 * The `order` counts even while it is empty: by it `merge` and `move` know what holds others.
 */
const container = (hand: Hand): Paragraph => ({ ...newParagraph(hand), kind: 'stash-item', order: [] })

const stash: OrderPath = ['document', 'stash']
const isStash = ([, branch]: OrderPath) => branch === 'stash'
const childOrder = (id: Id): OrderPath => ['document', 'paragraphs', id, 'order']
const idsAt = (state: DocumentState, path: OrderPath) => (valueAt(state, path) as readonly Id[] | undefined) ?? []

/** Of a paragraph that stands in no list: others only point to it. */
export const looseKind = 'loose'

const loose = (hand: Hand): Paragraph => ({ ...newParagraph(hand), kind: looseKind })

const looseParagraphs = ({ document }: DocumentState) =>
  Object.values(document?.paragraphs ?? {}).filter(({ kind }) => kind === looseKind)

/** What may begin at a line of the script: a beat, a page that is locked. */
const beginnings = ({ choose, names }: Hand): Partial<Paragraph> => ({
  ...(choose(2) === 0 && { beatId: names.id() }),
  ...(choose(3) === 0 && { lockedPage: names.id() }),
})

/**
 * Small, so that edits meet: up to six paragraphs in two orders and a child order, many of them empty, and now and then
 * one in no list.
 */
export function randomDocument(hand: Hand): Document {
  const { choose } = hand
  const paragraphs: Record<Id, Paragraph> = {}
  const add = (count: number) =>
    Array.from({ length: count }, () => {
      // Half of the texts may have up to five letters, the other half have none at all.
      const paragraph = newParagraph(hand, 5 * choose(2))
      paragraphs[paragraph.id] = paragraph
      return paragraph.id
    })
  const order = add(1 + choose(4))
  for (const id of order) paragraphs[id] = { ...paragraphs[id]!, ...beginnings(hand) }
  if (choose(2) === 0) {
    const paragraph = loose(hand)
    paragraphs[paragraph.id] = paragraph
  }
  // The box is made before its children are, but none of them is in a list until the document is
  // returned.
  const box = { ...container(hand), order: add(choose(3)) }
  paragraphs[box.id] = box
  return { paragraphs, order, stash: [box.id, ...add(choose(2))] }
}

/** All orders that there are, the main one twice as likely. */
function orderPaths(state: DocumentState): OrderPath[] {
  // The stash can also hold plain paragraphs, which have no child order to write in.
  const boxes = idsAt(state, stash).filter((id) => state.document?.paragraphs[id]?.kind === 'stash-item')
  return [['document', 'order'], ['document', 'order'], stash, ...boxes.map(childOrder)]
}

/** Nobody writes in what stands in no list. */
const anyParagraph = (state: DocumentState, { choose }: Hand, more: readonly Paragraph[] = []) => {
  // The main order is listed twice, so its ids come twice; the set below takes each of them once.
  const inLists = orderPaths(state).flatMap((path) => idsAt(state, path))
  const ids = [...new Set([...inLists, ...more.map(({ id }) => id)])]
  return ids.length > 0 ? state.document!.paragraphs[ids[crowded(choose, ids.length)]!] : undefined
}

/** The first one more often than the others, so that several writers want the same place at once. */
const crowded = (choose: Choose, limit: number) => (choose(3) === 0 ? 0 : choose(limit))

/** A place in an order: the id before it, or nothing for the front. */
const anyPlace = (ids: readonly Id[], { choose }: Hand): Id | undefined => ids[crowded(choose, ids.length + 1) - 1]

/**
 * One to three neighbours, never past the end: with five ids and a start at 3, one or two are
 * taken. The list mustn't be empty.
 */
function anyBlock(ids: readonly Id[], { choose }: Hand): readonly Id[] {
  const start = crowded(choose, ids.length)
  return ids.slice(start, start + 1 + choose(Math.min(3, ids.length - start)))
}

function textOp(text: string, { choose, names, keepsText }: Hand): TextOp {
  const pos = crowded(choose, text.length + 1)
  // Cut to what is left of the text. At its very end that is 0, and a retain or delete covers
  // nothing.
  const length = Math.min(1 + choose(3), text.length - pos)
  // With `keepsText` the choice ends at 2, so that the delete of case 3 can't come up. Cases 1 and
  // 2 both insert.
  switch (choose(keepsText ? 3 : 4)) {
    case 0:
      return { pos, retain: length, attrs: pick(choose, newMarks) }
    case 3:
      return { pos, delete: text.slice(pos, pos + length) }
    default:
      return { pos, insert: names.letter(), attrs: pick(choose, marks) }
  }
}

/**
 * `format` stands here as a whole and by single keys inside it, so that one writer can replace
 * what another changes in part.
 */
const fieldKeys = [
  'color',
  'name',
  'images',
  'format',
  'lockedPage',
  keyText(['format', 'newPage']),
  keyText(['format', 'spaceBefore']),
  // What takes others in stays where somebody removes it.
  keyText(['mergedIds', 'a']),
]

/**
 * The few possible values make writers often choose the same one. A text is dealt with before the
 * chance of `undefined`, so `content` gets a text each time.
 */
function fieldValue(key: string, hand: Hand): unknown {
  const { choose } = hand
  if (key === 'content') return randomText(hand, 3)
  if (choose(3) === 0) return undefined
  if (key === 'name') return ['old ', 'sea ', 'road', '.'].filter(() => choose(2) === 0).join('')
  if (key === 'images') return ['a', 'b', 'c', 'd'].filter(() => choose(2) === 0)
  if (key === 'format') return { newPage: choose(2) === 0, width: choose(3) }
  if (key === keyText(['format', 'spaceBefore'])) return choose(3)
  return `value ${choose(3)}`
}

type Maker = (state: DocumentState, hand: Hand) => ParagraphOp[]

const insert: Maker = (state, hand) => {
  const { choose } = hand
  // One in ten goes into no list at all, and therefore names neither an order nor a place.
  if (choose(10) === 0) return [['insert-paragraphs-after', { paragraphs: [loose(hand)], mapOnly: true }]]
  const orderPath = pick(choose, orderPaths(state))
  const paragraphs = Array.from({ length: 1 + choose(2) }, () =>
    isStash(orderPath) ? container(hand) : newParagraph(hand),
  )
  return [['insert-paragraphs-after', { orderPath, after: anyPlace(idsAt(state, orderPath), hand), paragraphs }]]
}

const remove: Maker = (state, hand) => {
  if (hand.keepsText) return []
  const unlisted = looseParagraphs(state)
  if (unlisted.length > 0 && hand.choose(10) === 0) return [['remove-paragraphs-after', { paragraphs: unlisted }]]
  const orderPath = pick(hand.choose, orderPaths(state))
  const ids = idsAt(state, orderPath)
  const isMain = orderPath.length === 2 && orderPath[1] === 'order'
  const block = ids.length > 0 ? anyBlock(ids, hand) : []
  // The main order is never emptied by a single removal; the stash and the child orders may be.
  if (block.length === 0 || (isMain && block.length === ids.length)) return []
  const paragraphs = block.map((id) => state.document!.paragraphs[id]!)
  // The paragraph right behind the block, or none when the block ends the order.
  const next = state.document!.paragraphs[ids[ids.indexOf(block.at(-1)!) + 1] ?? '']
  const removal = (path: OrderPath, removed: readonly Paragraph[]): ParagraphOp[] =>
    removed.length > 0 ? [['remove-paragraphs-after', { orderPath: path, paragraphs: removed }]] : []
  // The order matters: `handOver` comes first, while the block is still there, and the children go
  // before what holds them, because the order they stand in is lost together with it.
  return [
    ...handOver(paragraphs, next, orderPath),
    ...paragraphs.flatMap(({ id, order = [] }) =>
      removal(
        childOrder(id),
        order.map((inner) => state.document!.paragraphs[inner]!),
      ),
    ),
    ...removal(orderPath, paragraphs),
  ]
}

const change: Maker = (state, hand) => {
  const paragraph = anyParagraph(state, hand)
  if (!paragraph) return []
  // Titles are left alone where every letter must last, since a merge loses the title of the
  // second paragraph.
  const field = !hand.keepsText && hand.choose(5) === 0 ? 'title' : undefined
  const text = paragraph[field ?? 'content'] as RichText | undefined
  return [['change-content', { id: paragraph.id, ...(field && { field }), textOps: [textOp(text?.text ?? '', hand)] }]]
}

const setFields: Maker = (state, hand) => {
  const { choose } = hand
  const id = choose(5) === 0 ? undefined : anyParagraph(state, hand, looseParagraphs(state))?.id
  const known = id === undefined || !hand.setsTexts ? fieldKeys : [...fieldKeys, 'content']
  // One or two keys; the same key drawn twice counts once.
  const keys = [pick(choose, known), pick(choose, known)].slice(choose(2))
  // `format` may not stand beside a key inside it, so it is set alone whenever it is drawn with
  // another: `format` and `color` give just `format`.
  const overlap = keys.includes('format') && keys.length > 1
  const fields = Object.fromEntries((overlap ? ['format'] : keys).map((key) => [key, fieldValue(key, hand)]))
  return [['set-fields', { ...(id && { id }), old: {}, new: fields }]]
}

const split: Maker = (state, hand) => {
  const parentOrder = pick(hand.choose, orderPaths(state))
  const ids = idsAt(state, parentOrder)
  const paragraph = ids.length > 0 ? state.document!.paragraphs[pick(hand.choose, ids)]! : undefined
  const { text } = paragraph?.content ?? { text: '' }
  if (!paragraph) return []
  const pos = crowded(hand.choose, text.length + 1)
  // The second paragraph gets exactly what `cutOps` deletes, so no letter is lost or doubled:
  // `abcd` cut at 1 leaves `a` and gives `bcd`. A cut at the end makes an empty paragraph.
  const secondParagraph = { ...newParagraph(hand), content: { text: text.slice(pos) } }
  return [['split', { id: paragraph.id, parentOrder, secondParagraph, cutOps: [{ pos, delete: text.slice(pos) }] }]]
}

const merge: Maker = (state, hand) => {
  const parentOrder = pick(hand.choose, orderPaths(state))
  const ids = idsAt(state, parentOrder)
  if (ids.length < 2) return []
  // Stops at the last but one, so that there is a neighbour to join: with three ids it is 0 or 1.
  const index = hand.choose(ids.length - 1)
  const [target, secondParagraph] = [ids[index]!, ids[index + 1]!].map((id) => state.document!.paragraphs[id]!)
  // What holds others is no text, and nobody joins it to one.
  if (secondParagraph!.order) return []
  const end = target!.content?.text.length ?? 0
  // The second text is put behind the last letter of the first, and so its letters outlive the
  // paragraph they came from.
  const joinOps = [{ pos: end, insert: secondParagraph!.content?.text ?? '' }]
  return [['merge', { target: target!.id, secondParagraph: secondParagraph!, parentOrder, joinOps }]]
}

const move: Maker = (state, hand) => {
  const { choose } = hand
  const fromPath = pick(choose, orderPaths(state))
  const toPath = pick(choose, orderPaths(state))
  const from = idsAt(state, fromPath)
  const ids = from.length > 0 ? anyBlock(from, hand) : []
  const isMain = fromPath.length === 2 && fromPath[1] === 'order' && toPath !== fromPath
  // The main order can't be emptied into another one, and a box can't go into its own child order,
  // whose path contains its id.
  if (ids.length === 0 || (isMain && ids.length === from.length) || toPath.some((key) => ids.includes(key))) return []
  // What holds others stands in the stash alone: put into each other, two boxes would be nowhere.
  if (!isStash(toPath) && ids.some((id) => state.document!.paragraphs[id]!.order)) return []
  const toAfter = anyPlace(idsAt(state, toPath), hand)
  // The neighbour must not be in the block for the two steps: the first would take it out, and the
  // second would find nothing to stand behind.
  if (choose(6) > 0 || (toAfter && ids.includes(toAfter)))
    return [['paragraphs/move', { ids, fromPath, toPath, toAfter }]]
  // The same in two steps, as some edits do it.
  const block = { paragraphs: ids.map((id) => state.document!.paragraphs[id]!), orderOnly: true }
  // `orderOnly` marks both steps as a change of place, so that `takenAway` doesn't count the
  // paragraphs as removed.
  return [
    ['remove-paragraphs-after', { ...block, orderPath: fromPath }],
    ['insert-paragraphs-after', { ...block, orderPath: toPath, after: toAfter }],
  ]
}

/**
 * The type asks for a maker for each kind of operation, and `randomEdit` draws from these keys, so
 * a new kind joins the simulation as soon as it has its maker.
 */
const makers: { [K in keyof ParagraphOps]: Maker } = {
  'insert-paragraphs-after': insert,
  'remove-paragraphs-after': remove,
  'change-content': change,
  'set-fields': setFields,
  split,
  merge,
  'paragraphs/move': move,
}

/** What one writer does next, complete and fit for the state. */
export function randomEdit(state: DocumentState, hand: Hand): ParagraphOp[] {
  const kind = pick(hand.choose, Object.keys(makers) as OpKind[])
  return completeOps(state, makers[kind](state, hand))
}

/** Edits made one after the other. */
export function randomEdits(state: DocumentState, hand: Hand, count: number): ParagraphOp[] {
  // `count` is the number of attempts, not of operations: one edit can give several or none.
  let current = state
  return Array.from({ length: count }).flatMap(() => {
    const ops = randomEdit(current, hand)
    current = applyOps(current, ops)
    return ops
  })
}
