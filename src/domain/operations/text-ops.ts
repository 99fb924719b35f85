import { deleteRange, insertWithMarks, markRange, richTextRuns, subRichText } from '#domain/document/rich-text'
import type { Attributes, RichText } from '#domain/document/types'
import { TextInPieces } from './text-in-pieces'
import type { DeleteTextOp, InsertTextOp, OpOf, ParagraphOp, TextOp } from './types'

export const isInsert = (op: TextOp): op is InsertTextOp => 'insert' in op
export const isDelete = (op: TextOp): op is DeleteTextOp => 'delete' in op

export const insertsText = (op: ParagraphOp): op is OpOf<'change-content'> =>
  op[0] === 'change-content' && op[1].textOps.some(isInsert)

const noMatch = (op: unknown) => new Error(`No matching clause: ${JSON.stringify(op)}`)

function applyTextOp(target: RichText, op: TextOp): RichText {
  if (isInsert(op)) return insertWithMarks(target, op)
  if (isDelete(op)) return deleteRange(target, op)
  if ('retain' in op) return markRange(target, op.pos, op.retain, op.attrs)
  throw noMatch(op)
}

/** To change a whole text a few times is faster than to cut it first. */
const few = 20

const endOf = (op: TextOp) => op.pos + (isInsert(op) ? 0 : isDelete(op) ? op.delete.length : op.retain)

function applyInPieces(target: RichText, ops: readonly TextOp[]): RichText {
  const text = new TextInPieces(target)
  for (const op of ops)
    text.change(op.pos, endOf(op), (part, start) => applyTextOp(part, { ...op, pos: op.pos - start }))
  return text.whole
}

/** The text after all operations, each applied to what the one before it left. */
export const applyTextOps = (target: RichText, ops: readonly TextOp[]): RichText =>
  ops.length > few ? applyInPieces(target, ops) : ops.reduce(applyTextOp, target)

const marked = (attrs: Attributes) => (Object.keys(attrs).length > 0 ? { attrs } : {})

/** Operations that write a rich text into another one. */
export function insertOps(pos: number, inserted: RichText): TextOp[] {
  let position = pos
  return richTextRuns(inserted).map(({ text, attrs }) => {
    const op = { pos: position, insert: text, ...marked(attrs) }
    position += text.length
    return op
  })
}

/** Operations that take away text, each a run of equal marks, so that they can bring it back as it was. */
export const deleteOps = (pos: number, deleted: RichText): TextOp[] =>
  richTextRuns(deleted).map(({ text, attrs }) => ({ pos, delete: text, ...marked(attrs) }))

const noMarks = (attrs: Attributes): Attributes => Object.fromEntries(Object.keys(attrs).map((key) => [key, undefined]))

/** The operation that undoes one, made from what it carries. */
function invertTextOp(op: TextOp): TextOp {
  const { pos } = op
  if (isInsert(op)) return { pos, delete: op.insert, ...(op.attrs && { attrs: op.attrs }) }
  if (isDelete(op)) return { pos, insert: op.delete, ...(op.attrs && { attrs: op.attrs }) }
  if ('retain' in op) return { pos, retain: op.retain, attrs: { ...noMarks(op.attrs), ...op.was }, was: op.attrs }
  throw noMatch(op)
}

export const invertTextOps = (ops: readonly TextOp[]): TextOp[] => ops.map(invertTextOp).reverse()

function completeTextOp(target: RichText, op: TextOp): TextOp[] {
  if (isInsert(op)) return op.insert === '' ? [] : [op]
  if (isDelete(op)) {
    const found = subRichText(target, op.pos, op.delete.length)
    return found.text === op.delete ? deleteOps(op.pos, found) : [op]
  }
  const keys = Object.keys(op.attrs)
  if (keys.length === 0) return []
  let pos = op.pos
  return richTextRuns(subRichText(target, op.pos, op.retain)).reduce<TextOp[]>((ops, { text, attrs }) => {
    const was = Object.fromEntries(keys.map((key) => [key, attrs[key]]))
    const last = ops.at(-1)
    if (last && 'retain' in last && keys.every((key) => Object.is(last.was?.[key], was[key])))
      ops[ops.length - 1] = { ...last, retain: last.retain + text.length }
    else ops.push({ pos, retain: text.length, attrs: op.attrs, was })
    pos += text.length
    return ops
  }, [])
}

/** Many edits of one text in a row, completed like those of `completeTextOps`. */
export function completeTextLists(target: RichText, lists: readonly (readonly TextOp[])[]): TextOp[][] {
  const text = new TextInPieces(target)
  const completeNext = (op: TextOp) => {
    let complete: TextOp[] = []
    text.change(op.pos, endOf(op), (part, start) => {
      const own = { ...op, pos: op.pos - start }
      complete = shiftTextOps(completeTextOp(part, own), start)
      return applyTextOp(part, own)
    })
    return complete
  }
  return lists.map((ops) => ops.flatMap(completeNext))
}

/**
 * The same edits, each with what it replaces in this text: deletes with the marks of what they delete, formatting with
 * the old values. Only such operations can be undone exactly. What changes nothing is left out.
 */
export function completeTextOps(target: RichText, ops: readonly TextOp[]): TextOp[] {
  if (ops.length > few) return completeTextLists(target, [ops])[0]!
  let text = target
  // What is inserted replaces nothing.
  const last = ops.findLastIndex((op) => !isInsert(op))
  return ops.flatMap((op, index) => {
    const complete = completeTextOp(text, op)
    if (index < last) text = applyTextOp(text, op)
    return complete
  })
}

/** The parts of an operation before an offset and from it on, these counted from the offset. */
function splitTextOp(op: TextOp, offset: number): [before: TextOp[], after: TextOp[]] {
  const { pos } = op
  if (pos >= offset) return [[], [{ ...op, pos: pos - offset }]]
  const length = isInsert(op) ? 0 : isDelete(op) ? op.delete.length : op.retain
  const cut = offset - pos
  if (length <= cut) return [[op], []]
  return isDelete(op)
    ? [[{ ...op, delete: op.delete.slice(0, cut) }], [{ ...op, pos: 0, delete: op.delete.slice(cut) }]]
    : [[{ ...op, retain: cut } as TextOp], [{ ...op, pos: 0, retain: length - cut } as TextOp]]
}

/** How far an offset moves when the operation is applied to the text before it. */
function shiftOf(op: TextOp, offset: number): number {
  if (op.pos >= offset) return 0
  if (isInsert(op)) return op.insert.length
  return isDelete(op) ? -Math.min(op.delete.length, offset - op.pos) : 0
}

/**
 * The edits of a text that is cut in two at the offset: those for the first half and those for the second. Text
 * inserted exactly at the cut belongs to the second half. `offset` is where the cut ends up in the edited text.
 */
export function splitTextOps(
  ops: readonly TextOp[],
  offset: number,
): { before: TextOp[]; after: TextOp[]; offset: number } {
  const before: TextOp[] = []
  const after: TextOp[] = []
  let cut = offset
  for (const op of ops) {
    const [first, second] = splitTextOp(op, cut)
    before.push(...first)
    after.push(...second)
    cut += shiftOf(op, cut)
  }
  return { before, after, offset: cut }
}

export const shiftTextOps = (ops: readonly TextOp[], by: number): TextOp[] =>
  by === 0 ? [...ops] : ops.map((op) => ({ ...op, pos: op.pos + by }))
