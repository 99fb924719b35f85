const symbol = /\p{So}/u
const symbols = /\p{So}/gu
const word = /(?:\p{So}?[^ \-\p{So}]+|\p{So}|-)(?: +|-+ *)?/gu
const plainWord = /(?:[^ -]+|-)(?: +|-+ *)?/g

/** An emoji or dingbat is wider than the letters beside it. */
const symbolWidth = 1.667

/**
 * The pieces between which a line may end, each with the blanks or hyphens behind it; joined they are the text again.
 * Blanks in front of everything are a piece of their own.
 */
export function splitWords(text: string): string[] {
  const words = text.match(symbol.test(text) ? word : plainWord) ?? []
  const start = text.length - words.reduce((length, { length: own }) => length + own, 0)
  return start > 0 || text === '' ? [text.slice(0, start), ...words] : words
}

function widthWithSymbols(text: string): number {
  let count = 0
  const letters = text.replace(symbols, () => {
    count += 1
    return ''
  })
  return Math.round(symbolWidth * count) + letters.length
}

function wrapLine(text: string, width: number, firstIndent: number, lines: string[]): void {
  const widthOf = symbol.test(text) ? widthWithSymbols : undefined
  let capacity = width - firstIndent
  let start = 0
  let end = 0
  const close = (at: number) => {
    lines.push(text.slice(start, at))
    start = at
    capacity = width
  }
  for (const piece of splitWords(text)) {
    const next = end + piece.length
    const bare = next - (piece.length - piece.trimEnd().length)
    const fits = (widthOf ? widthOf(text.slice(start, bare)) : bare - start) <= capacity
    if (!fits) {
      // A dash made of hyphens may hang over the end of the line: what fits of it stays with its word.
      const hyphens = /[^-](--+)$/.exec(piece)?.[1]?.length ?? 0
      const room = hyphens ? capacity - (next - hyphens - start) : 0
      if (room > 0) close(next - hyphens + room)
      else if (end > start) close(end)
    }
    end = next
  }
  lines.push(text.slice(start))
}

/**
 * Text in lines of so many characters, as on a typewriter. Blanks at the end of a line stay on it and take no room;
 * words are never cut, so one that is longer than a line has it alone and runs over. Joined, the lines are the text.
 */
export function wrapText(text: string, width: number, firstIndent = 0): string[] {
  const lines: string[] = []
  let start = 0
  for (let feed = text.indexOf('\n'); feed >= 0; feed = text.indexOf('\n', start)) {
    wrapLine(text.slice(start, feed + 1), width, start === 0 ? firstIndent : 0, lines)
    start = feed + 1
  }
  wrapLine(text.slice(start), width, start === 0 ? firstIndent : 0, lines)
  return lines
}
