import { type ElementFormat, type RichText, richTextRuns } from '#domain/document'
import { eachWidth, type LetterWidths, type Typeface } from './typefaces/letter-width'
import { splitWords } from './wrap'

interface MeasuredText {
  typeface: Typeface | LetterWidths
  /** Of a line, in em of the text's own size; the first one is shorter by its indent. */
  width: number
  firstIndent: number
  format: ElementFormat
  footnoteLabels?: Readonly<Record<string, string>>
}

/** The size of a footnote's number beside that of the text. */
export const footnoteScale = 0.7

function characterWidths(content: RichText, { typeface, format, footnoteLabels }: MeasuredText): Uint16Array {
  const widths = new Uint16Array(content.text.length)
  let start = 0
  for (const { text, attrs } of richTextRuns(content)) {
    const slant = { bold: format.bold || !!attrs.b, italic: format.italic || !!attrs.i }
    eachWidth(text, typeface, slant, widths, start)
    if (attrs.footnote) {
      const label = footnoteLabels?.[attrs.footnote] ?? '*'
      const digits = new Uint16Array(label.length)
      eachWidth(label, typeface, slant, digits)
      widths[start] = footnoteScale * digits.reduce((sum, width) => sum + width, 0)
    }
    start += text.length
  }
  return widths
}

/** Text in lines of letters that differ in width. Joined, the lines are the text. */
export function wrapMeasured(content: RichText, options: MeasuredText): string[] {
  const { text } = content
  const widths = characterWidths(content, options)
  const capacity = options.width * 1000
  const lines: string[] = []
  let room = capacity - options.firstIndent * 1000
  let start = 0
  let end = 0
  const close = () => {
    lines.push(text.slice(start, end))
    start = end
    room = capacity
  }
  for (const word of text.split(/(?<=\n)/).flatMap(splitWords)) {
    const inkEnd = end + word.trimEnd().length
    let ink = 0
    for (let index = end; index < inkEnd; index++) ink += widths[index]!
    if (ink > room && end > start) close()
    end += word.length
    room -= ink
    for (let index = inkEnd; index < end; index++) room -= widths[index]!
    if (word.endsWith('\n')) close()
  }
  return [...lines, text.slice(start)]
}
