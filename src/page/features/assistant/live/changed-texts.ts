/*
 * Reduces a batch of paragraph operations to the ids of main-order paragraphs whose words they
 * change; an id can occur more than once.
 */
import { changesOnlyMarks } from '#domain/compare'
import { mainOrder } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'

/** The paragraphs of the script in which its writer has written. What was pasted is somebody's words already. */
export const changedTexts = (ops: readonly ParagraphOp[]): Id[] =>
  ops.flatMap(([kind, params]) => {
    if (params.remote) return []
    const order = 'parentOrder' in params ? params.parentOrder : 'orderPath' in params ? params.orderPath : undefined
    if (order !== undefined && !equal(order, mainOrder)) return []
    switch (kind) {
      case 'change-content':
        // A missing `field` counts as `rightContent`. An empty `textOps` gives no id either,
        // because `every` holds for an empty list.
        return (params.field ?? 'rightContent') === 'rightContent' && !params.textOps.every(changesOnlyMarks)
          ? [params.id]
          : []
      case 'split':
        return [params.id, params.secondParagraph.id]
      case 'merge':
        return [params.target]
      default:
        return []
    }
  })
