import type { Id } from '#domain/ids'
import { emptySheet, type PlacedBox, type Sheet } from '#domain/layout'
import type { Box, BoxLook, ColumnsBox, ColumnWidth, StackBox, TableBox, TableRow, TextBox } from './boxes'
import { type TextLine, textLines } from './text-lines'

/** Pages of one size that belong together. What follows in another section begins on a new page. */
export interface Section {
  width: number
  height: number
  /** `bottom` has room for the foot. */
  margins: { top: number; right: number; bottom: number; left: number }
  /** Above the content of each page; pages are counted from 1, over all sections. */
  head?: ((page: number) => Box) | undefined
  /** Below it. */
  foot?: ((page: number, pages: number) => Box) | undefined
  content: Box
}

/** Where a box with an id lies, in points from the sheet's upper left. */
export interface BoxPlace {
  id: Id
  /** Counted from 0. */
  sheet: number
  x: number
  y: number
  width: number
  height: number
  /** How much smaller than asked for everything in it is drawn. */
  scale: number
}

export interface LaidOutPages {
  sheets: Sheet[]
  places: BoxPlace[]
}

/** A place within the pages, and how far down. */
interface Spot {
  sheet: number
  y: number
}

const later = (a: Spot, b: Spot): Spot => (b.sheet > a.sheet || (b.sheet === a.sheet && b.y > a.y) ? b : a)

/** What a box has for itself: so much width on every page that it reaches. */
interface Lane {
  x: number
  width: number
  scale: number
  bottom: number
  /** Where content begins on a page. Whatever is repeated there is drawn with the first question. */
  top: (sheet: number) => number
}

const ruleWidth = 0.75
const edgeWidth = 6

const paddings = ({ padding = 0 }: BoxLook): readonly [vertical: number, horizontal: number] =>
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

const equalWidths = ({ boxes, widths }: ColumnsBox): readonly ColumnWidth[] => widths ?? boxes.map(() => ({ share: 1 }))

/** The widths of a row's cells: one that spans columns has all of theirs. */
function cellWidths({ cells }: TableRow, columns: readonly number[]): number[] {
  let next = 0
  return cells.map(({ span = 1 }) => sum(columns.slice(next, (next += span))))
}

/** Rows of which none may be parted from the next. */
function rowGroups(rows: readonly TableRow[]): TableRow[][] {
  const groups: TableRow[][] = []
  let isOpen = false
  for (const row of rows) {
    if (isOpen) groups.at(-1)!.push(row)
    else groups.push([row])
    isOpen = !!row.staysWithNext
  }
  return groups
}

/** A shorter text is not parted. */
const fewLines = 3

/** Of what is longer than a page and has to be parted anyway. */
const leastBeginning = 48

const wholeOrBegun = (height: number, room: number): number =>
  height > room ? Math.min(height, leastBeginning) : height

/** How much stands on the page there, in the measure of what is laid out. */
const roomOf = ({ bottom, top, scale }: Lane, { sheet }: Spot): number => (bottom - top(sheet)) / scale + 0.01

class PageMaker {
  readonly sheets: Sheet[] = []
  readonly places: BoxPlace[] = []
  /** What was measured last: a box is asked for its height before it is placed. */
  private readonly lines = new WeakMap<Box, { width: number; lines: TextLine[] }>()
  private readonly heights = new WeakMap<Box, { width: number; height: number }>()

  addSection(section: Section): void {
    const { margins, width, height, head, content } = section
    const first = this.sheets.length
    const lane: Lane = {
      x: margins.left,
      width: width - margins.left - margins.right,
      scale: 1,
      bottom: height - margins.bottom,
      top: () => margins.top,
    }
    const tops: number[] = []
    const top = (sheet: number): number => {
      while (this.sheets.length <= sheet) this.sheets.push(emptySheet(section))
      return (tops[sheet] ??= head ? this.place(head(sheet + 1), lane, { sheet, y: margins.top }).y : margins.top)
    }
    this.place(content, { ...lane, top }, { sheet: first, y: top(first) })
    for (let sheet = first; sheet < this.sheets.length; sheet++) top(sheet)
  }

