import { listKinds } from '#domain/document/elements'
import type { ElementKind, Paragraph } from '#domain/document/types'
import { detectLineKind } from './line-kind'
import {
  lineToParagraph,
  putBesideLastSpeech,
  type ReaderOptions,
  speaksBeside,
  startingOnNewPage,
  withPicturesApart,
} from './line-paragraph'

/** One text for each paragraph. */
const splitTextLines = (text: string): string[] =>
  text
    .replaceAll('\0', '')
    .split(/\r\n|[\r\n]/)
    .flatMap(withPicturesApart)

const numberOf = (line: string): number => Number(/^\d+(?=[.)])/.exec(line)?.[0])

/**
 * A list begins with 1 and counts on while nothing but items follows, with what is listed below them or without. Any other
 * number at the beginning of a line is the writer's, such as a year or that of a chapter, and stays there.
 */
class ListNumbers {
  private readonly seen = new Set([0])
  /** The item that a list consists of. */
  private only: { line: string; index: number } | undefined

  isListed(line: string, index: number): boolean {
    const number = numberOf(line)
    const counts = number === 1 || this.seen.has(number - 1)
    if (counts) {
      this.only = this.seen.size === 1 ? { line, index } : undefined
      this.seen.add(number)
    }
    return counts
  }

  /** Something else stands between the items. */
  end(): void {
    this.seen.clear()
    this.seen.add(0)
  }

  /** What was taken for a list is the first of several lines that are numbered by hand, if this is the second. */
  firstOf(line: string) {
    const { only } = this
    this.only = undefined
    return only && numberOf(only.line) === numberOf(line) - 1 ? only : undefined
  }
}

/** Reads pasted text or Markdown into new paragraphs. Each line is one; blank lines only part them. */
export function textToParagraphs(text: string, options: ReaderOptions = {}): Paragraph[] {
  const { defaultKind = 'action', isDocument = false } = options
  const lines = splitTextLines(text)
  const isBlank = (index: number) => !lines[index]?.trim()
  // Tabs part the cells of a table, of which a script has none.
  const blanks = defaultKind === 'general' ? /[^\S\t]/g : /\s/g
  const paragraphs: Paragraph[] = []
  let previous: ElementKind | undefined
  let newPage = false
  const numbers = new ListNumbers()
  for (let index = 0; index < lines.length; index++) {
    const raw = lines[index]!
    const line = raw.replace(blanks, ' ').trim()
    if (!line) {
      // Where a page is broken within a speech, the blank line belongs to the break.
      if (!newPage) previous = undefined
      continue
    }
    if (/^={3,}$/.test(line)) {
      const above = paragraphs.at(-1)
      // In prose it underlines a heading.
      if (defaultKind !== 'general') newPage = true
      else if (above && !isBlank(index - 1))
        paragraphs.splice(-1, 1, { ...above, kind: isDocument && paragraphs.length === 1 ? 'title' : 'heading-1' })
      continue
    }
    const isCue = defaultKind !== 'general' && detectLineKind(undefined, line, false) === 'character'
    if (isCue && speaksBeside(paragraphs, line)) {
      const second = [lineToParagraph('character', line, options)]
      while (!isBlank(index + 1)) {
        index += 1
        second.push(lineToParagraph('dialogue', lines[index]!.replace(/\s/g, ' ').trim(), options))
      }
      putBesideLastSpeech(paragraphs, second)
      previous = 'dual'
      continue
    }
    const looksLike = detectLineKind(previous, line, isBlank(index + 1), defaultKind)
    const isByHand = looksLike === 'list-numbered' && !numbers.isListed(line, paragraphs.length)
    const kind = isByHand ? defaultKind : looksLike
    if (!listKinds.has(kind)) numbers.end()
    const first = isByHand && numbers.firstOf(line)
    if (first) paragraphs[first.index] = lineToParagraph(defaultKind, first.line, options)
    const paragraph = lineToParagraph(kind, line, options)
    const level = listKinds.has(kind) ? Math.ceil(raw.search(/\S/) / 4) : 0
    if (level) paragraph.listLevel = level
    paragraphs.push(newPage ? startingOnNewPage(paragraph) : paragraph)
    previous = paragraph.kind
    newPage = false
  }
  return paragraphs
}
