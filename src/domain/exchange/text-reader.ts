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

/**
 * A list begins with 1 and counts on, with what is listed below its items or without. Any other number at the beginning of
 * a line is the writer's, such as a year.
 */
function listNumbers(): (line: string) => boolean {
  const seen = new Set([0])
  return (line) => {
    const [digits] = /^\d+(?=[.)])/.exec(line) ?? []
    const counts = digits === undefined || digits === '1' || seen.has(Number(digits) - 1)
    if (digits !== undefined && counts) seen.add(Number(digits))
    return counts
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
  const isListed = listNumbers()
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
    const kind = looksLike === 'list-numbered' && !isListed(line) ? defaultKind : looksLike
    const paragraph = lineToParagraph(kind, line, options)
    const level = listKinds.has(kind) ? Math.ceil(raw.search(/\S/) / 4) : 0
    if (level) paragraph.listLevel = level
    paragraphs.push(newPage ? startingOnNewPage(paragraph) : paragraph)
    previous = paragraph.kind
    newPage = false
  }
  return paragraphs
}
