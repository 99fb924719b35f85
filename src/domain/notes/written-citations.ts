import {
  type Document,
  type DocumentState,
  type Paragraph,
  paragraphById,
  paragraphsOfOrder,
  subRichText,
} from '#domain/document'
import { applyOps, deleteOps, insertOps, type ParagraphOp } from '#domain/operations'
import { citationStyles, citationText } from './citations'
import { citation } from './source-text'

/** What a footnote says of its source in any of the styles, the longest first: one may begin another. */
const wordings = (source: Paragraph, suffix: string | undefined): string[] =>
  [undefined, ...citationStyles]
    .map((style) => citation(source, { style, suffix }).text)
    .sort((a, b) => b.length - a.length)

/** Where a text says it, however often in a row: two who changed the source at once have each written it. */
function spanOf(text: string, wordings: readonly string[]): [start: number, end: number] | undefined {
  const places = wordings.map((words) => text.indexOf(words)).filter((place) => place >= 0)
  if (places.length === 0) return undefined
  const start = Math.min(...places)
  let end = start
  for (let next: string | undefined = ''; next !== undefined; end += next?.length ?? 0)
    next = wordings.find((words) => text.startsWith(words, end))
  return [start, end]
}

/**
 * Two who corrected different facts at once have left a footnote with what each of them knew, and nobody else writes one
 * right behind the other. By the usual style these facts stand before the title.
 */
function spanOfTwo(
  text: string,
  source: Paragraph,
  suffix: string | undefined,
): [start: number, end: number] | undefined {
  const words = citation(source, { suffix })
  const behind = words.text.slice(words.ranges?.[0]?.start)
  const first = text.indexOf(behind) + behind.length
  const second = text.indexOf(behind, first)
  if (first < behind.length || second < 0) return undefined
  const between = text.slice(first, second)
  const name = between.endsWith('. ') ? /^[\p{L}(]\S*/u.exec(between.slice(0, -2))?.[0] : undefined
  const start = name === undefined ? -1 : text.slice(0, first - behind.length).indexOf(name)
  return start < 0 ? undefined : [start, second + behind.length]
}

/**
 * What a source says of itself was once written into each footnote that cites it. Here a sign takes its place; a writer's
 * own words stay. Two who open the document at once put the same sign there, so it is one.
 */
export function liveCitationOps(state: DocumentState): ParagraphOp[] {
  return paragraphsOfOrder(state, ['document', 'footnotes']).flatMap((footnote): ParagraphOp[] => {
    const { id, content, sourceId, locator } = footnote
    const source = paragraphById(state, sourceId)
    const span =
      content &&
      source?.source &&
      (spanOfTwo(content.text, source, locator) ?? spanOf(content.text, wordings(source, locator)))
    if (!content || !sourceId || !span) return []
    const [start, end] = span
    const textOps = [
      ...deleteOps(start, subRichText(content, start, end - start)),
      ...insertOps(start, citationText({ sourceId, locator })),
    ]
    const old = { sourceId, ...(locator && { locator }) }
    const none = { sourceId: undefined, ...(locator && { locator: undefined }) }
    return [
      ['change-content', { id, textOps, repair: 'live-citation' }],
      ['set-fields', { id, old, new: none }],
    ]
  })
}

/** An older version beside one in which citations are worked out. */
export function withLiveCitations(document: Document): Document {
  const ops = liveCitationOps({ document })
  return ops.length > 0 ? applyOps({ document }, ops).document : document
}
