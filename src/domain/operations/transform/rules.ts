import { emptyRichText, joinRichTexts, splitRichText } from '#domain/document/rich-text'
import type { Paragraph, RichText } from '#domain/document/types'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { keyList, keyText, type Path, valueAt } from '#domain/paths'
import { withFields } from '../compile'
import { invertOp, normaliseSplit } from '../invert'
import { containerOf, defaultField, paragraphPath, samePath, standsBehind } from '../places'
import { applyTextOps, deleteOps, insertOps, isDelete, isInsert, shiftTextOps, splitTextOps } from '../text-ops'
import type { OpKind, OpOf, ParagraphOp, ParagraphOps, TextOp } from '../types'
import { movesClash, type Shift, transformShifts } from './orders'
import { withChanges } from './payload'
import { shiftOf, withShift } from './shift-of'
import { transformTextOps } from './text'

/** Two operations made on one document, each rewritten to follow the other. */
type Rewritten = readonly [x: readonly ParagraphOp[], y: readonly ParagraphOp[]]

/**
 * Rewrites a pair of kinds. `xFirst` tells which of the two is the server's or a collaborator's (the first) and which
 * the client's own later one: that one stands in front at equal places and wins equal fields.
 */
type Rule<X extends OpKind, Y extends OpKind> = (x: OpOf<X>, y: OpOf<Y>, xFirst: boolean) => Rewritten

const swap = ([x, y]: Rewritten): Rewritten => [y, x]

/** `x` gives way: it vanishes after `y`, and `y` takes it back before it does its own. */
const yields = (x: ParagraphOp, y: ParagraphOp): Rewritten => [[], [invertOp(x), y]]

const firstYields = (x: ParagraphOp, y: ParagraphOp, xFirst: boolean): Rewritten =>
  xFirst ? yields(x, y) : swap(yields(y, x))

// Texts

const isContent = (field: string | undefined) => keyList(field ?? defaultField)[0] === defaultField

const changeText = (op: OpOf<'change-content'>, textOps: readonly TextOp[], id = op[1].id): ParagraphOp[] =>
  textOps.length === 0 ? [] : [['change-content', { ...op[1], id, textOps }]]

const changeContent = (id: Id, textOps: readonly TextOp[]): ParagraphOp[] =>
  changeText(['change-content', { id, textOps }], textOps)

const growth = (ops: readonly TextOp[]) =>
  ops.reduce((sum, op) => sum + (isInsert(op) ? op.insert.length : isDelete(op) ? -op.delete.length : 0), 0)

const textOf = ({ content }: Paragraph): RichText => content ?? emptyRichText

const cutAt = ({ cutOps }: ParagraphOps['split']): number => cutOps[0]!.pos

const joinAt = ({ joinPos, joinOps }: ParagraphOps['merge']): number => joinPos ?? joinOps[0]?.pos ?? 0

/** A split of another paragraph; the new one stands where it stood. */
const withSplitId = (params: ParagraphOps['split'], id: Id): ParagraphOps['split'] => {
  const after = standsBehind(params.id, params.newAfter) ?? ''
  return { ...params, id, newAfter: after === id ? undefined : after }
}

/** A merge into another paragraph; the second one stands where it stood. */
const withTarget = (params: ParagraphOps['merge'], target: Id): ParagraphOps['merge'] => {
  const after = standsBehind(params.target, params.secondAfter) ?? ''
  return { ...params, target, secondAfter: after === target ? undefined : after }
}

/** A split that cuts its paragraph at an offset; all of `tail` begins the new paragraph. */
const splitAt = (params: ParagraphOps['split'], offset: number, tail: RichText): ParagraphOp =>
  normaliseSplit([
    'split',
    { ...params, cutOps: deleteOps(offset, tail), secondParagraph: { ...params.secondParagraph, content: tail } },
  ])

