import { emptyRichText } from '#domain/document/rich-text'
import type { Paragraph, RichText } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { keyList } from '#domain/paths'
import { normaliseSplit } from '../invert'
import { defaultField, neighbourOf, standsBehind } from '../places'
import { deleteOps, insertOps } from '../text-ops'
import type { OpOf, ParagraphOp, ParagraphOps, TextOp } from '../types'

export const isContent = (field: string | undefined) => keyList(field ?? defaultField)[0] === defaultField

export const changeText = (op: OpOf<'change-content'>, textOps: readonly TextOp[], id = op[1].id): ParagraphOp[] =>
  textOps.length === 0 ? [] : [['change-content', { ...op[1], id, textOps }]]

export const changeContent = (id: Id, textOps: readonly TextOp[]): ParagraphOp[] =>
  changeText(['change-content', { id, textOps }], textOps)

export const textOf = ({ content }: Paragraph): RichText => content ?? emptyRichText

export const cutAt = ({ cutOps }: ParagraphOps['split']): number => cutOps[0]!.pos

export const joinAt = ({ joinPos, joinOps }: ParagraphOps['merge']): number => joinPos ?? joinOps[0]?.pos ?? 0

/** A split of another paragraph; the new one stands where it stood. */
export const withSplitId = (params: ParagraphOps['split'], id: Id): ParagraphOps['split'] => {
  const newAfter = neighbourOf(id, standsBehind(params.id, params.newAfter))
  return { ...params, id, newAfter }
}

/** A merge into another paragraph; the second one stands where it stood. */
export const withTarget = (params: ParagraphOps['merge'], target: Id): ParagraphOps['merge'] => {
  const secondAfter = neighbourOf(target, standsBehind(params.target, params.secondAfter))
  return { ...params, target, secondAfter }
}

/** A split that cuts its paragraph at an offset; all of `tail` begins the new paragraph. */
export const splitAt = (params: ParagraphOps['split'], offset: number, tail: RichText): ParagraphOp =>
  normaliseSplit([
    'split',
    { ...params, cutOps: deleteOps(offset, tail), secondParagraph: { ...params.secondParagraph, content: tail } },
  ])

/** A merge whose text begins at an offset of the target; the offset is always the target's end. */
export const mergeAt = (
  params: ParagraphOps['merge'],
  offset: number,
  secondParagraph = params.secondParagraph,
): ParagraphOp => [
  'merge',
  { ...params, secondParagraph, joinPos: offset, joinOps: insertOps(offset, textOf(secondParagraph)) },
]
