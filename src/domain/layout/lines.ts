import {
  type DocumentFormat,
  type ElementFormat,
  emptyRichText,
  imageParagraphSize,
  listKinds,
  type Paragraph,
  type RichText,
  subRichText,
} from '#domain/document'
import { elementFormatOf, type LayoutFormat } from './layout-format'
import { wrapMeasured } from './measured-lines'
import { paperWords } from './paper-words'
import { isTypeface } from './typefaces/letter-width'
import { isOneLine, wrapText } from './wrap'

/** Characters in a line of either side of a dual dialogue or a two-column element. */
const columnWidth = 28
/** How far the cues of a dual dialogue stand in. */
export const dualCueIndent = 8

/** A page's measures are those of a typewriter with twelve points and ten characters to the inch. */
const emPerCell = 0.6
const cellsPerInch = 10

/** How far a first line stands in, in characters. In prose it is given in centimetres, whatever the typeface. */
export const firstIndentOf = ({ firstIndent = 0 }: ElementFormat, { typeface }: LayoutFormat): number =>
  isTypeface(typeface) ? (firstIndent / 2.54) * cellsPerInch : firstIndent

/** The width that the format gives a paragraph. */
function elementWidth(paragraph: Paragraph, format: LayoutFormat): number {
  const own = elementFormatOf(paragraph, format)
  const width = own.width ?? format.page.width
  return listKinds.has(paragraph.kind) ? width - (paragraph.listLevel ?? 0) * (own.indent ?? 0) : width
}

/** The width that a narrow window leaves to a paragraph, in characters of its own size. */
function reflowedWidth(paragraph: Paragraph, format: LayoutFormat, textWidth: number): number {
  const { indent = 0, fontScale = 1 } = elementFormatOf(paragraph, format)
  const { renderScale = 1, sideBySide } = format.measure ?? {}
  const inset = paragraph.dualSide && sideBySide ? indent / 2 : indent
  const level = paragraph.kind === 'list' ? (paragraph.listLevel ?? 0) * indent * renderScale : 0
  return Math.floor((textWidth - Math.round(renderScale * inset) - level) / fontScale)
}

/** Characters of the page's own size that fit in a line of the paragraph. */
export function layoutWidth(paragraph: Paragraph, format: LayoutFormat): number {
  const { measure, page } = format
  const { fontScale = 1 } = elementFormatOf(paragraph, format)
  const own =
    measure?.textWidth === undefined
      ? elementWidth(paragraph, format)
      : reflowedWidth(paragraph, format, measure.textWidth)
  const isWhole = own === Math.round(page.width / fontScale)
  const width = isWhole ? page.width : fontScale === 1 ? own : Math.min(page.width, own * fontScale)
  return paragraph.dualSide && measure?.sideBySide && !isTypeface(format.typeface) ? Math.round(width / 2) : width
}

/** Lines of a narrow window stand this much further apart. */
const reflowedPitch = 1.2

/** Lines that a picture takes, without those of the text under it. On a narrow window it is as wide as the text. */
export function imageLines({ kind, imageSize }: Paragraph, { paperWidth, page }: DocumentFormat): number {
  if (kind !== 'image' || !imageSize) return 0
  const { lines, chars } = imageParagraphSize(imageSize)
  const share = paperWidth === undefined ? 1 : Math.min(1, page.width / reflowedPitch / chars)
  return Math.max(1, Math.floor(lines * share))
}

/**
 * Footnote marks as wide as their labels. Lines are cut from the text itself, in which every mark is one character, so
 * that places in the lines are places in the text.
 */