/** A merge whose text begins at an offset of the target; the offset is always the target's end. */
const mergeAt = (
  params: ParagraphOps['merge'],
  offset: number,
  secondParagraph = params.secondParagraph,
): ParagraphOp => [
  'merge',
  { ...params, secondParagraph, joinPos: offset, joinOps: insertOps(offset, textOf(secondParagraph)) },
]

const changeAndChange: Rule<'change-content', 'change-content'> = (x, y, xFirst) => {
  const [, a] = x
  const [, b] = y
  if (a.id !== b.id || (a.field ?? defaultField) !== (b.field ?? defaultField)) return [[x], [y]]
  const [first, second] = xFirst ? [a, b] : [b, a]
  const rewritten = transformTextOps(first.textOps, second.textOps)
  const [forX, forY] = xFirst ? rewritten : [rewritten[1], rewritten[0]]
  return [changeText(x, forX), changeText(y, forY)]
}

const changeAndSplit: Rule<'change-content', 'split'> = (x, y) => {
  const [, change] = x
  const [, split] = y
  if (change.id !== split.id || !isContent(change.field)) return [[x], [y]]
  const { before, after, offset } = splitTextOps(change.textOps, cutAt(split))
  const tail = applyTextOps(textOf(split.secondParagraph), after)
  return [[...changeText(x, before), ...changeText(x, after, split.secondParagraph.id)], [splitAt(split, offset, tail)]]
}

const changeAndMerge: Rule<'change-content', 'merge'> = (x, y) => {
  const [, change] = x
  const [, merge] = y
  const joined = joinAt(merge)
  if (change.id === merge.secondParagraph.id) {
    const moved = isContent(change.field) ? changeText(x, shiftTextOps(change.textOps, joined), merge.target) : []
    const [, { secondParagraph }] = withChanges(y, x) as OpOf<'merge'>
    return [moved, [mergeAt(merge, joined, secondParagraph)]]
  }
  if (change.id !== merge.target || !isContent(change.field)) return [[x], [y]]
  return [[x], [mergeAt(merge, joined + growth(change.textOps))]]
}

// Fields

type SetParams = ParagraphOps['set-fields']

const recordPath = ({ id }: SetParams): Path => (id === undefined ? ['document'] : paragraphPath(id))

const startsWith = (path: Path, start: Path) => start.every((key, index) => path[index] === key)

const without = (fields: Record<string, unknown>, keys: readonly string[]) =>
  Object.fromEntries(Object.entries(fields).filter(([key]) => !keys.includes(key)))

const setFields = (op: OpOf<'set-fields'>, { old, new: fields }: Pick<SetParams, 'old' | 'new'>): ParagraphOp[] =>
  Object.keys(fields).length === 0 ? [] : [['set-fields', { ...op[1], old, new: fields }]]

const keysOver = (set: SetParams, path: Path) =>
  Object.keys(set.new).filter((key) => startsWith(path, [...recordPath(set), ...keyList(key)]))

/** One side's new values after the other side's; `wins` where both set the same field. */
function setOver(op: OpOf<'set-fields'>, done: SetParams, wins: boolean): ParagraphOp[] {
  const old = { ...op[1].old }
  const fields = { ...op[1].new }
  for (const [doneKey, value] of Object.entries(done.new))
    for (const key of Object.keys(fields)) {
      const path = keyList(key)
      const donePath = keyList(doneKey)
      if (startsWith(donePath, path)) {
        const inside = keyText(donePath.slice(path.length))
        const within = (record: unknown) =>
          inside === ''
            ? value
            : valueAt(withFields({ value: record }, { [keyText(['value', inside])]: value }), ['value'])
        if (inside === '' && !wins) {
          delete fields[key]
          delete old[key]
          continue
        }
        old[key] = within(old[key])
        if (!wins) fields[key] = within(fields[key])
      } else if (startsWith(path, donePath)) {
        if (wins) old[key] = valueAt(value, path.slice(donePath.length))
        else {
          delete fields[key]
          delete old[key]
        }
      }
    }
  return setFields(op, { old, new: fields })
}

