import type { TextDecoration } from './decorations-plugin'

/**
 * The layout decides where lines end, and the browser finds the same places by itself in ordinary text: it breaks
 * behind blanks and between hyphenated letters, and each character is one cell wide. Wherever a browser might see it
 * another way, the line's end has to be forced.
 */

/** Words in which no browser sees a place to break. */
const plainWord = /^[([]*[\p{Script=Latin}\d'’.,:;"“”‘]*(?:[!?…)\]][!?….,)\]"'”’]*)?$/u
/** Text whose characters are one cell wide each. A letter with a loose accent has two characters in one cell. */
const plainCells = /^[ -~\u00a1-\u017f‘’“”–—…]*$/
const letterHyphen = /\p{Script=Latin}-$/u
const firstLetter = /^\p{Script=Latin}/u

/** Browsers take a dash made of hyphens apart, and leave what fits of it on the line before. */
const startsWithDash = /^[^ -]*--|^-/

const firstWord = (line: string) => /^[^ -]*/.exec(line)![0]

const endsByItself = (line: string, next: string) =>
  plainCells.test(line) &&
  plainWord.test(firstWord(next)) &&
  !startsWithDash.test(next) &&
  (line.endsWith(' ') || (letterHyphen.test(line) && firstLetter.test(next)))

/** The blanks at which lines end. The browser counts them where it was told that a line begins behind them. */
export function blanksAtEnds(lines: readonly string[]): readonly TextDecoration[] {
  let end = 0
  return lines.slice(0, -1).flatMap((line) => {
    end += line.length
    const blanks = /(?<! ) *$/.exec(line)![0].length
    return blanks > 0 ? [{ start: end - blanks, end, className: 'line-end' }] : []
  })
}

/** Offsets at which the browser has to be told that a line begins: everywhere, or only where it wouldn't find it. */
export function forcedBreaks(lines: readonly string[], areAllForced = false): number[] {
  const breaks: number[] = []
  let offset = 0
  lines.forEach((line, index) => {
    // An empty one only has what the page adds to a cue.
    const next = lines[index + 1] || undefined
    offset += line.length
    if (next !== undefined && !line.endsWith('\n') && (areAllForced || !endsByItself(line, next))) breaks.push(offset)
  })
  return breaks
}
