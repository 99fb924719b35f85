import {
  type Document,
  type ElementFormat,
  emptyRichText,
  formatSceneNumber,
  listKinds,
  type Paragraph,
  type RichText,
  type SceneNumber,
} from '#domain/document'
import type { Id } from '#domain/ids'
import {
  columnLines,
  type DocumentAnalysis,
  elementFormatOf,
  imageLines,
  type LayoutFormat,
  type PageBreak,
  type ParagraphAnalysis,
  startPageNumber,
} from '#domain/layout'
import { type PageFrame, rightNumberColumn } from './page-frame'
import type { PageGrid } from './page-grid'
import { emptySheet, line, type Run, type Sheet } from './sheet'
import { formatStyle, textRuns } from './text-runs'

export interface ScriptPage {
  /** Counted from 0. */
  page: number
  number: SceneNumber
  sheet: Sheet
}

export interface ScriptPagesOptions {
  document: Document
  format: LayoutFormat
  analysis: DocumentAnalysis
  grid: PageGrid
  frame: PageFrame
  /** Numbers of scenes, where they are printed. */
  sceneNumber: (sceneId: Id | undefined) => string | undefined
  readImage: (imageKey: string) => Uint8Array | undefined
}

const dialogueNumberColor = '#a0a0a0'
const dialogueNumber = (number: number, side = '') =>
  `${formatSceneNumber({ number }, { numbers: { digits: 3 } })}${side} `

/** Between the columns of a dual dialogue, in characters. */
const gutter = 2
/** How far its cues stand in. */
const dualCueIndent = 8

/** The mark in front of a list's item. */
function listMarker({ kind, checked }: Paragraph, { listNumber = 1 }: ParagraphAnalysis): string {
  if (kind === 'list-numbered') return `${listNumber}.`
  return kind === 'list-check' ? (checked ? '[x]' : '[ ]') : '•'
}

/** Writes the script's paragraphs on the pages that its layout gave them, line by line as it laid them out. */
class ScriptWriter {
  readonly pages: ScriptPage[] = []
  /** The next free line of the page. */
  private row = 0

  constructor(private readonly options: ScriptPagesOptions) {
    const { document, frame } = options
    const number = startPageNumber(document)
    this.pages.push({ page: 0, number, sheet: { ...emptySheet(), texts: frame.head({ page: 0, number }) } })
  }

  private get page(): ScriptPage {
    return this.pages.at(-1)!
  }

  private text(runs: readonly Run[], place: Parameters<PageGrid['place']>[1]): void {
    this.page.sheet.texts.push(...this.options.grid.place(runs, place))
  }

  write(paragraph: Paragraph, analysis: ParagraphAnalysis): void {
    const format = elementFormatOf(paragraph, this.options.format)
    let written = 0
    const writeTo = (end: number) => {
      if (written === 0 && this.row > 0) this.row += format.spaceBefore ?? 0
      if (written === 0) this.row += format.paddingTop ?? 0
      this.writeLines(paragraph, analysis, format, written, end)
      written = end
    }
    for (const pageBreak of analysis.pageBreaks ?? []) {
      if (pageBreak.line > 0) writeTo(pageBreak.line)
      this.turn(pageBreak)
    }
    writeTo(analysis.lines.length)
    this.row += format.paddingBottom ?? 0
  }

  /** Ends the page and begins the next one, with a speech that goes on under its cue again. */
  private turn({ speaker, sceneMarker, nextPage, nextPageNumber }: PageBreak): void {
    const { frame, format } = this.options
    const cue = format.elements.character ?? {}
    const indent = cue.indent ?? 0
    if (speaker) this.text([{ text: '(MORE)' }], { column: indent, row: this.row })
    this.page.sheet.texts.push(...frame.foot(this.page, sceneMarker))

    const next = { page: nextPage, number: nextPageNumber }
    this.pages.push({ ...next, sheet: { ...emptySheet(), texts: frame.head(next, sceneMarker) } })
    this.row = 0
    if (!speaker) return
    this.text([{ ...formatStyle(cue), text: `${speaker.toUpperCase()} (CONT'D)` }], { column: indent, row: 0 })
    this.row = 1
  }

  finish(): ScriptPage[] {
    this.page.sheet.texts.push(...this.options.frame.foot(this.page))
    return this.pages
  }

  private writeLines(
    paragraph: Paragraph,
    analysis: ParagraphAnalysis,
    format: ElementFormat,
    from: number,
    to: number,
  ) {
    if (paragraph.kind === 'dual' || format.twoColumn) this.writeColumns(paragraph, format, from, to)
    else {
      if (from === 0) this.writeBesides(paragraph, analysis, format)
      this.writeText(paragraph, analysis, format, from, to)
    }
  }

