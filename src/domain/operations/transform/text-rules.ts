/*
 * Rewrites a text edit against another text edit, or against a split, merge, removal or insertion
 * of paragraphs. The edit follows its text: a split divides it between two paragraphs, a merge
 * shifts it into the target, and a removal sends it along the `goesOn` moves. The other operation
 * is renewed in turn, because it carries texts and positions that the edit changes. `editsOfParts`
 * does the arithmetic for moved pieces of text.
 */
import { defaultField } from '../places'
import { applyTextOps, insertsText, isDelete, isInsert, shiftTextOps, splitTextOps } from '../text-ops'
import type { InsertTextOp, OpOf, ParagraphOp, ParagraphOps, TextMove, TextOp } from '../types'
import { carries, withChanges } from './carried'
import { changeText, cutAt, isContent, joinAt, mergeAt, splitAt, textOf } from './joints'
import type { Rule } from './rule'
import { mayStay, removedWith, staying } from './staying'
import { transformTextOps } from './text'

/**
 * The net change in length: inserting five characters and deleting two gives 3, and formatting
 * counts as 0.
 */
const growth = (ops: readonly TextOp[]) =>
  ops.reduce((sum, op) => sum + (isInsert(op) ? op.insert.length : isDelete(op) ? -op.delete.length : 0), 0)

/** Two who open a document at once may repair it alike, and each may bring the same text back or in for a reason of their own. */
const areRepairs = (...changes: readonly ParagraphOps['change-content'][]) =>
  changes.every(({ repair }) => repair !== undefined)

export const changeAndChange: Rule<'change-content', 'change-content'> = (x, y, xFirst) => {
  const [, a] = x
  const [, b] = y
  if (a.id !== b.id || (a.field ?? defaultField) !== (b.field ?? defaultField)) return [[x], [y]]
  // `transformTextOps` puts the second list's text in front at equal places, so the order of its
  // arguments decides who wins. The results are then turned back to `x` and `y`.
  const [first, second] = xFirst ? [a, b] : [b, a]
  const rewritten = transformTextOps(first.textOps, second.textOps, areRepairs(first, second))
  const [forX, forY] = xFirst ? rewritten : [rewritten[1], rewritten[0]]
  return [changeText(x, forX), changeText(y, forY)]
}

export const changeAndSplit: Rule<'change-content', 'split'> = (x, y) => {
  const [, change] = x
  const [, split] = y
  if (change.id !== split.id || !isContent(change.field)) return [[x], [y]]
  const { before, after, offset } = splitTextOps(change.textOps, cutAt(split))
  // `after` counts from the start of the second paragraph. The same edits go into the text that
  // the split carries and, as operations, to that paragraph's id.
  const tail = applyTextOps(textOf(split.secondParagraph), after)
  return [[...changeText(x, before), ...changeText(x, after, split.secondParagraph.id)], [splitAt(split, offset, tail)]]
}

export const changeAndMerge: Rule<'change-content', 'merge'> = (x, y) => {
  const [, change] = x
  const [, merge] = y
  const joined = joinAt(merge)
  if (change.id === merge.secondParagraph.id) {
    // With the join at 10, an edit at 3 of the second paragraph lands at 13 of the target. An edit
    // of another field has no place there and is dropped; the merge keeps it in its renewed copy
    // of the paragraph.
    const moved = isContent(change.field) ? changeText(x, shiftTextOps(change.textOps, joined), merge.target) : []
    const [, { secondParagraph }] = withChanges(y, x) as OpOf<'merge'>
    return [moved, [mergeAt(merge, joined, secondParagraph)]]
  }
  if (change.id !== merge.target || !isContent(change.field)) return [[x], [y]]
  // The target's text stands before the join, so its growth moves the join: from 10 to 13 after
  // four characters typed and one deleted.
  return [[x], [mergeAt(merge, joined + growth(change.textOps))]]
}

/** Only two columns have lines of their own; elsewhere a line feed is a blank. */
const inOneLine = (op: InsertTextOp): InsertTextOp => ({ ...op, insert: op.insert.replaceAll('\n', ' ') })