const setAndSet: Rule<'set-fields', 'set-fields'> = (x, y, xFirst) =>
  x[1].id === y[1].id ? [setOver(x, y[1], !xFirst), setOver(y, x[1], xFirst)] : [[x], [y]]

/** A whole new text replaces what is typed into the old one. */
const changeAndSet: Rule<'change-content', 'set-fields'> = (x, y) => {
  const [, { id, field, textOps }] = x
  const path = [...paragraphPath(id), ...keyList(field ?? defaultField)]
  const [key] = keysOver(y[1], path)
  if (key === undefined) return [[x], [y]]
  const old = y[1].old[key] as RichText | undefined
  const isText = keyList(key).length === path.length - 3
  const typed = isText ? { ...y[1].old, [key]: applyTextOps(old ?? emptyRichText, textOps) } : y[1].old
  return [[], [['set-fields', { ...y[1], old: typed }]]]
}

/** Lists of paragraphs change by the operations made for them; setting one as a whole gives way to these. */
function setAndShift(x: OpOf<'set-fields'>, y: ParagraphOp): Rewritten {
  const { from, to } = shiftOf(y) ?? {}
  const keys = [from, to].flatMap((place) => (place ? keysOver(x[1], place.path) : []))
  if (keys.length === 0) return [[x], [withCarried(y, x)]]
  const set = (op: Pick<SetParams, 'old' | 'new'>) => setFields(x, op)
  const lists = {
    old: Object.fromEntries(keys.map((key) => [key, x[1].new[key]])),
    new: Object.fromEntries(keys.map((key) => [key, x[1].old[key]])),
  }
  return [set({ old: without(x[1].old, keys), new: without(x[1].new, keys) }), [...set(lists), y]]
}

const setsContent = (set: SetParams, id: Id) => set.id === id && Object.keys(set.new).some(isContent)

const setAndSplit: Rule<'set-fields', 'split'> = (x, y) => {
  const [, split] = y
  if (!setsContent(x[1], split.id)) return setAndShift(x, y)
  // The text that was cut off stays in its new paragraph.
  const [{ old }] = [x[1]]
  const head =
    'content' in old ? { ...old, content: applyTextOps((old.content as RichText) ?? emptyRichText, split.cutOps) } : old
  return [[['set-fields', { ...x[1], old: head }]], [normaliseSplit(['split', { ...split, cutOps: [] }])]]
}

const setAndMerge: Rule<'set-fields', 'merge'> = (x, y) => {
  const [, set] = x
  const [, merge] = y
  const { target, secondParagraph } = merge
  const text = textOf(secondParagraph)
  const joined = joinAt(merge)
  if (set.id === secondParagraph.id) {
    const [, changed] = withChanges(y, x) as OpOf<'merge'>
    const newText = textOf(changed.secondParagraph)
    const replaced = setsContent(set, set.id) ? [...deleteOps(joined, text), ...insertOps(joined, newText)] : []
    return [changeContent(target, replaced), [mergeAt(changed, joined)]]
  }
  if (!setsContent(set, target)) return setAndShift(x, y)
  const longer = (value: unknown) => joinRichTexts('', [value as RichText | undefined, text])
  const { content, ...fields } = set.new
  const { length } = (content as RichText | undefined)?.text ?? ''
  return [
    [
      [
        'set-fields',
        { ...set, old: { ...set.old, content: longer(set.old.content) }, new: { ...fields, content: longer(content) } },
      ],
    ],
    [mergeAt(merge, length)],
  ]
}

// Orders

const carries = (op: ParagraphOp, id: Id | undefined): boolean => {
  const [kind, params] = op
  if (id === undefined) return false
  if (kind === 'merge' || kind === 'split') return params.secondParagraph.id === id
  if (kind !== 'insert-paragraphs-after' && kind !== 'remove-paragraphs-after') return false
  return !params.orderOnly && params.paragraphs.some((paragraph) => paragraph.id === id)
}

