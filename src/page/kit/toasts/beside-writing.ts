import { type RefObject, useLayoutEffect } from 'react'

const gap = 12
/** A field of this height is left free as a whole, a taller one where its caret is. */
const mostLeftFree = 200

/** Where somebody writes now. */
function writingPlace(): DOMRect | undefined {
  const field = document.activeElement
  if (!field?.matches('[contenteditable=true], textarea, input')) return undefined
  const all = field.getBoundingClientRect()
  const selection = field.matches('[contenteditable]') && all.height > mostLeftFree ? getSelection() : null
  return selection?.rangeCount ? (selection.getRangeAt(0).getClientRects()[0] ?? all) : all
}

/** What is always left free: the field of a chat, the buttons of a dialog. */
const uncovered = () => [...document.querySelectorAll('[data-uncovered]')].map((place) => place.getBoundingClientRect())

/** Notices at the bottom go up as far as it takes to cover nothing that somebody writes in or wants to press. */
function makeWay(notices: HTMLElement): void {
  notices.style.bottom = ''
  const first = notices.firstElementChild?.getBoundingClientRect()
  if (!first) return
  const { top, bottom, height } = notices.getBoundingClientRect()
  const covered = [writingPlace(), ...uncovered()].filter(
    (place) => place && first.left < place.right && top < place.bottom && place.top < bottom,
  )
  const free = Math.min(...covered.map((place) => place!.top))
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
    const move = () => makeWay(element)
    move()
    for (const name of moves) document.addEventListener(name, move, { capture: true, passive: true })
    window.addEventListener('resize', move)
    return () => {
      for (const name of moves) document.removeEventListener(name, move, { capture: true })
      window.removeEventListener('resize', move)
    }
  }, [notices, count, dialog])
}