/** What edits of a text do to each part of it that goes on somewhere, and where the parts are then. */
function editsOfParts(textOps: readonly TextOp[], moves: readonly TextMove[]) {
  // Each edit counts in the text that the earlier ones left, so `start` and `length` are kept up
  // to date after every one. A move without a length reaches to the end, however long the text
  // gets.
  const parts = moves.map((move) => {
    const { start = 0, length = Number.POSITIVE_INFINITY } = move
    return { move, start, length, edits: [] as TextOp[] }
  })
  for (const op of textOps) {
    if (isInsert(op)) {
      // The last part that starts at or before the place takes the text, which relies on moves
      // sorted by start; at a border that is the later part. Text typed in a gap is drawn to the
      // end of the part before it: with parts at 0 to 5 and from 8, typing at 6 lands at 5 of the
      // first.
      const own = parts.findLast(({ start }) => start <= op.pos) ?? parts[0]!
      const pos = Math.max(0, Math.min(op.pos - own.start, own.length))
      own.edits.push({ ...inOneLine(op), pos })
      own.length += op.insert.length
      for (const part of parts) if (part.start > own.start) part.start += op.insert.length
      continue
    }
    const end = op.pos + (isDelete(op) ? op.delete.length : op.retain)
    for (const part of parts) {
      // Only the overlap with a part counts. For a part from 5 to 15 and a delete of four
      // characters at 3, two are cut at its position 0, its length falls to 8 and its start to 3.
      // `pos` has to be taken before the start moves.
      const [from, to] = [Math.max(op.pos, part.start), Math.min(end, part.start + part.length)]
      const pos = from - part.start
      if (from < to && isDelete(op)) {
        part.edits.push({ ...op, pos, delete: op.delete.slice(from - op.pos, to - op.pos) })
        part.length -= to - from
      } else if (from < to) part.edits.push({ ...op, pos, retain: to - from } as TextOp)
      if (isDelete(op) && part.start > op.pos) part.start -= Math.min(end, part.start) - op.pos
    }
  }
  return parts
}

/** A removed paragraph stays where somebody writes in it, unless its text goes on elsewhere. */
export const changeAndRemove: Rule<'change-content', 'remove-paragraphs-after'> = (x, y) => {
  const [kind, { id, field = defaultField, textOps }] = x
  const gone = removedWith(y, id)
  if (gone === undefined) return [[x], [y]]
  const [, remove] = withChanges(y, x) as typeof y
  const isOwn = (move: TextMove) => move.id === id && move.field === field
  const moves = remove.goesOn?.filter(isOwn) ?? []
  // Only typed words keep a paragraph, not deletes or formatting. `back` has to come before `x`,
  // which needs the paragraph to be there again.
  if (moves.length === 0 && insertsText(x) && mayStay(y, gone)) {
    const { back, rest } = staying(y, gone)
    return [[...back, x], rest]
  }
  if (gone !== id) return [[x], [y]]
  // With nowhere for the text to go the edit vanishes, but the removal carries the paragraph as
  // edited.
  if (moves.length === 0) return [[], [[y[0], remove]]]
  const parts = editsOfParts(textOps, moves)
  // Pieces further behind in the same field are pushed along: if one that lands at 0 grows by 3,
  // the next moves from 5 to 8. This holds for moves from other paragraphs, too.
  const grown = (other: TextMove) =>
    parts.reduce(
      (sum, { move, edits }) =>
        other.toId === move.toId && other.toField === move.toField && other.toPos > move.toPos
          ? sum + growth(edits)
          : sum,
      other.toPos,
    )
  const goesOn = remove.goesOn?.map((other) => {
    // A move of some other text isn't in `moves`, so the index is -1 and it keeps its own range.
    const { start, length } = parts[moves.indexOf(other)] ?? other
    return { ...other, toPos: grown(other), ...(other.length !== undefined && { start, length }) }
  })
  return [
    parts
      .filter(({ edits }) => edits.length > 0)
      .map(
        ({ move: { toId, toField, toPos }, edits }): ParagraphOp => [
          kind,
          { ...x[1], id: toId, field: toField, textOps: shiftTextOps(edits, toPos) },
        ],
      ),
    [[y[0], { ...remove, goesOn }]],
  ]
}

/** Text that went on in a paragraph before that was there is in it from its start. */
export const changeAndInsert: Rule<'change-content', 'insert-paragraphs-after'> = (x, y) => {
  const [, { id, field = defaultField, textOps }] = x
  if (!carries(y, id)) return [[x], [y]]
  const [kind, insert] = withChanges(y, x) as typeof y
  // A move without a length means the whole text and needs no new range.
  const moves = insert.goesOn?.filter((move) => move.id === id && move.field === field && move.length !== undefined)
  if (!moves?.length) return [[x], [[kind, insert]]]
  // Only the new ranges are used here, not the edits of the parts: `x` itself goes on unchanged.
  const parts = editsOfParts(textOps, moves)
  const goesOn = insert.goesOn!.map((move) => {
    const { start, length } = parts[moves.indexOf(move)] ?? move
    return move.length === undefined ? move : { ...move, start, length }
  })
  return [[x], [[kind, { ...insert, goesOn }]]]
}