  private writeText(
    paragraph: Paragraph,
    { lines, continuing }: ParagraphAnalysis,
    format: ElementFormat,
    from: number,
    to: number,
  ): void {
    const { content = emptyRichText, listLevel = 0 } = paragraph
    const { indent = 0, firstIndent = 0, width, align, caps, fontScale: scale = 1, lineHeight = 1 } = format
    const options = { style: formatStyle(format), caps, footnoteLabels: this.options.format.footnoteLabels }
    const column = listKinds.has(paragraph.kind) ? indent * (1 + listLevel) : indent
    const takesUpAgain = continuing && this.options.format.elements.character?.autoContd
    let start = 0
    for (let index = 0; index < to; index++) {
      const { length } = lines[index]!
      if (index >= from) {
        const runs = textRuns(content, start, length, options)
        if (takesUpAgain && index === lines.length - 1) runs.push({ ...options.style, text: " (CONT'D)" })
        this.text(runs, {
          column: column + (index === 0 ? firstIndent : 0),
          row: this.row + ((lineHeight - 1) * scale) / 2,
          width,
          align,
          scale,
        })
        this.row += lineHeight * scale
      }
      start += length
    }
  }

  /** What stands beside a paragraph's first line, and the picture above it. */
  private writeBesides(paragraph: Paragraph, analysis: ParagraphAnalysis, format: ElementFormat): void {
    const { grid, sceneNumber } = this.options
    const { row } = this
    const { indent = 0, bold, lineHeight = 1, fontScale = 1 } = format
    const number = sceneNumber(paragraph.id)
    if (number) {
      this.text([{ text: number, bold }], { column: -grid.left, row, width: grid.left, align: 'center' })
      if (format.numbersOnRight) this.text([{ text: number, bold }], { column: rightNumberColumn(grid), row })
    }
    if (paragraph.kind === 'character' && paragraph.dialogueNumber !== undefined) {
      const text = dialogueNumber(paragraph.dialogueNumber)
      this.text([{ text, color: dialogueNumberColor }], { column: indent - text.length, row })
    }
    if (listKinds.has(paragraph.kind)) {
      const text = listMarker(paragraph, analysis)
      const column = indent * (1 + (paragraph.listLevel ?? 0)) - text.length - 1
      this.text([{ text }], { column, row: row + ((lineHeight - 1) * fontScale) / 2 })
    }
    this.writeImage(paragraph)
  }

  private writeImage(paragraph: Paragraph): void {
    const { grid, readImage } = this.options
    const { imageKey, imageSize } = paragraph
    const height = imageLines(paragraph)
    const content = height && imageKey ? readImage(imageKey) : undefined
    if (content && imageSize) {
      const [pixelWidth, pixelHeight] = imageSize
      const width = (height * line * pixelWidth) / pixelHeight
      this.page.sheet.images.push({ x: grid.x(0), y: grid.y(this.row), width, height: height * line, content })
    }
    this.row += height
  }

  private writeColumns(paragraph: Paragraph, format: ElementFormat, from: number, to: number): void {
    const { kind, content, character: cue, rightContent, rightCharacter, dialogueNumber: number } = paragraph
    const { grid } = this.options
    const columns = columnLines(paragraph)
    const startRow = this.row
    const rightColumn = Math.ceil((grid.width + gutter) / 2)
    const write = (
      texts: readonly string[],
      text: RichText | undefined,
      name: RichText | undefined,
      left: number,
      side: string,
    ) => {
      let start = 0
      texts.slice(0, to).forEach((own, index) => {
        const row = startRow + index - from
        if (kind === 'dual' && index === 0) {
          if (from > 0) return
          const prefix = number === undefined ? '' : dialogueNumber(number, side)
          const style = formatStyle(this.options.format.elements.character ?? {})
          this.text(
            [
              { text: prefix, color: dialogueNumberColor },
              ...textRuns(name ?? emptyRichText, 0, own.length, { style, caps: true }),
            ],
            { column: left + dualCueIndent - prefix.length, row },
          )
          return
        }
        if (index >= from)
          this.text(textRuns(text ?? emptyRichText, start, own.length, { style: formatStyle(format) }), {
            column: left,
            row,
          })
        start += own.length
      })
    }
    write(columns.left, content, cue, 0, '')
    write(columns.right, rightContent, rightCharacter, rightColumn, 'r')
    this.row += to - from
  }
}

/** The script on its sheets: every line and every page end is that of the layout. */
export function scriptPages(options: ScriptPagesOptions): ScriptPage[] {
  const { document, analysis } = options
  const writer = new ScriptWriter(options)
  for (const id of document.order) {
    const paragraph = document.paragraphs[id]
    const entry = analysis.paragraphs.get(id)
    if (paragraph && entry) writer.write(paragraph, entry)
  }
  return writer.finish()
}
