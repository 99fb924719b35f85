import { mainOrder, type OrderPath, type Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { blockOrder, samePath } from '../places'
import type { ParagraphOp } from '../types'

/*
 * A beat begins at one line of the script. Where two writers let it begin at different ones, it begins where the second
 * has it. A line that one of them lays aside with its beat, as in the stash, may come back: it gives way to the other's.
 */

export interface BeatStart {
  id: Id
  beatId: Id
  isAside: boolean
}

const startsOf = (paragraphs: readonly Paragraph[], order: OrderPath): BeatStart[] => {
  const isAside = !samePath(order, mainOrder)
  return paragraphs.flatMap(({ id, beatId }) => (beatId ? [{ id, beatId, isAside }] : []))
}

/** The lines at which an operation lets beats begin. */
export function beatStartsOf([kind, params]: ParagraphOp): BeatStart[] {
  if (kind === 'set-fields') {
    const { id, new: fields } = params
    return id !== undefined && fields.beatId ? [{ id, beatId: fields.beatId as Id, isAside: false }] : []
  }
  if (kind === 'split') return startsOf([params.secondParagraph], params.parentOrder ?? mainOrder)
  if (kind !== 'insert-paragraphs-after' || params.orderOnly) return []
  return startsOf(params.paragraphs, blockOrder(params))
}

/** The starts of each of the two that give way to one of the other's. */
export function lostStarts(first: ParagraphOp, second: ParagraphOp): [first: BeatStart[], second: BeatStart[]] {
  const starts = beatStartsOf(first)
  const others = starts.length > 0 ? beatStartsOf(second) : []
  const meets = (a: BeatStart) => (b: BeatStart) => a.beatId === b.beatId && a.id !== b.id
  const staysFirst = (a: BeatStart, b: BeatStart) => b.isAside && !a.isAside
  return [
    starts.filter((start) => others.some((other) => meets(start)(other) && !staysFirst(start, other))),
    others.filter((other) => starts.some((start) => meets(start)(other) && staysFirst(start, other))),
  ]
}

export const endStart = ({ id, beatId }: BeatStart): ParagraphOp => [
  'set-fields',
  { id, old: { beatId }, new: { beatId: undefined } },
]

/** The operation as if no beat began at these lines. */
export function withoutStarts(op: ParagraphOp, lines: readonly BeatStart[]): ParagraphOp {
  const alone = (paragraph: Paragraph): Paragraph => {
    const { beatId: _beat, ...rest } = paragraph
    return lines.some(({ id }) => id === paragraph.id) ? rest : paragraph
  }
  if (lines.length === 0) return op
  const [kind, params] = op
  switch (kind) {
    case 'set-fields':
      return [kind, { ...params, new: { ...params.new, beatId: undefined } }]
    case 'split':
      return [kind, { ...params, secondParagraph: alone(params.secondParagraph) }]
    case 'insert-paragraphs-after':
      return [kind, { ...params, paragraphs: params.paragraphs.map(alone) }]
    default:
      return op
  }
}