const removes = (op: ParagraphOp, id: Id | undefined) =>
  (op[0] === 'remove-paragraphs-after' || op[0] === 'merge') && carries(op, id)

/** The paragraphs that an operation carries follow what the other one does inside them. */
function withCarried(op: ParagraphOp, by: ParagraphOp): ParagraphOp {
  const { from, to } = shiftOf(by) ?? {}
  const inside = [from, to].some((place) => place && carries(op, containerOf(place.path)))
  const own = by[0] === 'set-fields' && carries(op, by[1].id)
  return inside || own ? withChanges(op, by) : op
}

/** Whether an operation moves something from elsewhere into a paragraph that the other one removes. */
function movesIntoRemoved(op: ParagraphOp, remove: ParagraphOp): boolean {
  if (op[0] !== 'paragraphs/move') return false
  const { from, to } = shiftOf(op)!
  return removes(remove, containerOf(to!.path)) && !removes(remove, containerOf(from!.path))
}

/** Any two operations that change orders, where nothing else binds them. */
function shifted(x: ParagraphOp, y: ParagraphOp, xFirst: boolean): Rewritten {
  // What was moved into something that is removed meanwhile stays where it was.
  if (movesIntoRemoved(x, y)) return yields(x, y)
  if (movesIntoRemoved(y, x)) return swap(yields(y, x))
  const a = shiftOf(x)
  const b = shiftOf(y)
  const rewrite = (op: ParagraphOp, shifts: readonly Shift[], by: ParagraphOp) =>
    shifts.map((shift) => withCarried(withShift(op, shift), by))
  if (!a || !b) return [[withCarried(x, y)], [withCarried(y, x)]]
  const [forX, forY] = transformShifts(a, b, !xFirst)
  return [rewrite(x, forX, y), rewrite(y, forY, x)]
}

const moveAndMove: Rule<'paragraphs/move', 'paragraphs/move'> = (x, y, xFirst) =>
  movesClash(shiftOf(x)!, shiftOf(y)!) ? firstYields(x, y, xFirst) : shifted(x, y, xFirst)

/** The fields in which one state of a paragraph differs from another. */
function fieldChanges(from: Paragraph, to: Paragraph): ParagraphOp[] {
  const fields = [...new Set([...Object.keys(from), ...Object.keys(to)])].filter((key) => !equal(from[key], to[key]))
  const pick = (record: Paragraph) => Object.fromEntries(fields.map((key) => [key, record[key]]))
  return fields.length === 0 ? [] : [['set-fields', { id: to.id, old: pick(from), new: pick(to) }]]
}

/**
 * A paragraph that both sides removed and both bring back is there once, where the second has it and as it has it; what
 * was typed into it since stays.
 */
function insertedTwice(a: OpOf<'insert-paragraphs-after'>, b: OpOf<'insert-paragraphs-after'>): Rewritten {
  const [kind, first] = a
  const { path: from, after } = shiftOf(a)!.to!
  const { path: to, after: front } = shiftOf(b)!.to!
  const copies = new Map(first.paragraphs.map((paragraph) => [paragraph.id, paragraph]))
  const fresh = first.paragraphs.filter(({ id }) => b[1].paragraphs.every((other) => other.id !== id))
  const [rest] = fresh.length > 0 ? shifted([kind, { ...first, paragraphs: fresh }], b, true) : [[]]
  let near = [after, ...copies.keys()]
  let last = front
  const ops = b[1].paragraphs.flatMap((paragraph): ParagraphOp[] => {
    const { id } = paragraph
    const target = last
    const copy = copies.get(id)
    const before = near[near.indexOf(id) - 1]
    last = id
    if (copy && before === target && samePath(from, to)) return fieldChanges(copy, paragraph)
    near = near.filter((other) => other !== id)
    if (samePath(from, to) && near.includes(target)) near = near.toSpliced(near.indexOf(target) + 1, 0, id)
    if (!copy) return [[kind, { ...b[1], after: target, paragraphs: [paragraph] }]]
    const move = { ids: [id], fromPath: from, fromAfter: before, toPath: to, toAfter: target }
    return [['paragraphs/move', move], ...fieldChanges(copy, paragraph)]
  })
  return [rest, ops]
}

