import type { CSSProperties } from 'react'
import type { StripColumn } from '#domain/schedule'
import { columns } from './columns'
import { grown } from './type-size'

/** Pixels, where letters have their usual size: of the strip's number, and of columns that say nothing else. */
const numberWidth = 64
const usualWidth = 76
const emptyWidth = 72

/** Whose widths people have changed; the others are as usual. */
export type Widths = Readonly<Record<string, number>>

interface Layout {
  columns: readonly StripColumn[]
  pinned?: Readonly<Record<string, true>>
  widths: Widths
  /** Nothing stands in them: what others have to say needs their room. */
  empty?: readonly StripColumn[]
}

const widthOf = (column: StripColumn | 'number', widths: Widths): number =>
  widths[column] ?? (column === 'number' ? numberWidth : (columns[column]?.width ?? usualWidth))

/** A column whose width nobody has chosen gives way where there is little room. The last one takes what is left. */
function track(
  column: StripColumn,
  { columns: shown, pinned, widths, empty = [] }: Layout,
): { css: string; least: number } {
  const width = widthOf(column, widths)
  const { least = width, grows = false } = columns[column] ?? {}
  const isFixed = widths[column] !== undefined || pinned?.[column] === true
  const isRest = column === shown.at(-1) && !shown.some((each) => columns[each]?.grows && widths[each] === undefined)
  if (empty.includes(column) && !isFixed && !isRest) return { css: `minmax(${least}px, ${emptyWidth}px)`, least }
  if (isRest || (grows && !isFixed))
    return { css: `minmax(${grown(isFixed ? width : least)}, 1fr)`, least: isFixed ? width : least }
  return isFixed || least === width
    ? { css: grown(width), least: width }
    : { css: `minmax(${grown(least)}, ${grown(width)})`, least }
}

const dateWidth = 120

interface Run {
  start: number
  end: number
}

/** The most columns beside each other in which no sums stand, by the lines of the grid. The number counts as one. */
function headRun(shown: readonly StripColumn[]): Run {
  const runs: Run[] = [{ start: 1, end: 2 }]
  for (const [index, column] of shown.entries()) {
    const line = index + 2
    if (columns[column]?.isSum) runs.push({ start: line + 1, end: line + 1 })
    else runs.at(-1)!.end = line + 1
  }
  return runs.reduce((longest, run) => (run.end - run.start > longest.end - longest.start ? run : longest))
}

/** Its name stands over the number and the place, its date behind; where that leaves no room, both share all of it. */
function dayHead({ columns: shown, widths }: Layout) {
  const { start, end } = headRun(shown)
  const columnsInside = shown.slice(Math.max(start - 2, 0), end - 2)
  const places = columnsInside.findIndex((column) => !columns[column]?.isPlace)
  const named = (start === 1 ? 1 : 0) + Math.max(places, 0)
  const besideName = columnsInside.slice(Math.max(places, 0)).reduce((sum, column) => sum + widthOf(column, widths), 0)
  return {
    '--day-head': `${start} / ${end}`,
    ...(places > 0 && besideName >= dateWidth
      ? { '--day-name': `1 / ${named + 1}`, '--day-date': `${named + 1} / -1` }
      : { '--day-head-display': 'flex', '--day-head-gap': '16px' }),
  }
}

/** How far from the left a pinned column stays. */
export const pinnedAt = (column: StripColumn): CSSProperties => ({ '--left': `var(--left-${column})` }) as CSSProperties

/** What rows need to know about the columns, as variables that they all inherit: they aren't drawn again for a width. */
export function columnLayout(layout: Layout): CSSProperties {
  const { columns: shown, pinned, widths } = layout
  const tracks = shown.map((column) => track(column, layout))
  const lineOf = (column: StripColumn) => shown.indexOf(column) + 2
  const sums = (Object.keys(columns) as StripColumn[])
    .filter((column) => columns[column]?.isSum)
    .map((column) => (shown.includes(column) ? [`--${column}`, lineOf(column)] : [`--${column}-shown`, 'none']))
  const time = shown.includes('time') ? lineOf('time') : undefined
  const isInFront = time !== undefined && time - 2 < shown.length / 2
  let left = widthOf('number', widths)
  const lefts = shown.flatMap((column) => {
    if (!pinned?.[column]) return []
    const own = left
    left += widthOf(column, widths)
    return [[`--left-${column}`, grown(own)]]
  })
  return {
    '--strip-columns': [grown(widthOf('number', widths)), ...tracks.map(({ css }) => css)].join(' '),
    '--strip-width': grown(tracks.reduce((sum, { least }) => sum + least, widthOf('number', widths))),
    ...dayHead(layout),
    '--wide': isInFront ? `${time + 1} / -1` : `2 / ${time ?? -1}`,
    ...Object.fromEntries([...sums, ...lefts]),
  } as CSSProperties
}
