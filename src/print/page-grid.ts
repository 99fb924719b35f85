import type { PageFormat } from '#domain/document'
import { drawnCells, isTypeface, type PaperSize, type PlacedText, papers, type Run, textWidth } from '#domain/layout'

/** Sizes of the typewriter's grid, in points. */
export const character = 7.2
export const line = 12

/** Where a text stands on a page's grid: in characters from the text's left edge, in lines from its first line. */
export interface GridPlace {
  column: number
  row: number
  /** Characters that the text has; it keeps to one side of them or to the middle. */
  width?: number
  align?: 'left' | 'center' | 'right'
  /** Relative to the size of the script. */
  scale?: number
  /** Its paragraph runs from the right, whatever this line begins with. */
  fromTheRight?: boolean
}

/** Upper edge of the first line of a page. */
const top = 72

/** Behind the text there is (MORE), (CONTINUED) and the footer. */
const linesBelow = 3
const lowestMargin = 24

/** Blanks at the end of a line take no room, and nobody wants them underlined. */
function trimmed(runs: readonly Run[]): Run[] {
  const kept = [...runs]
  while (kept.length) {
    const last = kept.pop()!
    const text = last.text.trimEnd()
    if (text) return [...kept, { ...last, text }]
  }
  return kept
}

/** The grid that the pages of a script are written on. */
export class PageGrid {
  readonly paper: PaperSize
  readonly lines: number
  readonly width: number
  readonly left: number
  /** From one line to the next: they move together where a page has more of them than its paper is made for. */
  readonly pitch: number

  constructor(
    { paperSize = 'letter', lines, width, marginLeft }: PageFormat,
    private readonly typeface?: string,
  ) {
    this.paper = paperSize
    this.lines = lines
    this.width = width
    this.left = marginLeft
    this.pitch = Math.min(line, (papers[paperSize].height - top - lowestMargin) / (lines + linesBelow))
  }

  x(column: number): number {
    return (this.left + column) * character
  }

  y(row: number): number {
    return top + row * this.pitch
  }

  /** In characters, in which letters that differ in width are measured, too. */
  private widthOf(runs: readonly Run[]): number {
    const { typeface } = this
    const cells = (run: Run) =>
      isTypeface(typeface) ? (textWidth(run.text, typeface, run) * line) / character : drawnCells(run.text)
    return runs.reduce((width, run) => width + cells(run), 0)
  }

  /** The text as it stands on the sheet; nothing for one that is blank. */
  place(
    runs: readonly Run[],
    { column, row, width = this.width, align, scale = 1, fromTheRight }: GridPlace,
  ): PlacedText[] {
    const shown = trimmed(runs)
    if (!shown.length) return []
    if (fromTheRight && align !== 'center')
      return [{ x: this.x(column + width), y: this.y(row), size: line * scale, runs: shown, fromTheRight }]
    const room = width - this.widthOf(shown) * scale
    const shift = align === 'right' ? room : align === 'center' ? room / 2 : 0
    return [{ x: this.x(column + shift), y: this.y(row), size: line * scale, runs: shown }]
  }
}
