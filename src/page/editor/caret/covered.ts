import { clamp } from './text-dom'

/** Room that text keeps from the page's edges, and from what floats over them. */
export const textMargin = 48
/** Where a line is written that had to come out from under something: what stands before it is to be seen, too. */
const linesBefore = 104

/** How many pixels of the page's upper edge lie under panels. Each of these says so itself, by `data-over-text`. */
export function coveredAbove(page: Element): number {
  const { top, height } = page.getBoundingClientRect()
  const ends = [...document.querySelectorAll('[data-over-text]')].map((panel) => panel.getBoundingClientRect().bottom)
  return clamp(0, Math.max(...ends) - top, height - 2 * textMargin)
}

export const roomAbove = ({ style }: HTMLElement) => Number.parseFloat(style.paddingTop) || 0

/**
 * The first lines have nothing above them that could scroll away. `clear`: how far below the covered part a text would
 * stand if the page were scrolled to its top.
 */
export function makeRoom(page: HTMLElement, clear: number): void {
  if (clear < textMargin) page.style.paddingTop = `${roomAbove(page) + textMargin - clear}px`
}

/** Brings the caret out from under a panel, if there is one. `topNow`: where its line begins in the window. */
export function bringClear(text: Element, topNow: () => number): boolean {
  const page = text.closest<HTMLElement>('#page-container')
  const covered = page ? coveredAbove(page) : 0
  if (!page || covered === 0) return false
  const { top: edge, height } = page.getBoundingClientRect()
  const below = topNow() - edge - covered
  if (below >= textMargin / 2) return false
  const clear = below + page.scrollTop
  makeRoom(page, clear)
  page.scrollTop = clear - Math.min(linesBefore, (height - covered) / 3)
  return true
}
