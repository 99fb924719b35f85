import { type ElementFormat, type RichText, richTextRuns } from '#domain/document'
import type { MeasureText } from './layout-format'
import { splitWords } from './wrap'

interface MeasuredText {
  measureText: MeasureText
  family: string
  /** Pixels, as are the widths. */
  size: number
  firstIndent: number
  format: ElementFormat
}

/** Text in lines of so many pixels. Joined, the lines are the text. */
export function wrapMeasured(content: RichText, pixelWidth: number, options: MeasuredText): string[] {
  const { measureText, family, size, firstIndent, format } = options
  const lines: string[] = []
  let line = ''
  let width = firstIndent
  const close = () => {
    lines.push(line)
    line = ''
    width = 0
  }
  for (const { text, attrs } of richTextRuns(content)) {
    const style = { family, size, bold: format.bold || !!attrs.b, italic: format.italic || !!attrs.i }
    for (const word of text.split(/(?<=\n)/).flatMap(splitWords)) {
      const { advance, right } = measureText(word, style)
      if (line && width + right > pixelWidth) close()
      line += word
      width += advance
      if (word.endsWith('\n')) close()
    }
  }
  return [...lines, line]
}