const insertAndInsert: Rule<'insert-paragraphs-after', 'insert-paragraphs-after'> = (x, y, xFirst) => {
  const isTwice = x[1].paragraphs.some(({ id }) => y[1].paragraphs.some((other) => other.id === id))
  if (!isTwice) return shifted(x, y, xFirst)
  if (x[1].mapOnly || y[1].mapOnly) return firstYields(x, y, xFirst)
  return xFirst ? insertedTwice(x, y) : swap(insertedTwice(y, x))
}

/** A paragraph that both sides bring back, one by an insert, the other by a split, is there once. */
const insertAndSplit: Rule<'insert-paragraphs-after', 'split'> = (x, y, xFirst) =>
  carries(x, y[1].secondParagraph.id) ? firstYields(x, y, xFirst) : shifted(x, y, xFirst)

/** An id put into an order while its paragraph is removed for good must not stay there alone. */
const insertAndRemove: Rule<'insert-paragraphs-after', 'remove-paragraphs-after'> = (x, y, xFirst) =>
  x[1].orderOnly && x[1].paragraphs.some(({ id }) => removes(y, id)) ? yields(x, y) : shifted(x, y, xFirst)

const changeAndRemove: Rule<'change-content', 'remove-paragraphs-after'> = (x, y) =>
  removes(y, x[1].id) ? [[], [withChanges(y, x)]] : [[x], [y]]

const setAndRemove: Rule<'set-fields', 'remove-paragraphs-after'> = (x, y) =>
  removes(y, x[1].id) ? [[], [withChanges(y, x)]] : setAndShift(x, y)

/** Ids that one side only took out of an order while the other removed their paragraphs leave the map as well. */
const removeAndRemove: Rule<'remove-paragraphs-after', 'remove-paragraphs-after'> = (x, y, xFirst) => {
  const [forX, forY] = shifted(x, y, xFirst)
  const fromMap = (op: typeof x, done: typeof x): ParagraphOp[] => {
    const isOut = (id: Id) => done[1].orderOnly && done[1].paragraphs.some((paragraph) => paragraph.id === id)
    const paragraphs = op[1].orderOnly ? [] : op[1].paragraphs.filter(({ id }) => isOut(id))
    return paragraphs.length > 0 ? [[op[0], { ...op[1], after: undefined, paragraphs, mapOnly: true }]] : []
  }
  return [
    [...forX, ...fromMap(x, y)],
    [...forY, ...fromMap(y, x)],
  ]
}

// Splits and merges

/** Whoever removes a paragraph removes it with the part that somebody else cut off it meanwhile. */
const removeAndSplit: Rule<'remove-paragraphs-after', 'split'> = (x, y, xFirst) => {
  const [kind, remove] = x
  const [, split] = y
  if (!removes(x, split.id)) return shifted(x, y, xFirst)
  const { to } = shiftOf(y)!
  const [, { paragraphs }] = withChanges(x, y) as OpOf<'remove-paragraphs-after'>
  const index = remove.mapOnly ? -1 : paragraphs.findIndex(({ id }) => id === to!.after)
  if (index >= 0)
    return [[[kind, { ...remove, paragraphs: paragraphs.toSpliced(index + 1, 0, split.secondParagraph) }]], []]
  const tail: ParagraphOp = [kind, { orderPath: to!.path, after: to!.after, paragraphs: [split.secondParagraph] }]
  return [[tail, [kind, { ...remove, paragraphs }]], []]
}

