import type { Id } from '#domain/ids'
import type { Document, Paragraph } from './types'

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
