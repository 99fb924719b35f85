/** A field's lines as spans of its text. */
export interface LineSpan {
  start: number
  /** Behind the last character that the caret can stand behind on this line. */
  end: number
}

export function lineSpans(lines: readonly string[]): LineSpan[] {
  let start = 0
  return lines.map((line, index) => {
    const span = { start, end: start + line.length - (index < lines.length - 1 && line.length > 0 ? 1 : 0) }
    start += line.length
    return span
  })
}

/** The line on which the caret is drawn: between two lines it stands on the lower one. */
export const lineAt = (spans: readonly LineSpan[], offset: number): number =>
  Math.max(
    0,
    spans.findLastIndex(({ start }) => start <= offset),
  )
