import { newParagraph } from '#domain/document/builders'
import { emptyRichText, splitRichText } from '#domain/document/rich-text'
import type { DocumentState, OrderPath, Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { deleteOps } from './text-ops'
import type { OpOf, ParagraphOp } from './types'

/** The same operations, which are no step for the writer to take back. */
export const withoutUndo = (ops: readonly ParagraphOp[]): ParagraphOp[] =>
  ops.map(([kind, params]) => [kind, { ...params, noUndo: true }] as ParagraphOp)

/** Cuts a paragraph in two; what follows the cut begins a new one of the same kind, behind an image plain text. */
export function splitParagraphOp(
  orderPath: OrderPath,
  { id, kind, content = emptyRichText, lockedPage }: Paragraph,
  offset: number,
  fields: Partial<Paragraph> = {},
): OpOf<'split'> {
  const [head, tail] = splitRichText(content, offset)
  const secondParagraph = newParagraph(kind === 'image' ? 'general' : kind, {
    ...(lockedPage !== undefined && { lockedPage }),
    ...fields,
    content: tail,
  })
  return ['split', { id, parentOrder: orderPath, cutOps: deleteOps(head.text.length, tail), secondParagraph }]
}

/** Where a page begins inside a paragraph. */
export interface PageCut {
  id: Id
  offset: number
  pageLabel: string
  /** The paragraph that begins the page, where one had to be cut off for it. */
  splitInto?: Id
}

/** Lets every page begin with a paragraph of its own. A paragraph takes one cut at most. */
export function splitParagraphsAt<C extends PageCut>(
  state: DocumentState,
  orderPath: OrderPath,
  cuts: readonly C[],
): [cuts: Record<Id, C & PageCut>, ops: OpOf<'split'>[]] {
  const ops: OpOf<'split'>[] = []
  const done = cuts.map((cut): [Id, C & PageCut] => {
    const { id, offset, pageLabel } = cut
    const paragraph = state.document?.paragraphs[id]
    if (offset === 0 || !paragraph) return [id, cut]
    const op = splitParagraphOp(orderPath, paragraph, offset + 1, { lockedPage: pageLabel, splitFrom: id })
    ops.push(op)
    return [id, { ...cut, splitInto: op[1].secondParagraph.id }]
  })
  return [Object.fromEntries(done), ops]
}
