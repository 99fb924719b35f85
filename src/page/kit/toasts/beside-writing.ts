import { type RefObject, useLayoutEffect } from 'react'

const gap = 12
/** A field of this height is left free as a whole, a taller one where its caret is. */
const mostLeftFree = 200

/** Where somebody writes or chooses now, and what people look for at the bottom of a window: a chat's field, a dialog's buttons. */
function leftFree(): Element[] {
  const field = document.activeElement
  const isWritten = field?.matches('[contenteditable=true], textarea, input') === true
  return [...(isWritten ? [field] : []), ...document.querySelectorAll('[data-uncovered]')]
}

function placeOf(element: Element): DOMRect {
  const all = element.getBoundingClientRect()
  const selection = all.height > mostLeftFree && element === document.activeElement ? getSelection() : null
  return (selection?.rangeCount && selection.getRangeAt(0).getClientRects()[0]) || all
}

/** Notices at the bottom go up as far as it takes to cover none of these. */
function makeWay(notices: HTMLElement, others: readonly Element[]): void {
  notices.style.bottom = ''
  const first = notices.firstElementChild?.getBoundingClientRect()
  if (!first) return
  const { top, bottom, height } = notices.getBoundingClientRect()
  const covered = others
    .map(placeOf)
    .filter((place) => first.left < place.right && top < place.bottom && place.top < bottom)
  const free = Math.min(...covered.map((place) => place.top))
  if (covered.length > 0 && height + gap < free) notices.style.bottom = `${innerHeight - free + gap}px`
}

const moves = ['focusin', 'selectionchange', 'scroll'] as const

export function useBesideWriting(
  notices: RefObject<HTMLElement | null>,
  count: number,
  dialog: HTMLElement | undefined,
): void {
  useLayoutEffect(() => {
    const element = notices.current
    if (!element || count === 0) return
    const seen = new Set<Element>()
    const move = () => {
      const others = leftFree()
      makeWay(element, others)
      for (const other of others) {
        if (!seen.has(other)) grown.observe(other)
        seen.add(other)
      }
    }
    const grown = new ResizeObserver(move)
    move()
    for (const name of moves) document.addEventListener(name, move, { capture: true, passive: true })
    window.addEventListener('resize', move)
    return () => {
      grown.disconnect()
      for (const name of moves) document.removeEventListener(name, move, { capture: true })
      window.removeEventListener('resize', move)
    }
  }, [notices, count, dialog])
}
