import type { Document, OrderPath, Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import { applyOps, type ParagraphOp } from '#domain/operations'
import { type Entity, entitiesOf, entityById } from '../entities'

/** Where rows can lie on a board. */
export type RowList = 'days' | 'inbox'

export const boardList = (boardId: Id, list: RowList): OrderPath => ['document', 'paragraphs', boardId, list]

export const rootList = (name: 'boards' | 'sheets' | 'resources'): OrderPath => ['document', 'production', name]

/** What stood there before is added when the operation is applied. */
export const setFields = (id: Id, fields: Readonly<Record<string, unknown>>): ParagraphOp => [
  'set-fields',
  { id, old: {}, new: fields },
]

export const insertAfter = (
  orderPath: OrderPath,
  after: Id | undefined,
  paragraphs: readonly Paragraph[],
): ParagraphOp => ['insert-paragraphs-after', { orderPath, ...(after !== undefined && { after }), paragraphs }]

/** Each step sees the document as the ones before it leave it. */
export function inSteps(
  document: Document,
  ...steps: readonly ((document: Document) => readonly ParagraphOp[])[]
): ParagraphOp[] {
  let current = document
  return steps.flatMap((step) => {
    const ops = step(current)
    if (ops.length > 0) current = applyOps({ document: current }, ops).document!
    return ops
  })
}

export interface RowPosition {
  board: Entity<'schedule/board'>
  list: RowList
  index: number
}

/** Where a row lies: on which board, and whether on its days. */
export function positionOf(document: Document, rowId: Id): RowPosition | undefined {
  for (const board of entitiesOf(document, 'schedule/board', document.production?.['boards']))
    for (const list of ['days', 'inbox'] as const) {
      const index = board[list].indexOf(rowId)
      if (index >= 0) return { board, list, index }
    }
  return undefined
}

export const isDay = (document: Document, id: Id | undefined): boolean =>
  entityById(document, 'schedule/day', id) !== undefined
