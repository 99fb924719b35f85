import type { Id } from '#domain/ids'
import type { Document, Paragraph } from './types'

type Texts = Pick<Document, 'order' | 'paragraphs'>

/** The notes that a text refers to, in the order in which a reader comes upon them. */
export const footnoteIdsOf = ({ content }: Pick<Paragraph, 'content'>): readonly Id[] =>
  content?.ranges?.flatMap(({ attrs }) => attrs.footnote ?? []) ?? []

/** The sources that a footnote cites; one that was put into the writer's own words is named by the footnote itself. */
export const citedSourcesOf = ({ content, sourceId }: Partial<Paragraph>): readonly Id[] => [
  ...(content?.ranges?.flatMap(({ attrs }) => attrs.citation ?? []) ?? []),
  ...(sourceId ? [sourceId] : []),
]

/** A source for those who read what cites it, and nothing that is noted on it. */
export const sourceAlone = ({ id, kind, title, source }: Paragraph): Paragraph => ({
  id,
  kind,
  ...(title && { title }),
  ...(source && { source }),
})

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
