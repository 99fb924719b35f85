import { newParagraph } from '#domain/document/builders'
import { joinRichTexts, subRichText } from '#domain/document/rich-text'
import type { Paragraph, RichText } from '#domain/document/types'
import {
  endsSentence,
  joinLines,
  linesOfPages,
  mostCommon,
  type PlacedLine,
  type PlacedPage,
  textOfLine,
  withoutMargins,
} from './placed-lines'

/** What stands before an item of a list. */
const marker = /^(?:[•◦▪‣]|\d{1,3}[.)])\s+/

const contentOf = ({ segments }: PlacedLine): RichText =>
  joinRichTexts(
    ' ',
    segments.map(({ content }) => content),
  )

/** Whether a sentence goes on in the next line anywhere. Otherwise each line is a paragraph of its own. */
const hasWrappedLines = (lines: readonly PlacedLine[]) =>
  lines.some(
    (line, index) =>
      index > 0 && /^\p{Ll}/u.test(textOfLine(line)) && !endsSentence.test(textOfLine(lines[index - 1]!)),
  )

/** Reads printed prose: a paragraph begins behind a gap, or with a line that stands further in. */
export function readPlacedProse(pages: readonly PlacedPage[]): Paragraph[] {
  const lines = withoutMargins(linesOfPages(pages), pages)
  const size = mostCommon(lines.map((line) => Math.round(line.size))) ?? 12
  const edge = mostCommon(lines.map(({ segments }) => Math.round(segments[0]!.left))) ?? 0
  const right = Math.max(0, ...lines.map(({ segments }) => segments.at(-1)!.right))
  const isWrapped = hasWrappedLines(lines)
  const groups: PlacedLine[][] = []
  for (const line of lines) {
    const above = groups.at(-1)?.at(-1)
    const isShort = above !== undefined && above.segments.at(-1)!.right < right - 12
    const isPageTurn = line.below === Number.POSITIVE_INFINITY
    const isCut = isPageTurn && /^\p{Ll}/u.test(textOfLine(line))
    const goesOn =
      above !== undefined &&
      isWrapped &&
      Math.round(above.size) === Math.round(line.size) &&
      (isCut || !isShort) &&
      segmentStart(line) <= edge + 1 &&
      !marker.test(textOfLine(line)) &&
      // Where a page ends nothing else says whether the paragraph does, too.
      (line.below < 1.4 || isPageTurn)
    if (goesOn) groups.at(-1)!.push(line)
    else groups.push([line])
  }
  return groups.map((group) => {
    const scale = group[0]!.size / size
    const content = joinLines(group.map(contentOf), 0)
    const [sign = ''] = marker.exec(content.text) ?? []
    if (sign) {
      const kind = /^\d/.test(sign) ? 'list-numbered' : 'list'
      return newParagraph(kind, { content: subRichText(content, sign.length) })
    }
    return newParagraph(scale > 1.6 ? 'heading-1' : scale > 1.15 ? 'heading-2' : 'general', { content })
  })
}

const segmentStart = ({ segments }: PlacedLine) => Math.round(segments[0]!.left)
