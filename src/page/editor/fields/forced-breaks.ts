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

const firstWord = (line: string) => /^[^ -]*/.exec(line)![0]

const endsByItself = (line: string, next: string) =>
  plainCells.test(line) &&
  plainWord.test(firstWord(next)) &&
  (line.endsWith(' ') || (letterHyphen.test(line) && firstLetter.test(next)))

/** Offsets at which the browser has to be told that a line begins; of measured lines that is every one. */
export function forcedBreaks(lines: readonly string[], areMeasured = false): number[] {
  const breaks: number[] = []
  let offset = 0
  lines.forEach((line, index) => {
    const next = lines[index + 1]
    offset += line.length
    if (next !== undefined && !line.endsWith('\n') && (areMeasured || !endsByItself(line, next))) breaks.push(offset)
  })
  return breaks
}
