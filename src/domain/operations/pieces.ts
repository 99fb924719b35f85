import type { Paragraph } from '#domain/document/types'
import type { Batches, ParagraphOp, ParagraphOps } from './types'

const lengthOf = (value: unknown): number => JSON.stringify(value).length

/** A change of a text takes as long as so many letters, however few it has itself. */
const lettersOfChange = 250

const sizeOf = (op: ParagraphOp): number =>
  op[0] === 'change-content' ? Math.max(lengthOf(op), op[1].textOps.length * lettersOfChange) : lengthOf(op)

/** The paragraphs in groups of at most the given length, as far as a single one isn't longer. */
function groups(paragraphs: readonly Paragraph[], longest: number): Paragraph[][] {
  const found: Paragraph[][] = []
  let room = 0
  for (const paragraph of paragraphs) {
    const length = lengthOf(paragraph)
    if (length > room || found.length === 0) {
      found.push([])
      room = longest
    }
    found.at(-1)!.push(paragraph)
    room -= length
  }
  return found
}

/** Many changes of one text, each made on what the one before it left. */
function textInParts(params: ParagraphOps['change-content'], longest: number): ParagraphOp[] {
  const { textOps } = params
  const most = Math.ceil(longest / lettersOfChange)
  return Array.from({ length: Math.ceil(textOps.length / most) }, (_, part) => [
    'change-content',
    { ...params, textOps: textOps.slice(part * most, (part + 1) * most) },
  ])
}

/** A long block of paragraphs comes or goes as well in several steps. */
function inParts(op: ParagraphOp, longest: number): readonly ParagraphOp[] {
  const [kind, params] = op
  if (kind === 'change-content') return textInParts(params, longest)
  const isBlock = kind === 'insert-paragraphs-after' || kind === 'remove-paragraphs-after'
  if (!isBlock || params.paragraphs.length < 2 || lengthOf(op) <= longest) return [op]
  let { after } = params
  return groups(params.paragraphs, longest).map((paragraphs): ParagraphOp => {
    const part: ParagraphOp = [kind, { ...params, after, paragraphs }]
    if (kind === 'insert-paragraphs-after') after = paragraphs.at(-1)!.id
    return part
  })
}

/**
 * As many of the operations as make one message, and those that wait for the next. A message is at most about twice as
 * long as asked for, unless it is a single paragraph that can't be cut.
 */
export function takePiece(batches: Batches, longest: number): [piece: Batches, rest: Batches] {
  const piece: ParagraphOp[][] = []
  const rest: ParagraphOp[][] = []
  let room = longest
  for (const batch of batches) {
    const taken: ParagraphOp[] = []
    const left: ParagraphOp[] = []
    for (const op of batch)
      for (const part of room > 0 ? inParts(op, longest) : [op]) {
        const list = room > 0 ? taken : left
        list.push(part)
        if (room > 0) room -= sizeOf(part)
      }
    if (taken.length > 0) piece.push(taken)
    if (left.length > 0) rest.push(left)
  }
  return [piece, rest]
}
