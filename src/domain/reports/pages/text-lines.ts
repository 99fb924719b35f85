import { drawnCells, eachWidth, hasPlainCells, type Run, splitWords, textWidth } from '#domain/layout'
import { gothic } from '#domain/layout/typefaces/gothic'
import type { TextBox } from './boxes'

export interface TextLine {
  runs: readonly Run[]
  /** In points, without the blanks at its end. */
  width: number
}

const cellWidth = 600

/** Of the letters that share a cell or take two, the first has it all. */
function typewriterWidths(text: string, widths: Uint16Array, start: number): void {
  if (hasPlainCells(text)) {
    widths.fill(cellWidth, start, start + text.length)
    return
  }
  for (const { segment, index } of new Intl.Segmenter().segment(text))
    widths[start + index] = cellWidth * drawnCells(segment)
}

/** Of eighths as they are drawn, beside three letters of full size. */
const fractionWidth = 0.62

function letterWidths({ runs, isWritten }: TextBox, length: number): Uint16Array {
  const widths = new Uint16Array(length)
  let start = 0
  for (const { text, bold, fraction } of runs) {
    const end = start + text.length
    if (isWritten) typewriterWidths(text, widths, start)
    else eachWidth(text, gothic, { bold }, widths, start)
    if (fraction) for (; start < end; start++) widths[start]! *= fractionWidth
    start = end
  }
  return widths
}

/** The places between which each line stands. A word that is longer than a line is cut: nothing leaves its cell. */
function lineEnds(text: string, widths: Uint16Array, room: number): [start: number, end: number][] {
  const lines: [start: number, end: number][] = []
  let start = 0
  let end = 0
  let left = room
  const close = () => {
    lines.push([start, end])
    start = end
    left = room
  }
  for (const word of text.split(/(?<=\n)/).flatMap(splitWords)) {
    const inkEnd = end + word.trimEnd().length
    const wordEnd = end + word.length
    let ink = 0
    for (let index = end; index < inkEnd; index++) ink += widths[index]!
    if (ink > left && end > start) close()
    for (; end < wordEnd; end++) {
      if (end < inkEnd && widths[end]! > left && end > start) close()
      left -= widths[end]!
    }
    if (word.endsWith('\n')) close()
  }
  return [...lines, [start, end]]
}

function cutRuns(runs: readonly Run[], start: number, end: number): Run[] {
  if (runs.length === 1) return [{ ...runs[0]!, text: runs[0]!.text.slice(start, end) }]
  let position = 0
  return runs.flatMap((run) => {
    const text = run.text.slice(Math.max(0, start - position), Math.max(0, end - position))
    position += run.text.length
    return text ? [{ ...run, text }] : []
  })
}

/** A hair more than was measured still fits: widths are rounded. */
const tolerance = 5

const ellipsis = '…'

const blank: TextLine[] = [{ runs: [], width: 0 }]

/** A text's lines in a place of this width. */
export function textLines(box: TextBox, placeWidth: number): TextLine[] {
  const { runs, size, mostLines = Infinity, isWritten } = box
  const text = runs.length === 1 ? runs[0]!.text : runs.map((run) => run.text).join('')
  if (text === '') return blank
  const widths = letterWidths(box, text.length)
  const room = (1000 * placeWidth) / size + tolerance
  const sum = (start: number, end: number) => {
    let width = 0
    for (let index = start; index < end; index++) width += widths[index]!
    return width
  }
  // Most texts on paper are a word or two.
  const whole = sum(0, text.length)
  if (whole <= room && !text.includes('\n')) return [{ runs, width: (whole * size) / 1000 }]
  const ends = lineEnds(text, widths, room)
  return ends.slice(0, mostLines).map(([start, end], index) => {
    let inkEnd = start + text.slice(start, end).trimEnd().length
    if (index < mostLines - 1 || ends.length <= mostLines)
      return { runs: cutRuns(runs, start, inkEnd), width: (sum(start, inkEnd) * size) / 1000 }
    const dots = isWritten ? cellWidth : 1000 * textWidth(ellipsis, gothic, runs.at(-1) ?? {})
    while (inkEnd > start && sum(start, inkEnd) + dots > room) inkEnd--
    const shown = cutRuns(runs, start, inkEnd)
    const last = { ...(shown.at(-1) ?? runs[0]!), text: (shown.at(-1)?.text ?? '') + ellipsis }
    return { runs: [...shown.slice(0, -1), last], width: ((sum(start, inkEnd) + dots) * size) / 1000 }
  })
}
