import { subRichText } from '#domain/document/rich-text'
import type { RichText } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { blockOrder, containerOf, samePath } from '../places'
import { deleteOps } from '../text-ops'
import type { OpOf, ParagraphOp, TextMove } from '../types'
import { removes, withCarried, withChanges } from './carried'
import { movesClash, type Shift, transformShifts } from './orders'
import { decidesLast, firstYields, type Rewritten, type Rule, swap, yields } from './rule'
import { shiftOf, withShift } from './shift-of'
import { fieldChanges, mayStay, staying } from './staying'

/** Whether an operation moves something from elsewhere into a paragraph that the other one removes. */
function movesIntoRemoved(op: ParagraphOp, remove: ParagraphOp): boolean {
  if (op[0] !== 'paragraphs/move') return false
  const { from, to } = shiftOf(op)!
  return removes(remove, containerOf(to!.path)) && !removes(remove, containerOf(from!.path))
}

/** Any two operations that change orders, where nothing else binds them. */
export function shifted(x: ParagraphOp, y: ParagraphOp, xFirst: boolean): Rewritten {
  // What was moved into something that is removed meanwhile stays where it was.
  if (movesIntoRemoved(x, y)) return yields(x, y)
  if (movesIntoRemoved(y, x)) return swap(yields(y, x))
  const a = shiftOf(x)
  const b = shiftOf(y)
  const rewrite = (op: ParagraphOp, shifts: readonly Shift[], by: ParagraphOp) =>
    shifts.map((shift) => withCarried(withShift(op, shift), by))
  if (!a || !b) return [[withCarried(x, y)], [withCarried(y, x)]]
  const [forX, forY] = transformShifts(a, b, xFirst)
  return [rewrite(x, forX, y), rewrite(y, forY, x)]
}

export const moveAndMove: Rule<'paragraphs/move', 'paragraphs/move'> = (x, y, xFirst) => {
  const xYields = !decidesLast(x, y, xFirst)
  return movesClash(shiftOf(x)!, shiftOf(y)!) ? firstYields(x, y, xYields) : shifted(x, y, xYields)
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
  const others: ParagraphOp[] = fresh.length > 0 ? [[kind, { ...first, paragraphs: fresh }]] : []
  const rest = others.flatMap((op) => shifted(op, b, true)[0])
  // The first put its copies into a container that was gone, and that the second brings back without them.
  const isLost = b[1].paragraphs.some(({ id }) => id === containerOf(from))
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
    const inserted = { ...b[1], after: target, paragraphs: [paragraph] }
    if (!copy) return [others.reduce(withCarried, [kind, inserted])]
    const move = { ids: [id], fromPath: from, fromAfter: before, toPath: to, toAfter: target }
    return [
      isLost ? [kind, { ...inserted, orderOnly: true }] : ['paragraphs/move', move],
      ...fieldChanges(copy, paragraph),
    ]
  })
  return [rest, ops]
}

type Insertion = OpOf<'insert-paragraphs-after'>

/** Takes out of the second's new paragraphs what the first has put into others: both took it from the same place. */
function takenTwice([, { goesOn: taken = [] }]: Insertion, [, { goesOn = [], paragraphs }]: Insertion): ParagraphOp[] {
  const isTaken = ({ toId, toField }: TextMove) => taken.some((own) => own.toId === toId && own.toField === toField)
  const doubled = goesOn.filter(isTaken).toSorted((a, b) => (b.start ?? 0) - (a.start ?? 0))
  return doubled.flatMap(({ id, field, start = 0, length }): ParagraphOp[] => {
    const content = paragraphs.find((paragraph) => paragraph.id === id)?.[field] as RichText | undefined
    // With a line goes its end.
    const text = content && subRichText(content, start, length === undefined ? content.text.length : length + 1)
    // Letter by letter: what was typed between them stays.
    const textOps = Array.from({ length: text?.text.length ?? 0 }, (_, at) =>
      deleteOps(start, subRichText(text!, at, 1)),
    )
    return textOps.length > 0 ? [['change-content', { id, field, textOps: textOps.flat() }]] : []
  })
}

/** Two new blocks, neither of which the other side has. */
function insertedBeside(first: Insertion, second: Insertion): Rewritten {
  const [forFirst, forSecond] = shifted(first, second, true)
  const taken = takenTwice(first, second)
  return taken.length === 0
    ? [forFirst, forSecond]
    : [[...forFirst, ...taken], forSecond.map((op) => taken.reduce(withChanges, op))]
}

export const insertAndInsert: Rule<'insert-paragraphs-after', 'insert-paragraphs-after'> = (x, y, xFirst) => {
  const isTwice = x[1].paragraphs.some(({ id }) => y[1].paragraphs.some((other) => other.id === id))
  if (!isTwice) return xFirst ? insertedBeside(x, y) : swap(insertedBeside(y, x))
  if (x[1].mapOnly || y[1].mapOnly) return firstYields(x, y, xFirst)
  return xFirst ? insertedTwice(x, y) : swap(insertedTwice(y, x))
}

/**
 * An id put into an order while its paragraph is removed for good must not stay there alone. What gets a new paragraph
 * isn't removed.
 */
export function insertAndRemove(x: OpOf<'insert-paragraphs-after'>, y: ParagraphOp, xFirst: boolean): Rewritten {
  if (x[1].orderOnly && x[1].paragraphs.some(({ id }) => removes(y, id))) return yields(x, y)
  const container = containerOf(blockOrder(x[1]))
  if (container === undefined || x[1].orderOnly || x[1].mapOnly || !mayStay(y, container)) return shifted(x, y, xFirst)
  const { back, rest } = staying(y, container)
  return [[...back, x], rest]
}

type Removal = OpOf<'remove-paragraphs-after'>

/** What is left to remove of paragraphs that stand in no order. */
function restOf([kind, params]: Removal, done: Removal): ParagraphOp[] {
  const paragraphs = params.paragraphs.filter(({ id }) => !removes(done, id))
  return paragraphs.length > 0 ? [[kind, { ...params, paragraphs }]] : []
}

/** Ids that one side only took out of an order while the other removed their paragraphs leave the map as well. */
export const removeAndRemove: Rule<'remove-paragraphs-after', 'remove-paragraphs-after'> = (x, y, xFirst) => {
  if (x[1].mapOnly && y[1].mapOnly) return [restOf(x, y), restOf(y, x)]
  const [forX, forY] = shifted(x, y, xFirst)
  const fromMap = (op: Removal, done: Removal): ParagraphOp[] => {
    const isOut = (id: Id) => done[1].orderOnly && done[1].paragraphs.some((paragraph) => paragraph.id === id)
    const paragraphs = op[1].orderOnly ? [] : op[1].paragraphs.filter(({ id }) => isOut(id))
    return paragraphs.length > 0 ? [[op[0], { ...op[1], after: undefined, paragraphs, mapOnly: true }]] : []
  }
  return [
    [...forX, ...fromMap(x, y)],
    [...forY, ...fromMap(y, x)],
  ]
}