function wrapWithLabels(content: RichText, labels: Readonly<Record<string, string>>, wrap: (text: string) => string[]) {
  const marks = (content.ranges ?? []).flatMap(({ start, attrs }) => {
    const extra = attrs.footnote ? (labels[attrs.footnote]?.length ?? 1) - 1 : 0
    return extra > 0 ? [{ start, extra }] : []
  })
  if (!marks.length) return wrap(content.text)
  const labelled = marks.reduceRight(
    (text, { start, extra }) => text.slice(0, start + 1) + '*'.repeat(extra) + text.slice(start + 1),
    content.text,
  )
  let end = 0
  let start = 0
  return wrap(labelled).map((line) => {
    end += line.length
    const next = marks.reduce((offset, mark) => (mark.start < offset ? offset - mark.extra : offset), end)
    const own = content.text.slice(start, next)
    start = next
    return own
  })
}

function textLines(paragraph: Paragraph, own: ElementFormat, format: LayoutFormat): string[] {
  const { measure, footnoteLabels, typeface } = format
  const { content = emptyRichText } = paragraph
  const width = layoutWidth(paragraph, format)
  const firstIndent = firstIndentOf(own, format)
  if (isTypeface(typeface)) {
    const { fontScale = 1 } = own
    const column = paragraph.dualSide ? (measure?.columnRatio ?? 1) : 1
    return wrapMeasured(content, {
      typeface,
      width: (width * emPerCell * column) / fontScale,
      firstIndent: (firstIndent * emPerCell) / fontScale,
      format: own,
      footnoteLabels,
    })
  }
  const wrap = (text: string) => (isOneLine(text, width - firstIndent) ? [text] : wrapText(text, width, firstIndent))
  return footnoteLabels ? wrapWithLabels(content, footnoteLabels, wrap) : wrap(content.text)
}

/** The lines of one of two texts side by side. Only a dual dialogue has cues above them. */
export interface Column {
  cue: string[]
  text: string[]
}

/** One field of an element that has two columns. */
export const columnFieldLines = (field: string, { text }: RichText = emptyRichText): string[] =>
  wrapText(text, /haracter$/.test(field) ? columnWidth - dualCueIndent : columnWidth)

/** Both texts of an element that has two next to each other. */
export function columnLines(paragraph: Paragraph): { left: Column; right: Column } {
  const column = (cue: 'character' | 'rightCharacter', text: 'content' | 'rightContent') => ({
    cue: paragraph.kind === 'dual' ? columnFieldLines(cue, paragraph[cue]) : [],
    text: columnFieldLines(text, paragraph[text]),
  })
  return { left: column('character', 'content'), right: column('rightCharacter', 'rightContent') }
}

/**
 * The lines that a paragraph takes on the page: the same on every machine, character for character. Joined they are
 * its text, except where two columns stand side by side; these give the longer one.
 */
export function lines(paragraph: Paragraph, format: LayoutFormat): readonly string[] {
  const own = elementFormatOf(paragraph, format)
  if (paragraph.kind !== 'dual' && !own.twoColumn) return textLines(paragraph, own, format)
  const [left, right] = Object.values(columnLines(paragraph)).map(({ cue, text }) => [...cue, ...text])
  return right!.length > left!.length ? right! : left!
}

/**
 * The lines of a cue that says by itself that its character goes on: one more where that no longer fits behind the name.
 * Joined they are the name alone, so that the last one may be empty.
 */
export function continuedLines(paragraph: Paragraph, format: LayoutFormat): readonly string[] {
  const name = paragraph.content?.text ?? ''
  let start = 0
  return lines({ ...paragraph, content: { ...paragraph.content, text: `${name} ${paperWords.contd}` } }, format).map(
    (line) => {
      const own = name.slice(start, start + line.length)
      start += line.length
      return own
    },
  )
}

/** The lines of a piece of a paragraph's text, as they are where a page begins or ends with it. */
export function partLines(paragraph: Paragraph, format: LayoutFormat, start: number, end?: number): readonly string[] {
  const own = elementFormatOf(paragraph, format)
  const content = subRichText(paragraph.content ?? emptyRichText, start, end === undefined ? end : end - start)
  return textLines({ ...paragraph, content }, start > 0 ? { ...own, firstIndent: 0 } : own, format)
}
