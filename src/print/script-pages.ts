import { alternatesIn } from '#domain/assistant'
import {
  cueParts,
  type Document,
  type ElementFormat,
  emptyRichText,
  formatSceneNumber,
  listKinds,
  type Paragraph,
  paletteColor,
  type RichText,
  type SceneNumber,
  speechKinds,
} from '#domain/document'
import type { Id } from '#domain/ids'
import {
  columnLines,
  type DocumentAnalysis,
  dualCueIndent,
  elementFormatOf,
  emptySheet,
  firstIndentOf,
  footnoteFormat,
  footnoteRule,
  imageLines,
  indentFromTheRight,
  type LayoutFormat,
  layoutWidth,
  type PageBreak,
  type PageEnd,
  type ParagraphAnalysis,
  papers,
  paperWords,
  placeNotes,
  type Run,
  revisionMarks,
  runsFromTheRight,
  type Sheet,
  type TextStyle,
} from '#domain/layout'
import { lookUp } from '#domain/look-up'
import { changeStyle, type MarkOptions } from './change-marks'
import { looks, shadeColor } from './looks'
import { continuedRow, continuesRow, markColumn, type PageFrame, rightNumberColumn } from './page-frame'
import { character, type GridPlace, line, type PageGrid } from './page-grid'
import type { Revision } from './request'
import { formatStyle, type RunOptions, textRuns } from './text-runs'

export interface ScriptPage {
  /** Counted from 0. */
  page: number
  number: SceneNumber
  sheet: Sheet
  /** Whether any of the printed paragraphs stands on it, and whether one of these has changed there. */
  hasText: boolean
  hasChanges: boolean
  revision?: Revision
}

export interface ScriptPagesOptions {
  document: Document
  format: LayoutFormat
  analysis: DocumentAnalysis
  grid: PageGrid
  frame: PageFrame
  /** Numbers of scenes, where they are printed. */
  sceneNumber: (sceneId: Id | undefined) => string | undefined
  scriptId: Id
  /** The revision in which a page was handed out last. */
  revisionOf: (number: SceneNumber) => Revision | undefined
  /** What changed on a page on which nothing else did. */
  changedEndsOf: (number: SceneNumber) => readonly PageEnd[]
  /** Where a page has changed that has no other mark. */
  changedEdgeOf: (number: SceneNumber) => 'first' | 'last' | undefined
  changes: MarkOptions
  /** Whose lines are shaded, and whose have a colour, by the names in the cues in lower case. */
  shadedCharacter?: string
  characterColors?: Readonly<Record<string, string>>
  /** Scenes to print; all others leave their place empty. */
  scenes?: ReadonlySet<Id>
}

const dialogueNumberColor = '#a0a0a0'
const dialogueNumber = (number: number, side = '') =>
  `${formatSceneNumber({ number }, { numbers: { digits: 3 } })}${side} `

const spokenKinds: ReadonlySet<string> = new Set(['character', ...speechKinds])

/** Between the columns of a dual dialogue, in characters. */
const gutter = 2

/** Between a list's marks and its text, in characters. */
const markerGap = 1
const boxSize = 0.75 * line
const barWidth = 1.5

/** A text in the lines that the layout gave it. */
function runsOfLines(text: RichText, lines: readonly string[], options: RunOptions): Run[][] {
  let end = 0
  return lines.map(({ length }) => {
    end += length
    return textRuns(text, end - length, length, options)
  })
}

/** Writes the script's paragraphs on the pages that its layout gave them, line by line as it laid them out. */
class ScriptWriter {
  readonly pages: ScriptPage[] = []
  /** The next free line of the page. */
  private row = 0
  /** Whether what is written now is printed or only takes its room. */
  private isPrinted = true
  /** The scene that goes on from the page before. */
  private continuedScene?: Id
  /** Other wordings of the paragraph before them, counted from 0 for each. */
  private readonly alternates: ReadonlyMap<Id, number>

  constructor(private readonly options: ScriptPagesOptions) {
    const { order, paragraphs } = options.document
    const alternatesOf = (id: Id) => (paragraphs[id] ? alternatesIn({ paragraphs }, paragraphs[id]) : [])
    this.alternates = new Map(order.flatMap((id) => alternatesOf(id).map((own, index) => [own, index])))
    this.beginPage(0, options.analysis.firstPage)
  }

  private get page(): ScriptPage {
    return this.pages.at(-1)!
  }

