import { type HTMLAttributes, type RefObject, useEffect, useLayoutEffect, useReducer, useRef } from 'react'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import type { ViewContext } from '#page/core'

/** A row that stays where it is on the screen while others come and go around it. */
interface Anchor {
  id: Id
  index: number
  /** From the upper edge of the list. */
  top: number
}

const rowsIn = (list: Element) => [...list.querySelectorAll<HTMLElement>('[data-row]')]
const rowOf = (list: Element, id: Id) => list.querySelector<HTMLElement>(`[data-row="${CSS.escape(id)}"]`)

/** What was laid somewhere else lately, by anybody: of two rows that changed places, their order doesn't say which went. */
const moves: { at: number; ids: readonly Id[] }[] = []

export function rememberMoves(ops: readonly ParagraphOp[]): void {
  const ids = ops.flatMap(([kind, params]) => (kind === 'paragraphs/move' ? params.ids : []))
  if (ids.length > 0) moves.push({ at: performance.now(), ids })
  if (moves.length > 100) moves.shift()
}

/** The row at the pointer, or the first one in sight. */
function rowAt(list: Element, pointer: number | undefined): HTMLElement | undefined {
  const edge = list.getBoundingClientRect().top
  const at = Math.max(pointer ?? edge, edge) + 1
  return rowsIn(list).find((row) => row.getBoundingClientRect().bottom > at)
}

/** What is at the pointer stays there; where that was taken away, what stood behind it comes to its place. */
function anchorFor(list: Element, before: readonly Id[], after: readonly Id[], since: number, pointer?: number) {
  const row = rowAt(list, pointer)
  const place = before.indexOf(row?.dataset['row'] ?? '')
  if (!row || place < 0) return undefined
  const moved = new Set(moves.flatMap(({ at, ids }) => (at >= since ? ids : [])))
  const places = new Map(after.map((id, index) => [id, index]))
  const stays = (id: Id) => places.has(id) && !moved.has(id)
  const id = before.slice(place).find(stays) ?? before.slice(0, place).findLast(stays)
  const top = row.getBoundingClientRect().top - list.getBoundingClientRect().top
  return id === undefined ? undefined : { id, index: places.get(id)!, top }
}

interface SteadyRows {
  /** As they are shown: while somebody presses or drags a row, nothing else moves. */
  rows: readonly Id[]
  list: RefObject<HTMLDivElement | null>
  handlers: HTMLAttributes<HTMLElement>
}

interface ListedRows {
  listId: string
  ids: readonly Id[]
  /** By which filters and in which order they are chosen: whoever changes that sees the list from its beginning. */
  chosenBy: string
}

/** Rows that others move, too, without taking anything away from under somebody's pointer. */
export function useSteadyRows({ system, subscribe }: ViewContext, { listId, ids, chosenBy }: ListedRows): SteadyRows {
  const list = useRef<HTMLDivElement>(null)
  const shown = useRef(ids)
  const anchor = useRef<Anchor>(undefined)
  const pointer = useRef<number>(undefined)
  const isHeld = useRef(false)
  const drawnAt = useRef(0)
  const chosen = useRef(chosenBy)
  const [, drawAgain] = useReducer((count: number) => count + 1, 0)
  const scroller = () => list.current?.querySelector('.strip-scroller')

  if (!isHeld.current && shown.current !== ids) {
    const box = scroller()
    // At the very top somebody sees what comes there.
    const isFree = !box || chosen.current !== chosenBy || (box.scrollTop === 0 && pointer.current === undefined)
    anchor.current = isFree ? undefined : anchorFor(box, shown.current, ids, drawnAt.current, pointer.current)
    shown.current = ids
    drawnAt.current = performance.now()
  }
  const rows = shown.current

  useLayoutEffect(() => {
    const { id, index, top } = anchor.current ?? {}
    if (id === undefined || index === undefined || top === undefined) return undefined
    let frames = 0
    let inPlace = 0
    let next = 0
    const settle = () => {
      const box = scroller()
      const row = box && rowOf(box, id)
      if (!box || isHeld.current) return
      if (row) {
        const way = row.getBoundingClientRect().top - box.getBoundingClientRect().top - top
        inPlace = Math.abs(way) < 1 ? inPlace + 1 : 0
        box.scrollTop += way
      } else if (frames % 4 === 0) {
        system.read('list-state', listId)?.handle?.scrollToIndex({ index, align: 'start', offset: -top })
      }
      if (++frames < 40 && inPlace < 4) next = requestAnimationFrame(settle)
    }
    queueMicrotask(settle)
    const stop = () => cancelAnimationFrame(next)
    window.addEventListener('wheel', stop, { once: true, capture: true })
    return () => {
      stop()
      window.removeEventListener('wheel', stop, { capture: true })
    }
  }, [rows])

  const focusId = subscribe('schedule-focus')?.id
  useEffect(() => {
    if (chosen.current !== chosenBy) scroller()?.scrollTo({ top: 0 })
    chosen.current = chosenBy
    const index = focusId === undefined ? -1 : shown.current.indexOf(focusId)
    if (index < 0) return undefined
    let next = 0
    // Right after a reload the list itself takes a moment.
    const look = () => {
      const box = scroller()
      const handle = system.read('list-state', listId)?.handle
      if (!box || !handle || rowsIn(box).length === 0) next = requestAnimationFrame(look)
      else if (!rowOf(box, focusId!)) handle.scrollToIndex({ index, align: 'center' })
    }
    look()
    return () => cancelAnimationFrame(next)
  }, [focusId, chosenBy])

  const fixHeights = (isFixed: boolean) => {
    const rows = list.current ? rowsIn(list.current) : []
    // All are measured before the first one is changed: the page is laid out once, not for each of them.
    const heights = rows.map((row) => (isFixed ? `${row.offsetHeight}px` : ''))
    for (const [index, row] of rows.entries()) row.style.height = heights[index]!
  }
  const letGo = () => {
    if (!isHeld.current) return
    isHeld.current = false
    fixHeights(false)
    drawAgain()
  }
  return {
    rows,
    list,
    handlers: {
      onPointerDownCapture: ({ target, button }) => {
        if (button !== 0 || !(target instanceof Element && target.closest('[data-row]'))) return
        isHeld.current = true
        fixHeights(true)
        const released = new AbortController()
        const options = { signal: released.signal, capture: true }
        const end = () => {
          released.abort()
          // What was pressed or dropped here is done first.
          setTimeout(letGo)
        }
        for (const sign of ['pointerup', 'drop', 'dragend', 'pointerdown']) window.addEventListener(sign, end, options)
        // The drag keeps what it hears to itself, but for the window.
        window.addEventListener('dragover', ({ clientY }) => (pointer.current = clientY), options)
        // Nobody hears of the end of a drag whose row was scrolled out of the list; then the pointer moves again.
        window.addEventListener('pointermove', ({ buttons }) => buttons === 0 && end(), options)
      },
      onPointerMove: ({ clientY }) => {
        pointer.current = clientY
      },
      onPointerLeave: () => {
        pointer.current = undefined
      },
    },
  }
}
