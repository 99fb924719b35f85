import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations/types'
import { type Document, type DocumentState, mainOrder, type Paragraph } from './types'

type Texts = Pick<Document, 'order' | 'paragraphs'>

/** The notes that a text refers to, in the order in which a reader comes upon them. */
export const footnoteIdsOf = ({ content }: Pick<Paragraph, 'content'>): readonly Id[] =>
  content?.ranges?.flatMap(({ attrs }) => attrs.footnote ?? []) ?? []

/** A footnote's number stands for it in the text: footnote id → number. Notes that no text refers to have none. */
export function footnoteLabels({ order, paragraphs }: Texts): Readonly<Record<Id, string>> {
  const labels: Record<Id, string> = {}
  let last = 0
  for (const id of order) {
    const paragraph = paragraphs[id]
    // Thousands of paragraphs are asked at every key press, and most have no marks at all.
    if (!paragraph?.content?.ranges) continue
    for (const footnote of footnoteIdsOf(paragraph)) labels[footnote] ??= String(++last)
  }
  return labels
}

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
