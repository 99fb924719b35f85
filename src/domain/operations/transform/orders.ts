import type { OrderPath } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { containerOf, samePath } from '../places'
import { transformLists } from './lists'

/** A place in an order: right behind an id, or at the front. */
export interface Place {
  path: OrderPath
  after: Id | undefined
}

/**
 * What an operation does to the orders: a block of ids that stand together leaves a place, enters one, or both. An
 * exact shift names the id right before the block, and never moves a block to where it stands.
 */
export interface Shift {
  ids: readonly Id[]
  from?: Place
  to?: Place
  /** Paragraphs that enter with others inside. They never stand in another one: two put into each other would be nowhere. */
  holdOthers?: boolean
  /** The rest of the text before it: nothing new comes between the two. */
  followsText?: boolean
}

const samePlace = (a: Place, b: Place) => a.after === b.after && samePath(a.path, b.path)

const behind = (place: Place, ids: readonly Id[]): Place => ({ path: place.path, after: ids.at(-1) })

const includes = (ids: readonly Id[], id: Id | undefined) => id !== undefined && ids.includes(id)

const isMove = ({ from, to }: Shift) => from !== undefined && to !== undefined

const without = (ids: readonly Id[], others: readonly Id[]) => ids.filter((id) => !others.includes(id))

/** What stands right before a block now that `done` has happened. */
function startOver(from: Place, done: Shift): Place {
  const start = done.from && includes(done.ids, from.after) ? done.from : from
  return done.to && samePlace(done.to, start) ? behind(start, done.ids) : start
}

/** Whether what enters an order may follow the paragraphs there that a move takes elsewhere. */
const mayFollow = (entering: Shift, { to }: Shift) =>
  to !== undefined && !(entering.holdOthers && containerOf(to.path) !== undefined)

/** Where a block goes now that `done` has happened. */
function targetOver(x: Shift, to: Place, done: Shift, xFirst: boolean): Place {
  if (done.from && includes(done.ids, to.after)) {
    // New paragraphs follow the text that they continue. A moved block was put between two others: it stays there.
    const staysBehind = !mayFollow(x, done) || (isMove(x) && to.after === done.ids.at(-1))
    return staysBehind ? done.from : { path: done.to!.path, after: to.after }
  }
  if (!done.to || !samePlace(done.to, to)) return to
  if (x.followsText !== done.followsText) return x.followsText ? to : behind(to, done.ids)
  const stays = isMove(x) === isMove(done) ? !xFirst : isMove(done)
  return stays ? to : behind(to, done.ids)
}

/** Where `done` put its ids into a block: how many of the block's own stand before them. Nothing if it didn't. */
function cutBy(shift: Shift, done: Shift): number | undefined {
  if (!shift.from || !done.to || !samePath(shift.from.path, done.to.path)) return undefined
  const index = done.to.after === undefined ? -1 : shift.ids.indexOf(done.to.after)
  if (index < 0) return undefined
  const isLast = index === shift.ids.length - 1
  return isLast && !(isMove(shift) && !done.from) ? undefined : index + 1
}

/** A shift rewritten to follow another one that has no id in common with it. */
function shiftOver(x: Shift, done: Shift, xFirst: boolean): Shift[] {
  const { ids } = x
  const from = x.from && startOver(x.from, done)
  const cut = cutBy(x, done)
  if (!x.to) {
    if (cut === undefined) return [{ ids, from }]
    return [
      { ids: ids.slice(0, cut), from },
      { ids: ids.slice(cut), from: behind(from!, done.ids) },
    ]
  }
  const to = targetOver(x, x.to, done, xFirst)
  if (from && (samePlace(from, to) || ids.includes(to.after!))) return []
  if (cut === undefined) return [{ ids, from, to }]
  if (mayFollow(done, x)) return [{ ids: ids.toSpliced(cut, 0, ...done.ids), from, to }]
  const [head, tail] = [ids.slice(0, cut), ids.slice(cut)]
  const rest = { ids: tail, from: behind(from!, done.ids), to: behind(to, head) }
  return [{ ids: head, from, to }, ...(tail.length > 0 ? [rest] : [])]
}