/** Who removes one of two paragraphs that somebody joined meanwhile removes its text and nothing of the other. */
const removeAndMerge: Rule<'remove-paragraphs-after', 'merge'> = (x, y, xFirst) => {
  const [, { target, secondParagraph }] = y
  const [removed, [merged = y] = []] = shifted(x, y, xFirst)
  const isTargetGone = removes(x, target)
  const isSecondGone = removes(x, secondParagraph.id)
  if (!isTargetGone && !isSecondGone) return [removed, [merged]]
  if (!isTargetGone) {
    const text = deleteOps(joinAt(y[1]), textOf(secondParagraph))
    return [[...removed, ...changeContent(target, text)], []]
  }
  const joined = removed.map((op) => withChanges(op, ['change-content', { id: target, textOps: y[1].joinOps }]))
  if (isSecondGone) return [joined, []]
  const { path, after } = shiftOf(merged)!.from!
  return [[...joined, ['insert-paragraphs-after', { orderPath: path, after, paragraphs: [secondParagraph] }]], []]
}

/** Two splits of one paragraph: the earlier cut ends where the later one begins. */
function splitTwice(early: ParagraphOps['split'], late: ParagraphOps['split']): Rewritten {
  const between = cutAt(late) - cutAt(early)
  const middle = splitRichText(textOf(early.secondParagraph), between)[0]
  const { id } = early.secondParagraph
  const isNextTo = standsBehind(early.id, early.newAfter) === standsBehind(late.id, late.newAfter)
  const next = isNextTo ? { ...late, id, newAfter: undefined } : withSplitId(late, id)
  return [[splitAt(early, cutAt(early), middle)], [splitAt(next, between, textOf(late.secondParagraph))]]
}

/** Both sides bring the same paragraph back by the same cut: it stands where the second has it and as it has it. */
function splitAlike(first: OpOf<'split'>, second: OpOf<'split'>): Rewritten {
  const from = shiftOf(first)!.to!
  const to = shiftOf(second)!.to!
  const { secondParagraph } = second[1]
  const ids = [secondParagraph.id]
  const moved = equal(from, to) ? [] : [withShift(['paragraphs/move', { ids }], { ids, from, to })]
  return [[], [...moved, ...fieldChanges(first[1].secondParagraph, secondParagraph)]]
}

const splitAndSplit: Rule<'split', 'split'> = (x, y, xFirst) => {
  const [, a] = x
  const [, b] = y
  const distance = cutAt(a) - cutAt(b)
  if (a.secondParagraph.id === b.secondParagraph.id)
    return a.id !== b.id || distance !== 0
      ? firstYields(x, y, xFirst)
      : xFirst
        ? splitAlike(x, y)
        : swap(splitAlike(y, x))
  if (a.id !== b.id) return shifted(x, y, xFirst)
  // At one offset one new paragraph is enough: it gets what was typed into the other.
  if (distance === 0) return firstYields(x, y, xFirst)
  return distance < 0 ? splitTwice(a, b) : swap(splitTwice(b, a))
}

const splitAndMerge: Rule<'split', 'merge'> = (x, y, xFirst) => {
  const [forX, forY] = shifted(x, y, xFirst)
  const [, split] = forX[0] as OpOf<'split'>
  const [, merge] = forY[0] as OpOf<'merge'>
  const { target, secondParagraph } = merge
  const joined = joinAt(merge)
  const tail = textOf(split.secondParagraph)
  if (split.id === target) {
    const all = joinRichTexts('', [tail, textOf(secondParagraph)])
    return [
      [splitAt(split, cutAt(split), all)],
      [mergeAt(withTarget(merge, split.secondParagraph.id), tail.text.length)],
    ]
  }
  if (split.id !== secondParagraph.id) return [forX, forY]
  const head = splitRichText(textOf(secondParagraph), cutAt(split))[0]
  return [
    [splitAt(withSplitId(split, target), joined + cutAt(split), tail)],
    [mergeAt(merge, joined, { ...secondParagraph, content: head })],
  ]
}

