import { type Attributes, type RichText, subRichText } from '#domain/document'
import { deleteOps, type TextOp } from '#domain/operations'
import { type Match, type Query, textMatcher } from './matcher'

const withCapital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

/** "CONDUCTOR" was typed as a cue says it; capitals among other letters are meant: "Anne-Marie", "McCoy". */
const asWord = (text: string) =>
  text === text.toUpperCase() ? text.toLowerCase().replace(/[\p{L}\p{M}\p{N}'’]+/gu, withCapital) : withCapital(text)

/** A sign or a digit is its own capital. */
const hasCase = (text: string) => text.toLowerCase() !== text.toUpperCase()

/**
 * The replacement in the case of what it replaces: NIGHT becomes DAY and Night becomes Day. Of one capital letter by
 * itself nobody knows whether it begins a word or shouts: `singleCapital` says how it is taken.
 */
function inCaseOf(matched: string, replacement: string, singleCapital: 'word' | 'shout'): string {
  if (!hasCase(matched)) return replacement
  const isShouted = matched === matched.toUpperCase()
  const isCapitalized = matched === withCapital(matched.toLowerCase())
  if (isCapitalized && (!isShouted || singleCapital === 'word')) return asWord(replacement)
  return isShouted ? replacement.toUpperCase() : replacement
}

const keptMarks = ['b', 'i', 'u'] as const

/** Bold, italic and underline go on where all of the replaced text had them. */
function marksOver({ text, ranges = [] }: RichText): Attributes {
  const covers = (mark: (typeof keptMarks)[number]) =>
    ranges.reduce((sum, { start, end, attrs }) => (attrs[mark] ? sum + end - start : sum), 0) === text.length
  return Object.fromEntries(keptMarks.filter(covers).map((mark) => [mark, true]))
}

export interface Replacement {
  /** In whatever case it was typed. */
  text: string
  keepCase: boolean
  singleCapital: 'word' | 'shout'
}

/**
 * Puts the replacement in place of the matches of one text. A match that doesn't stand there any more is left alone.
 * `replaced` tells where the new words stand.
 */
export function replaceMatches(
  content: RichText,
  query: Query,
  matches: readonly Match[],
  { text, keepCase, singleCapital }: Replacement,
): { replaced: Match[]; textOps: TextOp[] } {
  const matchesIn = textMatcher({ text: query.text })
  let shift = 0
  const parts = [...matches]
    .sort((a, b) => a.offset - b.offset)
    .map(({ offset, length }) => ({ offset, matched: subRichText(content, offset, length) }))
    .filter(({ matched }) => matchesIn(matched).length > 0)
    .map(({ offset, matched }) => {
      const insert = keepCase ? inCaseOf(matched.text, text, singleCapital) : text
      const attrs = marksOver(matched)
      const pos = offset + shift
      shift += insert.length - matched.text.length
      const inserted: TextOp[] = insert ? [{ pos, insert, ...(Object.keys(attrs).length > 0 && { attrs }) }] : []
      return { replaced: { offset: pos, length: insert.length }, textOps: [...deleteOps(pos, matched), ...inserted] }
    })
  return { replaced: parts.map(({ replaced }) => replaced), textOps: parts.flatMap(({ textOps }) => textOps) }
}