/** A removal rewritten to follow a move that took all of its ids along. */
function removeMoved({ ids }: Shift, moved: Shift): Shift {
  const index = moved.ids.indexOf(ids[0]!)
  return { ids, from: index === 0 ? moved.to : { path: moved.to!.path, after: moved.ids[index - 1] } }
}

function transformRemoveAndMove(remove: Shift, move: Shift, xFirst: boolean): [removes: Shift[], moves: Shift[]] {
  const shared = remove.ids.filter((id) => move.ids.includes(id))
  const others = without(remove.ids, shared)
  if (others.length === 0) {
    const left = without(move.ids, shared)
    return [[removeMoved(remove, move)], left.length > 0 ? [{ ...move, ids: left }] : []]
  }
  const index = remove.ids.indexOf(shared[0]!)
  const from = index === 0 ? remove.from! : { path: remove.from!.path, after: remove.ids[index - 1] }
  const parts: Shift[] = [
    { ids: shared, from },
    { ids: others, from: remove.from },
  ]
  const [removes, moves] = transformLists(parts, [move], (x, y) => transformShifts(x, y, xFirst))
  return [[...removes], [...moves]]
}

const removeOver = ({ ids, from }: Shift, done: Shift): Shift[] => {
  const left = without(ids, done.ids)
  return left.length > 0 ? [{ ids: left, from: startOver(from!, done) }] : []
}

/** A move as several, one for each run of ids that are or aren't among the others. */
function runsOf({ ids, from, to }: Shift, others: readonly Id[]): Shift[] {
  const runs: Id[][] = []
  for (const id of ids) {
    const last = runs.at(-1)
    if (last && others.includes(last[0]!) === others.includes(id)) last.push(id)
    else runs.push([id])
  }
  return runs.map((run, index) => ({ ids: run, from, to: index === 0 ? to : behind(to!, runs[index - 1]!) }))
}

/** Of two moves of the same paragraphs the later one stands. What only one of them moves goes with that one. */
function transformMoves(x: Shift, y: Shift, xFirst: boolean): [Shift[], Shift[]] {
  if (samePath(x.ids, y.ids)) {
    if (samePlace(x.to!, y.to!)) return [[], []]
    return xFirst ? [[], [{ ...y, from: x.to }]] : [[{ ...x, from: y.to }], []]
  }
  const [forX, forY] = transformLists(runsOf(x, y.ids), runsOf(y, x.ids), (one, other) =>
    transformShifts(one, other, xFirst),
  )
  return [[...forX], [...forY]]
}

/** Two moves that can't both stand: each aims into the other's block, or into a paragraph that the other moves. */
export function movesClash(a: Shift, b: Shift): boolean {
  const aimsInto = (move: Shift, other: Shift) => includes(other.ids, move.to!.after)
  const aimsBehind = (move: Shift, other: Shift) => other.ids.at(-1) === move.to!.after
  const aimsInside = (move: Shift, other: Shift) => other.ids.some((id) => move.to!.path.includes(id))
  if (aimsInside(a, b) || aimsInside(b, a))
    return (aimsInside(a, b) || aimsInto(a, b)) && (aimsInside(b, a) || aimsInto(b, a))
  return aimsInto(a, b) && aimsInto(b, a) && !(aimsBehind(a, b) && aimsBehind(b, a))
}

/** Two shifts made on the same orders, each rewritten to follow the other. Moves that clash are not for here. */
export function transformShifts(x: Shift, y: Shift, xFirst: boolean): [Shift[], Shift[]] {
  if (x.ids.some((id) => y.ids.includes(id))) {
    if (isMove(x) && !y.to) return transformRemoveAndMove(y, x, !xFirst).toReversed() as [Shift[], Shift[]]
    if (isMove(y) && !x.to) return transformRemoveAndMove(x, y, xFirst)
    if (!x.to && !y.to) return [removeOver(x, y), removeOver(y, x)]
    if (isMove(x) && isMove(y)) return transformMoves(x, y, xFirst)
  }
  return [shiftOver(x, y, xFirst), shiftOver(y, x, !xFirst)]
}
