import type { Box, BoxLook, ColumnsBox, ColumnWidth, StackBox, TableBox, TableRow, TextBox } from './boxes'
import { type TextLine, textLines } from './text-lines'

export const paddings = ({ padding = 0 }: BoxLook): readonly [vertical: number, horizontal: number] =>
  typeof padding === 'number' ? [padding, padding] : padding

const sum = (numbers: readonly number[]): number => numbers.reduce((total, number) => total + number, 0)

const leastWidth = (width: ColumnWidth): number => (typeof width === 'number' ? width : (width.least ?? 0))

function columnWidths(widths: readonly ColumnWidth[], room: number): number[] {
  const shares = sum(widths.map((width) => (typeof width === 'number' ? 0 : width.share)))
  const free = room - sum(widths.map(leastWidth))
  return widths.map((width) =>
    typeof width === 'number' ? width : leastWidth(width) + (Math.max(0, free) * width.share) / shares,
  )
}

/** The widths of boxes beside each other; without any said they are equal. */
export const widthsBeside = ({ boxes, widths, gap = 0 }: ColumnsBox, room: number): number[] =>
  columnWidths(widths ?? boxes.map(() => ({ share: 1 })), room - gap * (boxes.length - 1))

/** The widths of a row's cells: one that spans columns has all of theirs. */
export function cellWidths({ cells }: TableRow, columns: readonly number[]): number[] {
  let next = 0
  return cells.map(({ span = 1 }) => sum(columns.slice(next, (next += span))))
}

/** Rows of which none may be parted from the next. */
export function rowGroups(rows: readonly TableRow[]): TableRow[][] {
  const groups: TableRow[][] = []
  let isOpen = false
  for (const row of rows) {
    if (isOpen) groups.at(-1)!.push(row)
    else groups.push([row])
    isOpen = !!row.staysWithNext
  }
  return groups
}

/** One that is wider than its place is drawn smaller. */
export function tableColumns({ widths }: TableBox, room: number): { columns: number[]; scale: number } {
  const scale = Math.min(1, room / sum(widths.map(leastWidth)))
  return { columns: columnWidths(widths, room / scale), scale }
}

/** A shorter text is not parted. */
const fewLines = 3

/** Of what is longer than a page and has to be parted anyway. */
const leastBeginning = 48

const wholeOrBegun = (height: number, room: number): number =>
  height > room ? Math.min(height, leastBeginning) : height

/** How high boxes are in a place of some width, and how much of them has to stand together. */
export class Measures {
  /** What was measured last: a box is asked for its height before it is placed. */
  private readonly lines = new WeakMap<Box, { width: number; lines: TextLine[] }>()
  private readonly heights = new WeakMap<Box, { width: number; height: number }>()

  linesOf(box: TextBox, width: number): TextLine[] {
    const known = this.lines.get(box)
    if (known?.width === width) return known.lines
    const lines = textLines(box, width)
    this.lines.set(box, { width, lines })
    return lines
  }

  /** In the box's own measure, before it is drawn smaller. */
  heightOf(box: Box, width: number): number {
    const known = this.heights.get(box)
    if (known?.width === width) return known.height
    const [vertical, horizontal] = paddings(box)
    const height = 2 * vertical + this.innerHeight(box, width - 2 * horizontal)
    this.heights.set(box, { width, height })
    return height
  }

  private innerHeight(box: Box, width: number): number {
    if (box.kind === 'text') return this.linesOf(box, width).length * box.leading
    if (box.kind === 'picture') return box.height
    if (box.kind === 'stack')
      return sum(box.boxes.map((own) => this.heightOf(own, width))) + (box.gap ?? 0) * Math.max(0, box.boxes.length - 1)
    if (box.kind === 'columns') {
      const widths = widthsBeside(box, width)
      return Math.max(0, ...box.boxes.map((own, index) => this.heightOf(own, widths[index]!)))
    }
    const { columns, scale } = tableColumns(box, width)
    return scale * this.rowsHeight([...box.head, ...box.rows], columns)
  }

  rowHeight(row: TableRow, columns: readonly number[]): number {
    const widths = cellWidths(row, columns)
    return Math.max(0, ...row.cells.map((cell, index) => this.heightOf(cell, widths[index]!)))
  }

  private rowsHeight(rows: readonly TableRow[], columns: readonly number[]): number {
    return sum(rows.map((row) => this.rowHeight(row, columns)))
  }

  /** How much of a box has to stand on the page on which it begins, where a page has so much `room`. */
  leadOf(box: Box, width: number, room: number): number {
    const height = this.heightOf(box, width)
    if (box.isWhole || box.kind === 'picture') return wholeOrBegun(height, room)
    const [vertical, horizontal] = paddings(box)
    const inner = width - 2 * horizontal
    if (box.kind === 'text') return Math.min(height, vertical + fewLines * box.leading)
    if (box.kind === 'stack') return vertical + this.leadOfStack(box, 0, inner, room)
    if (box.kind === 'columns') {
      const widths = widthsBeside(box, inner)
      return vertical + Math.max(0, ...box.boxes.map((own, index) => this.leadOf(own, widths[index]!, room)))
    }
    const { columns, scale } = tableColumns(box, inner)
    const head = this.rowsHeight(box.head, columns)
    const [first = []] = rowGroups(box.rows)
    return vertical + scale * (head + this.leadOfRows(first, columns, room / scale - head))
  }

  /** Of rows that stay together. */
  leadOfRows(rows: readonly TableRow[], columns: readonly number[], room: number): number {
    const last = rows.at(-1)
    if (!last) return 0
    return this.rowsHeight(rows.slice(0, -1), columns) + wholeOrBegun(this.rowHeight(last, columns), room)
  }

  /** From one of its boxes on: a heading needs the beginning of what it heads. */
  leadOfStack({ boxes, gap = 0 }: StackBox, from: number, width: number, room: number): number {
    let lead = 0
    for (let index = from; index < boxes.length; index++) {
      const box = boxes[index]!
      if (!box.staysWithNext || index === boxes.length - 1) return lead + this.leadOf(box, width, room)
      lead += this.heightOf(box, width) + gap
    }
    return lead
  }
}
