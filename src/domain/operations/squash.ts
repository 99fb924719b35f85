import { equal } from '#domain/equal'
import { defaultField } from './places'
import { isDelete, isInsert } from './text-ops'
import type { ParagraphOp, TextOp } from './types'

const sameMarks = (a: TextOp, b: TextOp) => equal(a.attrs ?? {}, b.attrs ?? {})

/** Two edits of a text in a row as one, or none where they cancel out; nothing where they stay apart. */
function squashTextOps(a: TextOp, b: TextOp): TextOp[] | undefined {
  if (isInsert(a)) {
    const end = a.pos + a.insert.length
    if (isInsert(b) && b.pos === end && sameMarks(a, b)) return [{ ...a, insert: a.insert + b.insert }]
    if (isDelete(b) && b.delete.length === 1 && b.pos === end - 1)
      return a.insert.length === 1 ? [] : [{ ...a, insert: a.insert.slice(0, -1) }]
  }
  if (isDelete(a) && isDelete(b) && sameMarks(a, b)) {
    if (a.pos === b.pos + b.delete.length) return [{ ...b, delete: b.delete + a.delete }]
    if (a.pos === b.pos) return [{ ...a, delete: a.delete + b.delete }]
  }
  return undefined
}

/** Two lists of edits of one text in a row as one, as short as it can be. */
export function joinTextOps(a: readonly TextOp[], b: readonly TextOp[]): readonly TextOp[] {
  const [last, first] = [a.at(-1), b[0]]
  const joined = last && first && squashTextOps(last, first)
  return joined ? [...a.slice(0, -1), ...joined, ...b.slice(1)] : [...a, ...b]
}

/** Two operations in a row: as two groups, as one where joining them is exact, as none where they cancel out. */
export function squash(a: ParagraphOp, b: ParagraphOp): ParagraphOp[][] {
  const apart = [[a], [b]]
  if (a[0] !== 'change-content' || b[0] !== 'change-content') return apart
  const [, before] = a
  const [, after] = b
  const sameText = before.id === after.id && (before.field ?? defaultField) === (after.field ?? defaultField)
  if (!sameText || before.repair !== after.repair || before.textOps.length !== 1 || after.textOps.length !== 1)
    return apart
  const textOps = squashTextOps(before.textOps[0]!, after.textOps[0]!)
  if (!textOps) return apart
  return textOps.length === 0 ? [] : [[['change-content', { ...before, textOps, squashed: true }]]]
}

/**
 * The lists that stand in for an older list and the new operations after it: one where a single new operation joins
 * the older list's last one, none where nothing is left of both.
 */
export function mergeOpLists(
  older: readonly ParagraphOp[] | undefined,
  ops: readonly ParagraphOp[],
): (readonly ParagraphOp[])[] {
  const lists = [older ?? [], ops]
  const last = older?.at(-1)
  if (last && ops.length === 1) {
    const groups = squash(last, ops[0]!)
    if (groups.length < 2) return [[...older!.slice(0, -1), ...groups.flat()]].filter((list) => list.length > 0)
  }
  return lists.filter((list) => list.length > 0)
}
