/*
 * Turns comment threads into a document that can be laid out like any other. Each thread is first
 * traced to the paragraph where its words stand now, following text moves; then the threads are
 * sorted by that place and written as a heading with one paragraph per remark. Page numbers come
 * from the analysis of the script, so it must belong to the same document.
 */
import { type AnchorCopy, anchorText, findAnchor, reachedFrom, type TextMovePair, withMoves } from '#domain/comments'
import { type Document, ownWords, type Paragraph, richText } from '#domain/document'
import { type DocumentAnalysis, pageLabel } from '#domain/layout'

export interface PrintedThread {
  /** What it is about, as it was then; nothing for a comment on the whole document. */
  paragraphs: readonly AnchorCopy[]
  said: readonly { name: string; text: string }[]
  tags: readonly string[]
}

export interface PrintedComments {
  threads: readonly PrintedThread[]
  textMoves: readonly TextMovePair[]
}

const longestQuote = 120
/**
 * A text of exactly 120 characters stays whole. The cut end is trimmed so that one space precedes
 * the ellipsis.
 */
const short = (text: string) => (text.length > longestQuote ? `${text.slice(0, longestQuote).trimEnd()} …` : text)

/** What was said about a script as a text of its own, in the order of its pages, each under the words that it is about. */
export function commentsDocument(
  document: Document,
  analysis: DocumentAnalysis,
  { threads, textMoves }: PrintedComments,
): Document {
  const { say } = ownWords(document)
  const moves = withMoves(new Map(), textMoves)
  const places = new Map(document.order.map((id, index) => [id, index]))
  // Ranks past the last paragraph: in a script of two, lost text gets 2 and a comment on the whole
  // script gets 3.
  const behind = document.order.length
  // Only the first paragraph copy places a thread, however many it has.
  const placeOf = ({ paragraphs: [copy] }: PrintedThread) =>
    copy && findAnchor(copy, reachedFrom(copy.id, moves), (id) => document.paragraphs[id])
  // Threads in the same paragraph follow their start within it. Those without a place tie at 0 and
  // keep the order given, as the sort is stable.
  const placed = threads
    .map((thread) => ({ thread, place: placeOf(thread) }))
    .map((entry) => ({
      ...entry,
      at: places.get(entry.place?.paragraphId ?? '') ?? (entry.thread.paragraphs.length > 0 ? behind : behind + 1),
    }))
    .sort((a, b) => (a.at === b.at ? (a.place?.start ?? 0) - (b.place?.start ?? 0) : a.at - b.at))

  const written: Paragraph[] = []
  // The mark covers the lead alone. Width shrinks by the indent, 60 at 0 and 57 at 3, so both
  // kinds of line end at the same column.
  const write = (lead: string, text: string, mark: 'b' | 'u', indent: number) =>
    written.push({
      id: `comment ${written.length}`,
      kind: 'action',
      content: richText(lead + text, [{ start: 0, end: lead.length, attrs: { [mark]: true } }]),
      format: { indent, width: 60 - indent, spaceBefore: indent === 0 ? 1 : 0 },
    })
  for (const { thread, place } of placed) {
    const page = place && analysis.paragraphs.get(place.paragraphId)?.page
    const where = page === undefined ? '' : `p. ${pageLabel(analysis, page)}`
    const [copy] = thread.paragraphs
    const words = copy ? `“${short(anchorText(copy).trim())}”` : ''
    const gone = copy && !place ? say('deleted text') : ''
    const head = [where || gone, ...thread.tags.map((tag) => `#${tag}`)].filter(Boolean).join(' · ')
    // 'Script' heads a thread that has neither a page, nor lost words, nor tags.
    write(head || say('Script'), words && ` ${words}`, 'u', 0)
    for (const { name, text } of thread.said) write(`${name}:`, ` ${text}`, 'b', 3)
  }
  return {
    ...(document.format && { format: document.format }),
    order: written.map(({ id }) => id),
    paragraphs: Object.fromEntries(written.map((paragraph) => [paragraph.id, paragraph])),
  }
}