  addFeet(sections: readonly { section: Section; first: number; end: number }[]): void {
    for (const { section, first, end } of sections) {
      const { margins, width, height, foot } = section
      if (!foot) continue
      const y = height - margins.bottom
      const lane = {
        x: margins.left,
        width: width - margins.left - margins.right,
        scale: 1,
        bottom: height,
        top: () => y,
      }
      for (let sheet = first; sheet < end; sheet++) this.place(foot(sheet + 1, this.sheets.length), lane, { sheet, y })
    }
  }

  private linesOf(box: TextBox, width: number): TextLine[] {
    const known = this.lines.get(box)
    if (known?.width === width) return known.lines
    const lines = textLines(box, width)
    this.lines.set(box, { width, lines })
    return lines
  }

  /** In the box's own measure, before it is drawn smaller. */
  private heightOf(box: Box, width: number): number {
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
      const widths = columnWidths(equalWidths(box), width - (box.gap ?? 0) * (box.boxes.length - 1))
      return Math.max(0, ...box.boxes.map((own, index) => this.heightOf(own, widths[index]!)))
    }
    const { columns, scale } = tableColumns(box, width)
    return scale * this.rowsHeight([...box.head, ...box.rows], columns)
  }

  private rowHeight(row: TableRow, columns: readonly number[]): number {
    const widths = cellWidths(row, columns)
    return Math.max(0, ...row.cells.map((cell, index) => this.heightOf(cell, widths[index]!)))
  }

  private readonly rowsHeight = (rows: readonly TableRow[], columns: readonly number[]): number =>
    sum(rows.map((row) => this.rowHeight(row, columns)))

  /** How much of a box has to stand on the page on which it begins, where a page has so much `room`. */
  private leadOf(box: Box, width: number, room: number): number {
    const height = this.heightOf(box, width)
    if (box.isWhole || box.kind === 'picture') return wholeOrBegun(height, room)
    const [vertical, horizontal] = paddings(box)
    const inner = width - 2 * horizontal
    if (box.kind === 'text') return Math.min(height, vertical + fewLines * box.leading)
    if (box.kind === 'stack') return vertical + this.leadOfStack(box, 0, inner, room)
    if (box.kind === 'columns') {
      const widths = columnWidths(equalWidths(box), inner - (box.gap ?? 0) * (box.boxes.length - 1))
      return vertical + Math.max(0, ...box.boxes.map((own, index) => this.leadOf(own, widths[index]!, room)))
    }
    const { columns, scale } = tableColumns(box, inner)
    const head = this.rowsHeight(box.head, columns)
    const [first = []] = rowGroups(box.rows)
    return vertical + scale * (head + this.leadOfRows(first, columns, room / scale - head))
  }

  /** Of rows that stay together. */
  private leadOfRows(rows: readonly TableRow[], columns: readonly number[], room: number): number {
    const last = rows.at(-1)
    if (!last) return 0
    return this.rowsHeight(rows.slice(0, -1), columns) + wholeOrBegun(this.rowHeight(last, columns), room)
  }

  /** From one of its boxes on: a heading needs the beginning of what it heads. */
  private leadOfStack({ boxes, gap = 0 }: StackBox, from: number, width: number, room: number): number {
    let lead = 0
    for (let index = from; index < boxes.length; index++) {
      const box = boxes[index]!
      if (!box.staysWithNext || index === boxes.length - 1) return lead + this.leadOf(box, width, room)
      lead += this.heightOf(box, width) + gap
    }
    return lead
  }

  /** Here, or where the next page begins, when there isn't so much room left. */
  private roomFor(height: number, lane: Lane, spot: Spot): Spot {
    const isLow = spot.y + height > lane.bottom + 0.01 && spot.y > lane.top(spot.sheet) + 0.01
    return isLow ? { sheet: spot.sheet + 1, y: lane.top(spot.sheet + 1) } : spot
  }

  /** Puts a box there, on as many pages as it takes, and says where it ends. */
  private place(box: Box, lane: Lane, from: Spot): Spot {
    const { scale } = lane
    const start = this.roomFor(scale * this.leadOf(box, lane.width / scale, roomOf(lane, from)), lane, from)
    const behind = this.sheets[start.sheet]!.boxes.length
    const [vertical] = paddings(box)
    const end = this.placeInner(box, lane, { ...start, y: start.y + scale * vertical })
    end.y += scale * vertical
    this.drawLook(box, lane, start, end, behind)
    return end
  }

  private placeInner(box: Box, outer: Lane, from: Spot): Spot {
    const [, horizontal] = paddings(box)
    const indent = outer.scale * horizontal
    const lane = indent ? { ...outer, x: outer.x + indent, width: outer.width - 2 * indent } : outer
    if (box.kind === 'text') return this.placeText(box, lane, from)
    if (box.kind === 'stack') return this.placeStack(box, lane, from)
    if (box.kind === 'table') return this.placeTable(box, lane, from)
    if (box.kind === 'columns') {
      const { scale, width } = lane
      const gap = box.gap ?? 0
      const widths = columnWidths(equalWidths(box), width / scale - gap * (box.boxes.length - 1))
      return this.placeBeside(box.boxes, widths, gap, lane, from)
    }
    const height = lane.scale * box.height
    const { picture } = box
    const place = { x: lane.x, y: from.y }
    const sheet = this.sheets[from.sheet]!
    if ('outline' in picture) sheet.signs.push({ ...place, size: height, ...picture })
    else sheet.pictures.push({ ...place, width: lane.width, height, ...picture })
    return { ...from, y: from.y + height }
  }

  private placeText(box: TextBox, lane: Lane, from: Spot): Spot {
    const { x, width, scale } = lane
    const size = scale * box.size
    const leading = scale * box.leading
    let spot = { ...from }
    for (const line of this.linesOf(box, width / scale)) {
      spot = { ...this.roomFor(leading, lane, spot) }
      const free = width - scale * line.width
      const indent = box.align === 'right' ? free : box.align === 'center' ? free / 2 : 0
      if (line.runs.some(({ text }) => text))
        this.sheets[spot.sheet]!.texts.push({
          x: x + indent,
          y: spot.y + (leading - size) / 2,
          size,
          runs: line.runs,
          ...(!box.isWritten && { typeface: 'Public Sans' }),
        })
      spot.y += leading
    }
    return spot
  }

  private placeStack(box: StackBox, lane: Lane, from: Spot): Spot {
    let spot = { ...from }
    box.boxes.forEach((own, index) => {
      if (index > 0 && spot.y > lane.top(spot.sheet) + 0.01) spot.y += lane.scale * (box.gap ?? 0)
      const lead = lane.scale * this.leadOfStack(box, index, lane.width / lane.scale, roomOf(lane, spot))
      spot = this.place(own, lane, this.roomFor(lead, lane, spot))
    })
    return spot
  }

  /** Each from the same height on; the last to end says where they all do. */
  private placeBeside(boxes: readonly Box[], widths: readonly number[], gap: number, lane: Lane, from: Spot): Spot {
    let { x } = lane
    let last = from
    boxes.forEach((own, index) => {
      const width = lane.scale * widths[index]!
      const end = this.place(own, { ...lane, x, width }, from)
      last = later(last, end)
      x += width + lane.scale * gap
    })
    return { ...last }
  }

  private placeTable(box: TableBox, outer: Lane, from: Spot): Spot {
    const { columns, scale: own } = tableColumns(box, outer.width / outer.scale)
    const scale = own * outer.scale
    const tops: number[] = []
    const lane: Lane = { ...outer, scale, top: (sheet) => (tops[sheet] ??= placeHead(sheet, outer.top(sheet))) }
    const placeHead = (sheet: number, y: number): number =>
      box.head.reduce((spot, row) => this.placeRow(row, columns, { ...outer, scale }, spot), { sheet, y }).y
    tops[from.sheet] = placeHead(from.sheet, from.y)
    let spot: Spot = { sheet: from.sheet, y: tops[from.sheet]! }
    for (const group of rowGroups(box.rows)) {
      spot = this.roomFor(scale * this.leadOfRows(group, columns, roomOf(lane, spot)), lane, spot)
      for (const row of group) spot = this.placeRow(row, columns, lane, spot)
    }
    return { ...spot }
  }

  /** All cells are as high as the row; one that is longer than a page goes on by itself, and the row with it. */
  private placeRow(row: TableRow, columns: readonly number[], lane: Lane, from: Spot): Spot {
    const { scale } = lane
    const start = this.roomFor(scale * this.leadOfRows([row], columns, roomOf(lane, from)), lane, from)
    const behind = this.sheets[start.sheet]!.boxes.length
    const height = scale * this.rowHeight(row, columns)
    const isWhole = start.y + height <= lane.bottom + 0.01
    let { x } = lane
    let end = isWhole ? { ...start, y: start.y + height } : start
    const lanes = cellWidths(row, columns).map((width, index) => {
      const own = { ...lane, x, width: scale * width }
      const cell = row.cells[index]!
      const padding = scale * paddings(cell)[0]
      const { sheet, y } = this.placeInner(cell, own, { ...start, y: start.y + padding })
      if (!isWhole) end = later(end, { sheet, y: y + padding })
      x += own.width
      return own
    })
    for (const [index, cell] of [...row.cells.entries()].reverse())
      this.drawLook(cell, lanes[index]!, start, end, behind)
    return end
  }

  /** On each page that the box reaches, behind what stands in it. */
  private drawLook(box: BoxLook, { x, width, scale, bottom, top }: Lane, start: Spot, end: Spot, behind: number): void {
    const { id, fill, frame, edge, ruleAbove, ruleBelow } = box
    if (!(id || fill || frame || edge || ruleAbove || ruleBelow)) return
    for (let sheet = start.sheet; sheet <= end.sheet; sheet++) {
      const y = sheet === start.sheet ? start.y : top(sheet)
      const height = (sheet === end.sheet ? end.y : bottom) - y
      if (id) this.places.push({ id, sheet, x, y, width, height, scale })
      const { boxes } = this.sheets[sheet]!
      let next = sheet === start.sheet ? behind : 0
      const draw = (box: PlacedBox) => boxes.splice(next++, 0, box)
      if (fill || frame) draw({ x, y, width, height, ...(fill && { fill }), ...(frame && { border: frame }) })
      if (edge) draw({ x, y, width: scale * edgeWidth, height, fill: edge })
      if (ruleAbove && sheet === start.sheet) draw({ x, y, width, height: ruleWidth, fill: ruleAbove })
      if (ruleBelow && sheet === end.sheet)
        draw({ x, y: y + height - ruleWidth, width, height: ruleWidth, fill: ruleBelow })
    }
  }
}

function tableColumns({ widths }: TableBox, room: number): { columns: number[]; scale: number } {
  const scale = Math.min(1, room / sum(widths.map(leastWidth)))
  return { columns: columnWidths(widths, room / scale), scale }
}

/** Boxes become pages: on screen, on paper and in letters these are the same. */
export function layOutPages(sections: readonly Section[]): LaidOutPages {
  const maker = new PageMaker()
  const placed = sections.map((section) => {
    const first = maker.sheets.length
    maker.addSection(section)
    return { section, first, end: maker.sheets.length }
  })
  maker.addFeet(placed)
  return { sheets: maker.sheets, places: maker.places }
}
