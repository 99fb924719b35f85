import { joinRichTexts, splitRichText } from '#domain/document/rich-text'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { invertOp } from '../invert'
import { containerOf, neighbourOf } from '../places'
import { deleteOps, insertOps } from '../text-ops'
import type { OpOf, ParagraphOp, ParagraphOps } from '../types'
import { carries, removes, withChanges } from './carried'
import { setAndMerge } from './field-rules'
import { changeContent, cutAt, joinAt, mergeAt, splitAt, textOf, withSplitId, withTarget } from './joints'
import { transformLists } from './lists'
import { shifted } from './order-rules'
import { firstYields, type Rewritten, type Rule, swap } from './rule'
import { shiftOf, withShift } from './shift-of'
import { fieldChanges, mayStay, staying } from './staying'

type Removal = OpOf<'remove-paragraphs-after'>

/**
 * Paragraphs that somebody removes stay where somebody else cuts or joins them, as they do where somebody writes: gone with
 * the rest, a part of the text could come back by itself, and once more with the whole.
 */
function staysFor(x: Removal, y: ParagraphOp, ids: readonly Id[], xFirst: boolean): Rewritten {
  let rest: readonly ParagraphOp[] = [x]
  const back = ids.flatMap((id): ParagraphOp[] => {
    const index = rest.findIndex((op) => removes(op, id))
    const one = staying(rest[index] as Removal, id)
    rest = rest.toSpliced(index, 1, ...one.rest)
    return one.back
  })
  const [others, joint] = transformLists(rest, [y], (a, b) =>
    a[0] === 'set-fields' && b[0] === 'merge' ? setAndMerge(a, b, xFirst) : shifted(a, b, xFirst),
  )
  return [others, [...back, ...joint]]
}

export const removeAndSplit: Rule<'remove-paragraphs-after', 'split'> = (x, y, xFirst) => {
  const [kind, remove] = x
  const [, split] = y
  const { to } = shiftOf(y)!
  const needed = removes(x, split.id) ? split.id : containerOf(to!.path)
  if (needed !== undefined && mayStay(x, needed)) return staysFor(x, y, [needed], xFirst)
  if (!removes(x, split.id)) return shifted(x, y, xFirst)
  const [, { paragraphs }] = withChanges(x, y) as OpOf<'remove-paragraphs-after'>
  const index = remove.mapOnly ? -1 : paragraphs.findIndex(({ id }) => id === to!.after)
  if (index >= 0)
    return [[[kind, { ...remove, paragraphs: paragraphs.toSpliced(index + 1, 0, split.secondParagraph) }]], []]
  const tail: ParagraphOp = [kind, { orderPath: to!.path, after: to!.after, paragraphs: [split.secondParagraph] }]
  return [[tail, [kind, { ...remove, paragraphs }]], []]
}

/**
 * Who removes one of two paragraphs that somebody joined meanwhile removes its text and nothing of the other. The other
 * comes back by a cut, not as a copy: so its text is there once, whoever else brings it back.
 */
export const removeAndMerge: Rule<'remove-paragraphs-after', 'merge'> = (x, y, xFirst) => {
  const [, { target, secondParagraph }] = y
  const isTargetGone = removes(x, target)
  const isSecondGone = removes(x, secondParagraph.id)
  if (isTargetGone && !isSecondGone) return [[invertOp(y), x], []]
  if (isTargetGone && mayStay(x, target)) return staysFor(x, y, [target, secondParagraph.id], xFirst)
  const [removed, merged] = shifted(x, y, xFirst)
  if (!isSecondGone) return [removed, merged]
  if (isTargetGone)
    return [removed.map((op) => withChanges(op, ['change-content', { id: target, textOps: y[1].joinOps }])), []]
  return [[...removed, ...changeContent(target, deleteOps(joinAt(y[1]), textOf(secondParagraph)))], []]
}

/** Two splits of one paragraph: the earlier cut ends where the later one begins. */
function splitTwice(early: ParagraphOps['split'], late: ParagraphOps['split']): Rewritten {
  const between = cutAt(late) - cutAt(early)
  const middle = splitRichText(textOf(early.secondParagraph), between)[0]
  const { id } = early.secondParagraph
  const isNextTo = equal(shiftOf(['split', early])?.to, shiftOf(['split', late])?.to)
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

export const splitAndSplit: Rule<'split', 'split'> = (x, y, xFirst) => {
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

/**
 * A paragraph that both sides bring back, the first by an insert, the second by a cut, is there once, where the second
 * has it. The first's copy is joined to the text that is cut, not removed: somebody may have typed into it since.
 */
function broughtBackTwice(insert: OpOf<'insert-paragraphs-after'>, split: ParagraphOps['split']): Rewritten {
  const [kind, { paragraphs }] = insert
  const { id, secondParagraph } = split
  const index = paragraphs.findIndex((paragraph) => paragraph.id === secondParagraph.id)
  const copy = paragraphs[index]!
  const { path, after } = shiftOf(insert)!.to!
  const others: ParagraphOp = [kind, { ...insert[1], paragraphs: paragraphs.toSpliced(index, 1) }]
  const [forOthers, [cut]] = paragraphs.length > 1 ? shifted(others, ['split', split], true) : [[], [['split', split]]]
  const tail = textOf(secondParagraph)
  const place = { parentOrder: path, secondAfter: neighbourOf(id, paragraphs[index - 1]?.id ?? after) }
  const joined = mergeAt({ target: id, secondParagraph: copy, joinOps: [], ...place }, cutAt(split) + tail.text.length)
  return [
    [...forOthers, ...changeContent(copy.id, insertOps(tail.text.length, textOf(copy)))],
    [joined, splitAt((cut as OpOf<'split'>)[1], cutAt(split), joinRichTexts('', [tail, textOf(copy)]))],
  ]
}

export const insertAndSplit: Rule<'insert-paragraphs-after', 'split'> = (x, y, xFirst) => {
  if (!carries(x, y[1].secondParagraph.id)) return shifted(x, y, xFirst)
  return xFirst && !x[1].mapOnly ? broughtBackTwice(x, y[1]) : firstYields(x, y, xFirst)
}

export const splitAndMerge: Rule<'split', 'merge'> = (x, y, xFirst) => {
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

export const mergeAndMerge: Rule<'merge', 'merge'> = (x, y, xFirst) => {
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
