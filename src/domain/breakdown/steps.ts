import { type Document, orderIds, type Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import type { Occurrence } from './breakdown'
import { taggingsOrder } from './taggings'

export const insert = (document: Document, taggings: readonly Paragraph[]): ParagraphOp[] =>
  taggings.length === 0
    ? []
    : [
        [
          'insert-paragraphs-after',
          { orderPath: taggingsOrder, after: orderIds({ document }, taggingsOrder).at(-1), paragraphs: taggings },
        ],
      ]

/** Gives marked runs to another tagging, or to none. What else lies on the text stays. */
export const mark = (occurrences: readonly Occurrence[], taggingId: Id | undefined): ParagraphOp[] =>
  occurrences.map(({ paragraphId: id, field, start, end }) => [
    'change-content',
    { id, field, textOps: [{ pos: start, retain: end - start, attrs: { 'production-tagging': taggingId } }] },
  ])

/** One link of a record set or taken away, so that what others link at the same time stays. */
export const link = (id: Id, field: string, to: Id, isLinked: boolean): ParagraphOp => {
  const key = keyText([field, to])
  return [
    'set-fields',
    { id, old: { [key]: isLinked ? undefined : true }, new: { [key]: isLinked ? true : undefined } },
  ]
}
