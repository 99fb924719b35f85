import type { Id } from '#domain/ids'
import { emptySheet, type PlacedBox, runsFromTheRight, type Sheet } from '#domain/layout'
import type { Box, BoxLook, ColumnsBox, StackBox, TableBox, TableRow, TextBox } from './boxes'
import { cellWidths, Measures, paddings, rowGroups, tableColumns, widthsBeside } from './measures'

/** Pages of one size that belong together. What follows in another section begins on a new page. */
export interface Section {
  width: number
  height: number
  /** `bottom` has room for the foot. */
  margins: { top: number; right: number; bottom: number; left: number }
  /** Above the content of each page; pages are counted from 1, over all sections. */
  head?: (page: number) => Box
  /** Below it. */
  foot?: (page: number, pages: number) => Box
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

/** How much stands on the page there, in the measure of what is laid out. */
const roomOf = ({ bottom, top, scale }: Lane, { sheet }: Spot): number => (bottom - top(sheet)) / scale + 0.01

class PageMaker {
  readonly sheets: Sheet[] = []
  readonly places: BoxPlace[] = []
  private readonly measures = new Measures()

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

  /** Here, or where the next page begins, when there isn't so much room left. */
  private roomFor(height: number, lane: Lane, spot: Spot): Spot {
    const isLow = spot.y + height > lane.bottom + 0.01 && spot.y > lane.top(spot.sheet) + 0.01
    return isLow ? { sheet: spot.sheet + 1, y: lane.top(spot.sheet + 1) } : spot
  }

  /** Puts a box there, on as many pages as it takes, and says where it ends. */
  private place(box: Box, lane: Lane, from: Spot): Spot {
    const { scale } = lane
    const start = this.roomFor(scale * this.measures.leadOf(box, lane.width / scale, roomOf(lane, from)), lane, from)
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
      return this.placeBeside(box, lane, from)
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
    const fromTheRight = runsFromTheRight(box.runs.map(({ text }) => text).join(''))
    const lines = this.measures.linesOf(box, width / scale)
    const align = box.align ?? (fromTheRight && lines.length > 1 ? 'right' : 'left')
    let spot = { ...from }
    for (const line of lines) {
      spot = { ...this.roomFor(leading, lane, spot) }
      const free = width - scale * line.width
      const indent = align === 'right' ? free : align === 'center' ? free / 2 : 0
      if (line.runs.some(({ text }) => text))
        this.sheets[spot.sheet]!.texts.push({
          x: x + indent + (fromTheRight ? scale * line.width : 0),
          y: spot.y + (leading - size) / 2,
          size,
          runs: line.runs,
          ...(!box.isWritten && { typeface: 'Public Sans' }),
          ...(fromTheRight && { fromTheRight }),
        })
      spot.y += leading
    }
    return spot
  }

  private placeStack(box: StackBox, lane: Lane, from: Spot): Spot {
    let spot = { ...from }
    box.boxes.forEach((own, index) => {
      if (index > 0 && spot.y > lane.top(spot.sheet) + 0.01) spot.y += lane.scale * (box.gap ?? 0)
      const lead = lane.scale * this.measures.leadOfStack(box, index, lane.width / lane.scale, roomOf(lane, spot))
      spot = this.place(own, lane, this.roomFor(lead, lane, spot))
    })
    return spot
  }

  /** Each from the same height on; the last to end says where they all do. */
  private placeBeside(box: ColumnsBox, lane: Lane, from: Spot): Spot {
    const { boxes, gap = 0 } = box
    const widths = widthsBeside(box, lane.width / lane.scale)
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
    let goesOnAs: TableRow | undefined
    const lane: Lane = { ...outer, scale, top: (sheet) => (tops[sheet] ??= placeHead(sheet, outer.top(sheet))) }
    const placeHead = (sheet: number, y: number): number =>
      [...box.head, ...(goesOnAs ? [goesOnAs] : [])].reduce(
        (spot, row) => this.placeRow(row, columns, { ...outer, scale }, spot),
        { sheet, y },
      ).y
    tops[from.sheet] = placeHead(from.sheet, from.y)
    let spot: Spot = { sheet: from.sheet, y: tops[from.sheet]! }
    for (const group of rowGroups(box.rows)) {
      if (group[0]!.goesOnAs) goesOnAs = undefined
      spot = this.roomFor(scale * this.measures.leadOfRows(group, columns, roomOf(lane, spot)), lane, spot)
      for (const row of group) {
        spot = this.placeRow(row, columns, lane, spot)
        goesOnAs = row.goesOnAs ?? goesOnAs
      }
    }
    return { ...spot }
  }

  /** All cells are as high as the row; one that is longer than a page goes on by itself, and the row with it. */
  private placeRow(row: TableRow, columns: readonly number[], lane: Lane, from: Spot): Spot {
    const { scale } = lane
    const start = this.roomFor(scale * this.measures.leadOfRows([row], columns, roomOf(lane, from)), lane, from)
    const behind = this.sheets[start.sheet]!.boxes.length
    const height = scale * this.measures.rowHeight(row, columns)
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