  private beginPage(page: number, number: SceneNumber, sceneId?: Id): void {
    const sheet = emptySheet(papers[this.options.grid.paper])
    const own = { page, number, sheet, hasText: false, hasChanges: false, revision: this.options.revisionOf(number) }
    this.pages.push(own)
    this.continuedScene = sceneId
    this.row = 0
  }

  /** What stands around the text is known once the text is: it may name the page's revision. */
  private endPage(sceneId?: Id): void {
    const behind = this.row
    this.writeNotes()
    const { frame } = this.options
    const { texts } = this.page.sheet
    // In the order in which they are read and copied.
    texts.unshift(...frame.head(this.page, this.continuedScene))
    texts.push(...frame.foot(this.page, sceneId))
    const rows = { scene: continuedRow, cue: 0, more: behind, sceneEnds: continuesRow(this.options.grid) }
    for (const end of this.options.changedEndsOf(this.page.number)) {
      this.row = rows[end]
      this.writeMark('*')
    }
    const edge = this.page.hasChanges ? undefined : this.options.changedEdgeOf(this.page.number)
    if (!edge) return
    this.row = edge === 'first' ? 0 : Math.max(0, behind - 1)
    this.writeMark('*')
  }

  private writeNotes(): void {
    const { analysis, document, grid } = this.options
    const { page, sheet } = this.page
    const notes = analysis.pageNotes[page]
    if (!notes || !this.isPrinted) return
    const { height, tops } = placeNotes(notes)
    const top = grid.lines - height
    const { top: above, width } = footnoteRule
    sheet.boxes.push({ ...looks.rule, x: grid.x(0), y: grid.y(top + above), width: width * character, height: 0.5 })
    notes.forEach(({ id, content, lines, from, to }, index) => {
      const note = { ...document.paragraphs[id]!, content, format: footnoteFormat }
      this.row = top + tops[index]!
      this.writeLines(note, { lines, lineUnits: 0, page, pages: [page] }, footnoteFormat, from, to)
    })
  }

  private text(runs: readonly Run[], place: GridPlace): void {
    if (!this.isPrinted) return
    this.page.hasText = true
    this.page.sheet.texts.push(...this.options.grid.place(runs, place))
  }