/** The target of `inner` is merged away by `outer`: its text and what is joined to it end in the same paragraph. */
function mergeInChain(inner: ParagraphOps['merge'], outer: ParagraphOps['merge']): Rewritten {
  const longer = joinRichTexts('', [outer.secondParagraph.content, inner.secondParagraph.content])
  return [
    [mergeAt(withTarget(inner, outer.target), joinAt(outer) + joinAt(inner))],
    [mergeAt(outer, joinAt(outer), { ...outer.secondParagraph, content: longer })],
  ]
}

const mergeAndMerge: Rule<'merge', 'merge'> = (x, y, xFirst) => {
  const [a, b] = [x[1], y[1]]
  const sameTarget = a.target === b.target
  const sameSecond = a.secondParagraph.id === b.secondParagraph.id
  const intoSecond = a.target === b.secondParagraph.id
  const intoFirst = b.target === a.secondParagraph.id
  if (sameTarget && sameSecond) return [[], []]
  if (sameTarget || sameSecond || (intoSecond && intoFirst)) return firstYields(x, y, xFirst)
  const [forX, forY] = shifted(x, y, xFirst)
  const [, nextA] = forX[0] as OpOf<'merge'>
  const [, nextB] = forY[0] as OpOf<'merge'>
  if (intoSecond) return mergeInChain(nextA, nextB)
  return intoFirst ? swap(mergeInChain(nextB, nextA)) : [forX, forY]
}

const apart = (x: ParagraphOp, y: ParagraphOp): Rewritten => [[x], [y]]

/** The kinds in the order in which a rule takes them. */
const kinds = [
  'change-content',
  'set-fields',
  'insert-paragraphs-after',
  'remove-paragraphs-after',
  'paragraphs/move',
  'split',
  'merge',
] as const satisfies OpKind[]

type Rules = { [X in OpKind]?: { [Y in OpKind]?: Rule<X, Y> } }

const rules: Rules = {
  'change-content': {
    'change-content': changeAndChange,
    'set-fields': changeAndSet,
    'insert-paragraphs-after': apart,
    'remove-paragraphs-after': changeAndRemove,
    'paragraphs/move': apart,
    split: changeAndSplit,
    merge: changeAndMerge,
  },
  'set-fields': {
    'set-fields': setAndSet,
    'insert-paragraphs-after': setAndShift,
    'remove-paragraphs-after': setAndRemove,
    'paragraphs/move': setAndShift,
    split: setAndSplit,
    merge: setAndMerge,
  },
  'insert-paragraphs-after': {
    'insert-paragraphs-after': insertAndInsert,
    'remove-paragraphs-after': insertAndRemove,
    'paragraphs/move': shifted,
    split: insertAndSplit,
    merge: shifted,
  },
  'remove-paragraphs-after': {
    'remove-paragraphs-after': removeAndRemove,
    'paragraphs/move': shifted,
    split: removeAndSplit,
    merge: removeAndMerge,
  },
  'paragraphs/move': { 'paragraphs/move': moveAndMove, split: shifted, merge: shifted },
  split: { split: splitAndSplit, merge: splitAndMerge },
  merge: { merge: mergeAndMerge },
}

/**
 * Two operations made on the same document, each rewritten to follow the other. Whichever is applied first, both ways
 * end in the same document.
 */
export function transformPair(first: ParagraphOp, second: ParagraphOp): Rewritten {
  const isInOrder = kinds.indexOf(first[0]) <= kinds.indexOf(second[0])
  const [x, y] = isInOrder ? [first, second] : [second, first]
  const rule = rules[x[0]]?.[y[0]] as (x: ParagraphOp, y: ParagraphOp, xFirst: boolean) => Rewritten
  const rewritten = rule(x, y, isInOrder)
  return isInOrder ? rewritten : swap(rewritten)
}
