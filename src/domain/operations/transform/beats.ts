import { mainOrder, type Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { blockOrder, samePath } from '../places'
import type { ParagraphOp } from '../types'

/*
 * A beat begins at one line of the script. Where two writers let it begin at different ones, it begins where the second
 * has it.
 */

export interface BeatStart {
  id: Id
  beatId: Id
}

const startsOf = (paragraphs: readonly Paragraph[]): BeatStart[] =>
  paragraphs.flatMap(({ id, beatId }) => (beatId ? [{ id, beatId }] : []))

/** The lines at which an operation lets beats begin. */
export function beatStartsOf([kind, params]: ParagraphOp): BeatStart[] {
  if (kind === 'set-fields') {
    const { id, new: fields } = params
    return id !== undefined && fields.beatId ? [{ id, beatId: fields.beatId as Id }] : []
  }
  if (kind === 'split')
    return samePath(params.parentOrder ?? mainOrder, mainOrder) ? startsOf([params.secondParagraph]) : []
  if (kind !== 'insert-paragraphs-after' || params.orderOnly || !samePath(blockOrder(params), mainOrder)) return []
  return startsOf(params.paragraphs)
}

/** Those of the first that the second has elsewhere. */
export function lostStarts(first: ParagraphOp, second: ParagraphOp): BeatStart[] {
  const lines = beatStartsOf(first)
  if (lines.length === 0) return lines
  const others = beatStartsOf(second)
  return lines.filter(({ id, beatId }) => others.some((other) => other.beatId === beatId && other.id !== id))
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
