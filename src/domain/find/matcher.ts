import {
  emptyRichText,
  isInlineObject,
  type Paragraph,
  type RichText,
  richTextOf,
  richtextKeys,
} from '#domain/document'

/** What is looked for. */
export interface Query {
  text: string
  matchCase?: boolean | undefined
  wholeWords?: boolean | undefined
}

/** Field of a paragraph → where the matches in its text begin, in their order. */
export type FieldMatches = Readonly<Record<string, readonly number[]>>

/** Every character keeps its place: by itself "İ" would become two. */
export function foldCase(text: string): string {
  const lower = text.toLowerCase()
  if (lower.length === text.length) return lower
  return Array.from(text, (letter) => letter.toLowerCase().slice(0, letter.length)).join('')
}

/** Stands where no query can match. */
const nothing = '\u0000'

/** What somebody can read there; a footnote or a mention is no text that could be found, or replaced. */
function readableText({ text, ranges = [] }: RichText): string {
  return ranges.reduce(
    (readable, { start, end, attrs }) =>
      isInlineObject(attrs) ? readable.slice(0, start) + nothing.repeat(end - start) + readable.slice(end) : readable,
    text,
  )
}

const endsInWord = /[\p{L}\p{M}\p{N}_]$/u
const beginsWithWord = /^[\p{L}\p{M}\p{N}_]/u

/** A letter outside the common planes takes two places. */
const longestLetter = 2

/** Where a text of the document holds the query. */
export function textMatcher(query: Query): (content: RichText) => number[] {
  const fold = query.matchCase ? (text: string) => text : foldCase
  const wanted = fold(query.text)
  const { length } = wanted
  const opens = query.wholeWords === true && beginsWithWord.test(wanted)
  const closes = query.wholeWords === true && endsInWord.test(wanted)
  const stands = (text: string, at: number) =>
    !(opens && endsInWord.test(text.slice(Math.max(0, at - longestLetter), at))) &&
    !(closes && beginsWithWord.test(text.slice(at + length, at + length + longestLetter)))
  return (content) => {
    const offsets: number[] = []
    if (length === 0) return offsets
    const text = fold(content.ranges ? readableText(content) : content.text)
    for (let at = text.indexOf(wanted); at >= 0; ) {
      const found = stands(text, at)
      if (found) offsets.push(at)
      at = text.indexOf(wanted, at + (found ? length : 1))
    }
    return offsets
  }
}

/** The same for all fields of a paragraph; nothing where none matches. */
export function paragraphMatcher(query: Query): (paragraph: Paragraph) => FieldMatches | undefined {
  const matchesIn = textMatcher(query)
  return (paragraph) => {
    let found: Record<string, readonly number[]> | undefined
    for (const field of richtextKeys(paragraph)) {
      const offsets = matchesIn(richTextOf(paragraph, field) ?? emptyRichText)
      if (offsets.length > 0) (found ??= {})[field] = offsets
    }
    return found
  }
}
