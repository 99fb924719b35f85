import type { BranchScope, Document } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { applyOps, opParagraphIds, type ParagraphOp } from '#domain/operations'

/**
 * Why a copy can't take an edit: it changes the order of beats that the copy doesn't show as a whole, it reaches what
 * stands before the beat that the copy is about, or it changes a hidden beat.
 */
export type ScopeFault = 'beat-order' | 'outside-beat' | 'hidden-beat'

/** All that stands before the beat is shared with the main draft; the beat's first paragraph marks where that ends. */
function leavesBeat(before: Document, after: Document, ids: ReadonlySet<Id>, scope: BranchScope): boolean {
  const { focusedBeat, anchorParagraph = '' } = scope
  const shared = ({ order }: Document) => order.slice(0, order.indexOf(anchorParagraph))
  const isAnchored = after.paragraphs[anchorParagraph]?.beatId === focusedBeat && after.order.includes(anchorParagraph)
  return !isAnchored || [...shared(before), ...shared(after)].some((id) => ids.has(id))
}

/** A copy that holds only a part of the script must fit into the whole again. */
export function scopeFault(before: Document, ops: readonly ParagraphOp[], scope: BranchScope): ScopeFault | undefined {
  const { focusedBeat, beatsVisible } = scope
  if (ops.length === 0 || (focusedBeat === undefined && beatsVisible)) return undefined
  const after = applyOps({ document: before }, ops).document
  if (!equal(before.outline?.beats ?? [], after.outline?.beats ?? [])) return 'beat-order'
  const ids = opParagraphIds(ops)
  if (focusedBeat !== undefined) return leavesBeat(before, after, ids, scope) ? 'outside-beat' : undefined
  const isBeat = (id: Id) => [before, after].some(({ paragraphs }) => paragraphs[id]?.kind === 'outline/beat')
  return [...ids].some(isBeat) ? 'hidden-beat' : undefined
}