  write(paragraph: Paragraph, analysis: ParagraphAnalysis): void {
    const { scenes } = this.options
    this.isPrinted = !scenes || (analysis.sceneId !== undefined && scenes.has(analysis.sceneId))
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

  /** The style of whoever speaks. `besideOthers`: where a shade over the whole line would be on somebody else's, too. */
  private speechStyle(speaker = '', besideOthers = false): TextStyle {
    const { characterColors, shadedCharacter } = this.options
    const color = lookUp(characterColors, speaker)
    if (color) return { background: paletteColor(color, 10) }
    return besideOthers && speaker === shadedCharacter ? { background: shadeColor } : {}
  }

  /** Shades what was written of a speech since a row, where the pages are for the one who speaks. */
  private shadeSpeech(speaker: string | undefined, from: number): void {
    const { grid, shadedCharacter } = this.options
    if (!speaker || speaker !== shadedCharacter || !this.isPrinted) return
    const height = grid.y(this.row) - grid.y(from)
    this.page.sheet.boxes.push({ ...looks.shade, x: 0, y: grid.y(from), width: papers[grid.paper].width, height })
  }

  /** Ends the page and begins the next one, with a speech that goes on under its cue again. */
  private turn({ speaker, sceneMarker, nextPage, nextPageNumber }: PageBreak): void {
    const cue = this.options.format.elements.character ?? {}
    const column = cue.indent ?? 0
    const sceneId = this.isPrinted ? sceneMarker : undefined
    if (speaker) this.text([{ text: paperWords.more }], { column, row: this.row })
    this.endPage(sceneId)
    this.beginPage(nextPage, nextPageNumber, sceneId)
    if (!speaker) return
    const style = { ...formatStyle(cue), ...this.speechStyle(speaker) }
    this.text([{ ...style, text: `${speaker.toUpperCase()} ${paperWords.contd}` }], { column, row: 0 })
    this.row = 1
    this.shadeSpeech(speaker, 0)
  }

  finish(): ScriptPage[] {
    this.endPage()
    return this.pages
  }

  private writeLines(
    paragraph: Paragraph,
    analysis: ParagraphAnalysis,
    format: ElementFormat,
    from: number,
    to: number,
  ) {
    const top = this.row
    if (paragraph.kind === 'dual' || format.twoColumn) this.writeColumns(paragraph, format)
    else {
      if (from === 0) this.writeBesides(paragraph, analysis, format)
      this.writeText(paragraph, analysis, format, from, to)
      this.writeBar(paragraph, top)
      if (spokenKinds.has(paragraph.kind)) this.shadeSpeech(analysis.speaker, top)
    }
    this.writeAlternateMark(paragraph.id, top)
  }

  private writeText(
    paragraph: Paragraph,
    { lines, continuing, speaker }: ParagraphAnalysis,
    format: ElementFormat,
    from: number,
    to: number,
  ): void {
    const { content = emptyRichText, listLevel = 0 } = paragraph
    const { indent: ownIndent = 0, align, caps, fontScale: scale = 1, lineHeight = 1 } = format
    const options = {
      style: { ...formatStyle(format), ...(spokenKinds.has(paragraph.kind) && this.speechStyle(speaker)) },
      caps,
      footnoteLabels: this.options.format.footnoteLabels,
      changeStyle: changeStyle(paragraph, this.options.changes),
    }
    const marks = revisionMarks(paragraph, lines, this.options.changes)
    const takesUpAgain = continuing && this.options.format.elements.character?.autoContd
    const firstIndent = firstIndentOf(format, this.options.format)
    const width = layoutWidth(paragraph, this.options.format)
    const fromTheRight = runsFromTheRight(content.text)
    const indent = listKinds.has(paragraph.kind) ? ownIndent * (1 + listLevel) : ownIndent
    const column = fromTheRight ? indentFromTheRight(indent, width, this.options.grid.width) : indent
    let start = 0
    for (let index = 0; index < to; index++) {
      const { length } = lines[index]!
      if (index >= from) {
        const runs = textRuns(content, start, length, options)
        if (takesUpAgain && index === lines.length - 1)
          runs.push({ ...options.style, text: length > 0 ? ` ${paperWords.contd}` : paperWords.contd })
        this.text(runs, {
          column: column + (index === 0 ? (fromTheRight ? -firstIndent : firstIndent) : 0),
          row: this.row + ((lineHeight - 1) * scale) / 2,
          width,
          align,
          scale,
          fromTheRight,
        })
        this.writeMark(marks[index])
        this.row += lineHeight * scale
      }
      start += length
    }
  }

  private writeMark(mark = ''): void {
    if (!mark) return
    if (this.isPrinted) this.page.hasChanges = true
    if (this.options.changes.showStars)
      this.text([{ text: mark }], { column: markColumn(this.options.grid), row: this.row })
  }

  /** What stands beside a paragraph's first line, and the picture above it. */
  private writeBesides(paragraph: Paragraph, analysis: ParagraphAnalysis, format: ElementFormat): void {
    const { grid, sceneNumber } = this.options
    const { row } = this
    const { indent = 0 } = format
    const number = sceneNumber(paragraph.id)
    if (number) {
      const { bold, numbersOnRight } = this.options.format.elements.scene ?? {}
      this.text([{ text: number, bold }], { column: -grid.left, row, width: grid.left, align: 'center' })
      if (numbersOnRight) this.text([{ text: number, bold }], { column: rightNumberColumn(grid), row })
    }
    if (paragraph.kind === 'character' && paragraph.dialogueNumber !== undefined) {
      const text = dialogueNumber(paragraph.dialogueNumber)
      this.text([{ text, color: dialogueNumberColor }], { column: indent - text.length, row })
    }
    this.writeMarker(paragraph, analysis, format)
    this.writeImage(paragraph)
  }

  /** What stands in front of a list's item or a footnote. */
  private writeMarker(
    { id, kind, content = emptyRichText, listLevel = 0, checked }: Paragraph,
    { listNumber = 1 }: ParagraphAnalysis,
    format: ElementFormat,
  ) {
    const { grid } = this.options
    const { indent = 0, lineHeight = 1, fontScale: scale = 1 } = format
    const end = indent * (1 + listLevel) - markerGap
    const fromTheRight = runsFromTheRight(content.text)
    const row = this.row + ((lineHeight - 1) * scale) / 2
    if (kind === 'list-check') {
      const y = grid.y(row) + (line - boxSize) / 2
      const x = fromTheRight ? grid.x(grid.width - end) : grid.x(end) - boxSize
      const box = { x, y, width: boxSize, height: boxSize }
      if (this.isPrinted) this.page.sheet.boxes.push({ ...(checked ? looks.tickedBox : looks.box), ...box })
      return
    }
    const marker: Readonly<Record<string, string | undefined>> = {
      list: '•',
      'list-numbered': fromTheRight ? `.${listNumber}` : `${listNumber}.`,
      footnote: this.options.format.footnoteLabels?.[id],
    }
    const text = marker[kind]
    const place = fromTheRight ? { column: grid.width - end } : { column: 0, align: 'right' as const }
    if (text) this.text([{ text }], { ...place, row, width: end, scale })
  }

  /** Tells other wordings from the script's own by a rule beside them, and one from the next by a shade. */
  private writeAlternateMark(id: Id, from: number): void {
    const { grid } = this.options
    const index = this.alternates.get(id)
    if (index === undefined || this.row <= from) return
    const place = { y: grid.y(from), height: grid.y(this.row) - grid.y(from) }
    const left = grid.x(-1)
    if (index % 2 === 0)
      this.page.sheet.boxes.push({ ...looks.shade, x: left, width: grid.x(grid.width) - left, ...place })
    this.page.sheet.boxes.push({ ...looks.alternateBar, x: left - 2, width: 2, ...place })
  }

  /** The bar beside a quotation, as high as what of it stands on the page. */
  private writeBar({ kind, content }: Paragraph, from: number): void {
    const { grid } = this.options
    if (kind !== 'quote' || !this.isPrinted) return
    this.page.sheet.boxes.push({
      ...looks.bar,
      x: runsFromTheRight(content?.text ?? '') ? grid.x(grid.width) - barWidth : grid.x(0),
      y: grid.y(from),
      width: barWidth,
      height: grid.y(this.row) - grid.y(from),
    })
  }

  private writeImage(paragraph: Paragraph): void {
    const { grid, scriptId, format } = this.options
    const { imageKey, imageSize } = paragraph
    const height = imageLines(paragraph, format)
    if (this.isPrinted && height && imageSize) {
      const [pixelWidth, pixelHeight] = imageSize
      const size = { width: (height * grid.pitch * pixelWidth) / pixelHeight, height: height * grid.pitch }
      const place = { x: grid.x(0), y: grid.y(this.row), ...size }
      if (imageKey) this.page.sheet.pictures.push({ ...place, scriptId, imageKey })
      else this.page.sheet.boxes.push({ ...looks.frame, ...place })
    }
    this.row += height
  }

  /** Two texts side by side. No page ends inside them; what is longer than a page goes on on a sheet more. */
  private writeColumns(paragraph: Paragraph, format: ElementFormat): void {
    const { grid, changes, format: documentFormat } = this.options
    const { content, character, rightContent, rightCharacter, dialogueNumber: number } = paragraph
    const isDual = paragraph.kind === 'dual'
    const { left, right } = columnLines(paragraph)
    const cueStyle = formatStyle(documentFormat.elements.character ?? {})
    const rightColumn = Math.ceil((grid.width + gutter) / 2)

    const marks = revisionMarks(paragraph, [], changes)
    const sides = [
      { lines: left, text: content, cue: character, column: 0, letter: '' },
      { lines: right, text: rightContent, cue: rightCharacter, column: rightColumn, letter: 'r' },
    ].map(({ lines, text = emptyRichText, cue = emptyRichText, column, letter }) => {
      const speech = isDual ? this.speechStyle(cueParts(cue.text).name, true) : {}
      const style = { style: { ...formatStyle(format), ...speech }, changeStyle: changeStyle(paragraph, changes) }
      const name = runsOfLines(cue, lines.cue, { style: { ...cueStyle, ...speech }, caps: true })
      const prefix = number === undefined ? '' : dialogueNumber(number, letter)
      name[0]?.unshift({ text: prefix, color: dialogueNumberColor })
      return [
        ...name.map((runs, index) => ({
          runs,
          column: column + dualCueIndent - (index === 0 ? prefix.length : 0),
        })),
        ...runsOfLines(text, lines.text, style).map((runs) => ({ runs, column })),
      ]
    })

    for (let index = 0; index < Math.max(...sides.map(({ length }) => length)); index++) {
      if (this.row >= grid.lines) {
        this.endPage()
        this.beginPage(this.page.page, this.page.number)
      }
      const pair = sides.flatMap((side) => side[index] ?? [])
      for (const { runs, column } of pair) this.text(runs, { column, row: this.row })
      this.writeMark(marks[index])
      this.row += 1
    }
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
