import { areas, type DropArea, type DropPlace, type Side } from './area'
import type { Dragged } from './dragged'

/** A place on the screen. */
export interface Spot extends DropPlace {
  area: DropArea
  list: HTMLElement
  column: HTMLElement
  /** The row or the column. */
  element: HTMLElement
}

type Taking = readonly [list: HTMLElement, area: DropArea]

/** The innermost area around an element that takes what is dragged. */
export function areaAround(element: Element, { kind }: Dragged): Taking | undefined {
  for (let list: Element | null = element; list; list = list.parentElement) {
    const area = areas.get(list)?.find(({ takes }) => takes.includes(kind))
    if (area) return [list as HTMLElement, area]
  }
  return undefined
}

const isBehind = (one: Element, other: Element) =>
  (one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0

/** All that take it, as they follow each other on the page. */
export const areasFor = ({ kind }: Dragged): Taking[] =>
  ([...areas] as [HTMLElement, readonly DropArea[]][])
    .flatMap(([list, those]) => those.map((area): Taking => [list, area]))
    .filter(([list, { takes }]) => takes.includes(kind) && list.getClientRects().length > 0)
    .sort(([one], [other]) => (isBehind(one, other) ? -1 : 1))

const rowSelector = ({ rows }: DropArea) => (rows ? `[data-${rows}]` : undefined)

export const rowOf = (area: DropArea, element: Element): HTMLElement | null => {
  const selector = rowSelector(area)
  return selector ? element.closest<HTMLElement>(selector) : null
}

export const rowNamed = ([list, { rows }]: Taking, id = ''): HTMLElement | null =>
  rows ? list.querySelector(`[data-${rows}="${CSS.escape(id)}"]`) : null

const rowsIn = (area: DropArea, column: Element): HTMLElement[] => {
  const selector = rowSelector(area)
  return selector ? [...column.querySelectorAll<HTMLElement>(selector)] : []
}

const columnSelector = '[data-column]'

/** Where a place lies, and what can be done there. What is dragged alone has nowhere to go beside itself. */
function placeOf([list, area]: Taking, dragged: Dragged, column: HTMLElement, row?: HTMLElement) {
  const rowId = row?.getAttribute(`data-${area.rows}`) ?? undefined
  const columnId = column === list ? undefined : column.dataset['column']
  const isOwn = rowId !== undefined && dragged.ids.length === 1 && dragged.ids[0] === rowId
  const sides = isOwn ? [] : (area.sides?.(dragged, { rowId, columnId }) ?? (row ? ['before', 'after'] : ['inside']))
  return { isOwn, sides, spot: { list, area, column, element: row ?? column, rowId, columnId } }
}

/** Things go into the middle of a row that takes them, and beside it near its edges. */
function sideAt(part: number, sides: readonly Side[]): Side | undefined {
  const edge = sides.includes('inside') ? 0.25 : 0.5
  const wanted = part < edge ? 'before' : part < 1 - edge ? 'inside' : 'after'
  if (sides.includes(wanted)) return wanted
  return sides.includes('inside') ? 'inside' : sides[0]
}

const distance = (at: number, start: number, end: number) => Math.max(start - at, 0, at - end)

function nearest(rows: readonly HTMLElement[], x: number, y: number): HTMLElement | undefined {
  let [found, shortest]: [HTMLElement | undefined, number] = [undefined, Number.POSITIVE_INFINITY]
  for (const row of rows) {
    const { left, right, top, bottom } = row.getBoundingClientRect()
    const length = Math.hypot(distance(x, left, right), distance(y, top, bottom))
    if (length < shortest) [found, shortest] = [row, length]
  }
  return found
}

/** Where something would go that is let go at this point. */
export function spotAt(dragged: Dragged, target: Element, x: number, y: number): Spot | undefined {
  const taking = areaAround(target, dragged)
  if (!taking) return undefined
  const [list, area] = taking
  const around = target.closest<HTMLElement>(columnSelector)
  const column = around && list.contains(around) ? around : list
  // Between two columns.
  if (column === list && list.querySelector(columnSelector)) return undefined
  const under = rowOf(area, target)
  const row = under && column.contains(under) ? under : nearest(rowsIn(area, column), x, y)
  const { sides, spot } = placeOf(taking, dragged, column, row)
  if (!row) return sides.includes('inside') ? { ...spot, side: 'inside' } : undefined
  const { left, top, width, height } = row.getBoundingClientRect()
  // Beside the row, not over it, nothing goes into it.
  const beside = row === under ? sides : sides.filter((side) => side !== 'inside')
  const side = sideAt(area.across ? (x - left) / width : (y - top) / height, beside)
  return side && { ...spot, side }
}

/** All places of an area that are on the screen, each once: what goes behind a row goes in front of the next. */
export function spotsIn(taking: Taking, dragged: Dragged): Spot[] {
  const [list, area] = taking
  const columns = [...list.querySelectorAll<HTMLElement>(columnSelector)]
  return (columns.length > 0 ? columns : [list]).flatMap((column) => {
    const rows = rowsIn(area, column).map((row) => placeOf(taking, dragged, column, row))
    if (rows.length === 0) {
      const { sides, spot } = placeOf(taking, dragged, column)
      return sides.includes('inside') ? [{ ...spot, side: 'inside' as const }] : []
    }
    return rows.flatMap(({ sides, spot }, index) => {
      const [before, after] = [rows[index - 1], rows[index + 1]]
      const isOnce = (side: Side) =>
        side === 'before' ? !before?.isOwn : side === 'inside' || !(after?.isOwn || after?.sides.includes('before'))
      return sides.filter(isOnce).map((side) => ({ ...spot, side }))
    })
  })
}
