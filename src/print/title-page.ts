/*
 * Lays out one sheet from top to bottom: an optional logo, the title, the subtitle, the writers
 * and extra text, then two contacts at the foot. A single `row` counter is shared by the steps:
 * `write` places each line on it and moves it on, so the blocks must be written in reading order.
 * Text is wrapped to the grid's width first, and blank text yields no lines and takes no row.
 */
import { ownWords, type PageFormat } from '#domain/document'
import { emptySheet, type PlacedPicture, papers, type Sheet, type TextStyle, wrapText } from '#domain/layout'
import type { Cell } from '#protocol'
import { character, PageGrid } from './page-grid'
import type { PdfRequest } from './request'
import type { FillTemplate } from './template'
import { capitals } from './text-runs'

const margin = 10
const titleRow = 13
const logoSize = 96
const logoRow = 2
/** Between the two contacts, in characters. */
const contactGap = 2

const linesOf = (text: string, width: number) =>
  text.trim() ? text.split('\n').flatMap((own) => wrapText(own.trimEnd(), width)) : []

/**
 * The 0 keeps an empty list from giving -Infinity, so an absent contact counts as no width.
 */
const longest = (lines: readonly string[]) => Math.max(0, ...lines.map(({ length }) => length))

interface TitlePageOptions extends Pick<PdfRequest, 'document' | 'script' | 'settings'> {
  page: PageFormat
  typeface?: string
  fill: FillTemplate
  logo?: Pick<PlacedPicture, 'scriptId' | 'imageKey'>
}

/** The sheet in front of the script: its title and writers in the middle, whom to ask at the foot. */
export function titlePage({ document, script, settings, page, typeface, fill, logo }: TitlePageOptions): Sheet {
  const paper = page.paperSize ?? 'letter'
  const width = Math.floor(papers[paper].width / character) - 2 * margin
  // These values come after the spread so that they replace the format's own lines and margin.
  const grid = new PageGrid({ ...page, lines: papers[paper].lines, marginLeft: margin, width }, typeface)
  const { titlePage: own = {} } = settings
  const { say } = ownWords(document)
  const sheet = emptySheet(papers[paper])
  let row = titleRow

  const write = (lines: readonly string[], style: TextStyle, align: 'left' | 'center' | 'right') => {
    for (const text of lines) sheet.texts.push(...grid.place([{ ...style, text }], { column: 0, row: row++, align }))
  }
  const center = (text: string, style: TextStyle = {}) => write(linesOf(text, width), style, 'center')

  // Placed by measure and not through `row`, so the title starts on the same row with or without a
  // logo.
  if (logo) {
    const x = (papers[paper].width - logoSize) / 2
    sheet.pictures.push({ x, y: grid.y(logoRow), width: logoSize, height: logoSize, ...logo })
  }
  center(capitals(script.title.trim() || say('Untitled')), { bold: own.titleBold, underline: own.titleUnderline })
  row += 2
  const subtitle = script.subtitle?.trim()
  if (subtitle) {
    center(subtitle, { bold: own.subtitleBold, underline: own.subtitleUnderline })
    row += 2
  }
  const writers = script.writtenBy?.trim()
  if (writers) {
    center(own.writtenBy ?? say('Written by'))
    row += 1
    center(writers)
  }
  // Added even where no writers are named; their block takes no rows then.
  row += 4
  center(fill(own.extraInfo?.text), own.extraInfo)

  const contact = (cell: Cell | undefined, room: number) => linesOf(fill(cell?.text), room)
  const [left, right] = [contact(own.contactLeft, width), contact(own.contact, width)]
  // With a width of 60, contacts of 30 and 28 characters just fit (30 + 28 + 2). At 31 and 28 both
  // are wrapped again from their source text, to 29 each.
  const fits = longest(left) + longest(right) + contactGap <= width
  const half = Math.floor((width - contactGap) / 2)
  const [leftLines, rightLines] = fits ? [left, right] : [contact(own.contactLeft, half), contact(own.contact, half)]
  // Both end on the last line of the page, unless so much stands above that they have to begin further down.
  const foot = Math.max(grid.lines, row + 1 + Math.max(leftLines.length, rightLines.length))
  // `foot` is the row after the last one written: 3 lines with a foot of 58 take rows 55 to 57.
  row = foot - leftLines.length
  write(leftLines, own.contactLeft ?? {}, 'left')
  // Writing the left contact has moved `row` down to `foot`, so it is set anew for the right one.
  row = foot - rightLines.length
  write(rightLines, own.contact ?? {}, 'right')
  return sheet
}
