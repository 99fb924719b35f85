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
  matchCase?: boolean
  wholeWords?: boolean
}

/** A stretch of a text that holds the query. Letters with loose accents make it longer than the query. */
export interface Match {
  offset: number
  length: number
}

/** Field of a paragraph → the matches in its text, in their order. */
export type FieldMatches = Readonly<Record<string, readonly Match[]>>

/** Every character keeps its place: by itself "İ" would become two. */
function foldCase(text: string): string {
  const lower = text.toLowerCase()
  if (lower.length === text.length) return lower
  return Array.from(text, (letter) => letter.toLowerCase().slice(0, letter.length)).join('')
}

/** Nobody types the quotation marks that "Smart quotes" writes. */
const plainQuotes = (text: string): string => text.replace(/[‘’]/g, "'").replace(/[“”]/g, '"')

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

const letters = new Intl.Segmenter(undefined, { granularity: 'grapheme' })

/** "…" is one character, and three dots to whoever types them. */
const hasDots = (text: string) => /…|\.{3}/.test(text)

/**
 * "ü" can be written as one character or as "u" with a loose accent. Here it is one, and `places` says where each
 * character stands in the text; nothing for those within a letter.
 */
function composed(text: string, partsDots: boolean): { text: string; places?: readonly (number | undefined)[] } {
  const dots = partsDots && text.includes('…')
  if (!dots && text.normalize('NFC') === text) return { text }
  const places: (number | undefined)[] = []
  let whole = ''
  for (const { segment, index } of letters.segment(text)) {
    const letter = dots && segment === '…' ? '...' : segment.normalize('NFC')
    const isSame = letter.length === segment.length
    for (let inner = 0; inner < letter.length; inner++)
      places.push(isSame ? index + inner : inner === 0 ? index : undefined)
    whole += letter
  }
  return { text: whole, places: [...places, text.length] }
}

const endsInWord = /[\p{L}\p{M}\p{N}_]$/u
const beginsWithWord = /^[\p{L}\p{M}\p{N}_]/u

/** A letter outside the common planes takes two places. */
const longestLetter = 2

/** Where a text of the document holds the query. */
export function textMatcher(query: Query): (content: RichText) => Match[] {
  const foldQuotes = /['"‘’“”]/.test(query.text) ? plainQuotes : (text: string) => text
  const fold = (text: string) => (query.matchCase ? foldQuotes(text) : foldCase(foldQuotes(text)))
  const partsDots = hasDots(query.text)
  const wanted = fold(composed(query.text, partsDots).text)
  const { length } = wanted
  const opens = query.wholeWords === true && beginsWithWord.test(wanted)
  const closes = query.wholeWords === true && endsInWord.test(wanted)
  const stands = (text: string, at: number) =>
    !(opens && endsInWord.test(text.slice(Math.max(0, at - longestLetter), at))) &&
    !(closes && beginsWithWord.test(text.slice(at + length, at + length + longestLetter)))
  return (content) => {
    const matches: Match[] = []
    if (length === 0) return matches
    const { text: whole, places } = composed(content.ranges ? readableText(content) : content.text, partsDots)
    const text = fold(whole)
    for (let at = text.indexOf(wanted); at >= 0; ) {
      const [start, end] = places ? [places[at], places[at + length]] : [at, at + length]
      const found = start !== undefined && end !== undefined && stands(text, at)
      if (found) matches.push({ offset: start, length: end - start })
      at = text.indexOf(wanted, at + (found ? length : 1))
    }
    return matches
  }
}

/** The same for all fields of a paragraph; nothing where none matches. */
export function paragraphMatcher(query: Query): (paragraph: Paragraph) => FieldMatches | undefined {
  const matchesIn = textMatcher(query)
  return (paragraph) => {
    let found: Record<string, readonly Match[]> | undefined
    for (const field of richtextKeys(paragraph)) {
      const matches = matchesIn(richTextOf(paragraph, field) ?? emptyRichText)
      if (matches.length > 0) (found ??= {})[field] = matches
    }
    return found
  }
}
