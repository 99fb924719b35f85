import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { view } from '#page/core'
import { rowsOf, SteadyRows } from './steady-rows'
import { linePitch } from './type-size'

/** Those that are on the page. */
const lists = new Set<SteadyRows>()

export function rememberMoves(ops: readonly ParagraphOp[]): void {
  for (const list of lists) list.hear(ops)
}

/** Holds the rows until the pointer is let go, wherever that is. */
function holdWhilePressed(list: SteadyRows, edge: number): void {
  list.hold()
  const released = new AbortController()
  const options = { signal: released.signal, capture: true }
  const end = () => {
    released.abort()
    // What was pressed or dropped here is done first.
    setTimeout(() => list.letGo())
  }
  for (const sign of ['pointerup', 'drop', 'dragend', 'pointerdown']) window.addEventListener(sign, end, options)
  // A drag takes the pointer away, too; a finger that scrolls is done with the row.
  let isDragged = false
  window.addEventListener('dragstart', () => (isDragged = true), options)
  window.addEventListener('pointercancel', () => isDragged || end(), options)
  // The drag keeps what it hears to itself, but for the window.
  window.addEventListener('dragover', ({ clientY }) => (list.pointer = clientY - edge), options)
  // Nobody hears of the end of a drag whose row was scrolled out of the list; then the pointer moves again.
  window.addEventListener('pointermove', ({ buttons }) => buttons === 0 && end(), options)
}

interface RowListProps {
  ids: readonly Id[]
  /** By which filters and in which order they are chosen. */
  chosenBy: string
  /** How many lines a row takes, where it is more than one. */
  lines: Readonly<Record<Id, number>>
  renderRow: (id: Id) => ReactNode
  footer?: ReactNode
}

/**
 * A long list of which only what is near the visible part exists. Its rows say how high they are: so it is at its place
 * in the same moment in which they change, where other lists have to draw and measure them first.
 */
export const RowList = view<RowListProps>('production/row-list', (props, { subscribe }) => {
  const { ids, chosenBy, lines, renderRow, footer } = props
  const [list] = useState(() => new SteadyRows())
  const box = useRef<HTMLDivElement>(null)
  const edge = () => box.current!.getBoundingClientRect().top
  useLayoutEffect(() => {
    list.box = box.current!
    lists.add(list)
    const size = new ResizeObserver(list.follow)
    size.observe(box.current!)
    return () => {
      size.disconnect()
      lists.delete(list)
    }
  }, [list])

  const pitch = linePitch()
  const rows = useMemo(() => rowsOf(ids, (id) => pitch * (lines[id] ?? 1)), [ids, lines, pitch])
  useLayoutEffect(() => list.take(rows, chosenBy), [list, rows, chosenBy])
  const focusId = subscribe('schedule-focus')?.id
  useLayoutEffect(() => {
    if (focusId !== undefined) list.show(focusId)
  }, [list, focusId, chosenBy])
  const drawn = list.drawn.value
  useLayoutEffect(() => list.goToPlace(), [list, drawn])

  return (
    <div
      ref={box}
      role="rowgroup"
      className="strip-scroller tw:h-full tw:overflow-auto"
      onScroll={list.follow}
      onPointerDownCapture={({ target, button }) => {
        if (button === 0 && target instanceof Element && target.closest('[data-row]')) holdWhilePressed(list, edge())
      }}
      onPointerMove={({ clientY }) => {
        list.pointer = clientY - edge()
      }}
      onPointerLeave={() => {
        list.pointer = undefined
      }}
    >
      <div style={{ height: drawn.tops.at(-1), paddingTop: drawn.tops[drawn.from] }}>
        {drawn.ids.slice(drawn.from, drawn.to).map((id, index) => {
          const at = drawn.from + index
          return (
            <div key={id} data-row={id} style={{ height: drawn.tops[at + 1]! - drawn.tops[at]! }}>
              {renderRow(id)}
            </div>
          )
        })}
      </div>
      {footer}
    </div>
  )
})
