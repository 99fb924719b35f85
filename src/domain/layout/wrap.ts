import { hasPlainCells, symbol, textCells, wide } from './typefaces/cells'

/** Between ideographs a line may end anywhere, but not behind an opening bracket nor before what closes a phrase. */
const opening = '「『（〔［｛〈《【'
const closing = '、。，．・：；！？）」』】〉》〕］｝ーぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮ々'

const letters = `[^ \\-\\p{So}${wide}]+`
const ideograph = `[${opening}]*[${wide}]\\p{M}*(?:[${closing}]\\p{M}*)*`
const word = new RegExp(`(?:${symbol}(?:${letters})?|${letters}|${ideograph}|-)(?: +|-+ *)?`, 'gu')
const plainWord = /(?:[^ -]+|-)(?: +|-+ *)?/g

/**
 * The pieces between which a line may end, each with the blanks or hyphens behind it; joined they are the text again.
 * Blanks in front of everything are a piece of their own.
 */
export function splitWords(text: string): string[] {
  const words = text.match(hasPlainCells(text) ? plainWord : word) ?? []
  const start = text.length - words.reduce((length, { length: own }) => length + own, 0)
  return start > 0 || text === '' ? [text.slice(0, start), ...words] : words
}

function wrapLine(text: string, width: number, firstIndent: number, lines: string[]): void {
  const isPlain = hasPlainCells(text)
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
    const fits = (isPlain ? bare - start : textCells(text.slice(start, bare))) <= capacity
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

const wideOrFeed = new RegExp(`[\\n${wide}]`, 'u')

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
