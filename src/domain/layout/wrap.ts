/** Characters of the East Asian scripts: a line may end behind each, but not before the marks that close a phrase. */
const wide = String.raw`\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\u3000-\u303f\uff01-\uff60`
const closing = '[、。，．！？）」』】〉》〕ーぁぃぅぇぉっゃゅょァィゥェォッャュョ]'

const symbols = new RegExp(`[\\p{So}${wide}]`, 'gu')
const hasSymbols = new RegExp(symbols.source, 'u')
const word = new RegExp(`(?:\\p{So}?[^ \\-\\p{So}${wide}]+|\\p{So}|[${wide}]${closing}*|-)(?: +|-+ *)?`, 'gu')
const plainWord = /(?:[^ -]+|-)(?: +|-+ *)?/g

const wideOrFeed = new RegExp(`[\\n${wide}]`, 'u')

/** An emoji or an ideograph is as wide as it is high, which is more than a letter. */
const symbolWidth = 1.667

/**
 * The pieces between which a line may end, each with the blanks or hyphens behind it; joined they are the text again.
 * Blanks in front of everything are a piece of their own.
 */
export function splitWords(text: string): string[] {
  const words = text.match(hasSymbols.test(text) ? word : plainWord) ?? []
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
  const widthOf = hasSymbols.test(text) ? widthWithSymbols : undefined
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
      const room = hyphens ? Math.min(capacity - (next - hyphens - start), hyphens - 1) : 0
      if (room > 0) close(next - hyphens + room)
      else if (end > start) close(end)
    }
    end = next
  }
  lines.push(text.slice(start))
}

/** Whether a text is one line without a closer look. Emoji in it are not weighed. */
export const isOneLine = (text: string, capacity: number): boolean => text.length <= capacity && !wideOrFeed.test(text)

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
