import { type DocumentState, mainOrder, type Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'

/** Puts a footnote behind the others. */
export function insertFootnoteOp({ document }: DocumentState, footnote: Paragraph): ParagraphOp {
  const after = document?.footnotes?.at(-1)
  const place = { ...(after && { after }), orderPath: ['document', 'footnotes'] }
  return ['insert-paragraphs-after', { ...place, paragraphs: [footnote] }]
}

/** With its number in a text. */
export function addFootnoteOps(
  state: DocumentState,
  footnote: Paragraph,
  { paragraphId, offset }: { paragraphId: Id; offset: number },
): ParagraphOp[] {
  const number = { pos: offset, insert: '*', attrs: { footnote: footnote.id } }
  return [
    insertFootnoteOp(state, footnote),
    ['change-content', { id: paragraphId, parentOrder: mainOrder, textOps: [number] }],
  ]
}
