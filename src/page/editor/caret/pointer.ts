import type { MouseEvent as ReactMouseEvent } from 'react'
import { flushSync } from 'react-dom'
import { type OrderPath, paragraphById, paragraphPlainText } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, type ViewContext } from '#page/core'
import { clamp, fieldUnder, offsetAtPoint, textElement } from './text-dom'
import { wordAt } from './words'

interface PointedAt {
  paragraphId: Id
  orderPath: OrderPath
  field: string
}

/** Below this share of the window's height a menu at the pointer opens upwards. */
const lowerPart = 0.65

/** The text of a paragraph that is nearest to a point: two columns have four. */
function fieldNear(paragraphId: Id, x: number, y: number): string {
  const distance = (text: Element) => {
    const { left, right, top, bottom } = text.getBoundingClientRect()
    return Math.hypot(x - clamp(left, x, right), y - clamp(top, y, bottom))
  }
  const texts = [
    ...(document.getElementById(`p${paragraphId}`)?.querySelectorAll('.text-column .paragraph-text') ?? []),
  ]
  const [nearest] = texts.sort((a, b) => distance(a) - distance(b))
  return nearest ? fieldUnder(nearest) : 'content'
}

/** The paragraph at a point of the window, out of those that stand in one list with the pressed one. */
function paragraphAt(pressed: Id, x: number, y: number): Id | undefined {
  const list = document.getElementById(`p${pressed}`)?.parentElement
  const [first, last] = [list?.querySelector('.paragraph'), list?.lastElementChild]
  if (!list || !first || !last) return undefined
  const { left, right } = list.getBoundingClientRect()
  const [top, bottom] = [first.getBoundingClientRect().top, last.getBoundingClientRect().bottom]
  return document
    .elementsFromPoint(clamp(left + 1, x, right - 1), clamp(top + 1, y, bottom - 1))
    .find((element) => element.parentElement === list)
    ?.id.slice(1)
}

/** Pixels from the edges of what scrolls within which it goes along with a selection. */
const scrollZone = 40

/** How far it goes on in one frame: the further out the pointer, the faster. */
function scrollStep(scroller: Element, y: number): number {
  const { top, bottom } = scroller.getBoundingClientRect()
  const beyond = Math.min(0, y - top - scrollZone) || Math.max(0, y - bottom + scrollZone)
  return Math.sign(beyond) * Math.ceil(Math.min(Math.abs(beyond), 3 * scrollZone) / 4)
}

/** What a text scrolls in: the page, a panel, a field with more lines than it shows. */
function scrollerOf(element: Element | null): Element | undefined {
  for (let around = element; around; around = around.parentElement)
    if (around.scrollHeight > around.clientHeight && /auto|scroll/.test(getComputedStyle(around).overflowY))
      return around
  return undefined
}

/**
 * Until the button comes up, what the text scrolls in goes along with the pointer. `follow` gets each place of it, drawn
 * back to where text can be seen.
 */
export function dragOverText(
  text: Element | null,
  follow?: (x: number, y: number, hasScrolled: boolean) => void,
): void {
  const scroller = scrollerOf(text)
  let [x, y] = [0, 0]
  let startedAt: number | undefined
  let frame = 0

  const select = (hasScrolled: boolean) => {
    const { top, bottom } = scroller?.getBoundingClientRect() ?? { top: 0, bottom: window.innerHeight }
    follow?.(x, clamp(top + 1, y, bottom - 1), hasScrolled)
  }
  const scroll = () => {
    const step = scroller ? scrollStep(scroller, y) : 0
    // Whoever presses near the edge and selects along the line wants the page to stay.
    const isMeant = step * (y - (startedAt ?? y)) > 0
    frame = isMeant ? requestAnimationFrame(scroll) : 0
    if (!isMeant) return
    scroller?.scrollBy({ top: step })
    select(true)
  }
  const move = ({ clientX, clientY, buttons }: MouseEvent) => {
    if (!(buttons & 1)) return stop()
    ;[x, y] = [clientX, clientY]
    startedAt ??= y
    select(false)
    if (frame === 0) scroll()
  }
  const stop = () => {
    cancelAnimationFrame(frame)
    window.removeEventListener('mousemove', move)
    window.removeEventListener('mouseup', stop)
  }
  window.addEventListener('mousemove', move)
  window.addEventListener('mouseup', stop)
}

/**
 * Selects from where the button went down to where the pointer is, until the button comes up. A field that had the caret
 * already selects within itself and is only helped over its edges.
 */
function selectWhileDragging({ system }: ViewContext, pressed: PointedAt, anchor: () => number, native: boolean): void {
  const { paragraphId, orderPath, field } = pressed
  const { fields } = system.components
  dragOverText(textElement(paragraphId, field) ?? null, (x, y, hasScrolled) => {
    const pointed = paragraphAt(paragraphId, x, y)
    const isBlock = system.db.ui.blockSelection !== undefined
    if (!pointed || (native && !hasScrolled && pointed === paragraphId && !isBlock)) return
    const pointedField = pointed === paragraphId ? field : fieldNear(pointed, x, y)
    const text = textElement(pointed, pointedField)
    const offset = text && offsetAtPoint(text, x, y)
    if (offset === undefined) return
    if (pointed === paragraphId && !isBlock)
      fields.run(paragraphId, field, ['quill/set-selection', { anchor: anchor(), head: offset }])
    else {
      const from = system.db.ui.blockSelection?.anchor ?? { paragraphId, field, offset: anchor() }
      const place = { paragraphId: pointed, field: pointedField, offset, orderPath }
      system.dispatch(event('extend-pointer-selection', { ...place, anchor: from, scroll: false }))
    }
  })
}

/**
 * What is selected by the first, the second and the third of quick presses: nothing, the word, all of the text. Where one
 * may only read, the browser doesn't do it.
 */
function spanOf(presses: number, text: string, offset: number): { offset: number; length: number } {
  const [start, end] = presses < 2 ? [offset, offset] : presses === 2 ? wordAt(text, offset) : [0, text.length]
  return { offset: start, length: end - start }
}

/**
 * A press puts the caret where it points; with Shift it selects up to there, with Ctrl or Command it opens a link. A field that has the caret already takes
 * presses itself, so that words are selected by double clicks and text can be dragged as everywhere.
 */
export function paragraphPointerHandlers(context: ViewContext, place: Omit<PointedAt, 'field'>) {
  const { system } = context
  const extend = (field: string, offset: number) => {
    const { focusState, blockSelection } = system.db.ui
    if (!focusState) return false
    const editor = system.components.fields.editor(focusState.paragraphId, focusState.field)
    const anchor = blockSelection?.anchor ?? {
      paragraphId: focusState.paragraphId,
      field: focusState.field,
      offset: editor?.view.state.selection.anchor ?? 0,
    }
    system.dispatch(event('extend-pointer-selection', { ...place, field, offset, anchor, scroll: false }))
    return true
  }
  return {
    onMouseDown: (mouseEvent: ReactMouseEvent) => {
      const { target, button, clientX, clientY } = mouseEvent
      const extendsTo = mouseEvent.shiftKey || system.db.ui.extendsByTaps === true
      system.components.fields.column = undefined
      system.dispatch(event('toggle-element-picker', { close: true }))
      if (button !== 0 || !(target instanceof Element) || target.closest('[role="checkbox"]')) return
      const withModifier = context.env.platform === 'mac' ? mouseEvent.metaKey : mouseEvent.ctrlKey
      const link = withModifier && target.closest('a[href]')?.getAttribute('href')
      const linkedId = withModifier && target.closest<HTMLElement>('.paragraph-link')?.dataset['target']
      if (link || linkedId) {
        mouseEvent.preventDefault()
        system.dispatch(
          link ? event('open-url', { url: link }) : event('follow-paragraph-link', { paragraphId: linkedId || '' }),
        )
        return
      }
      const field = fieldUnder(target)
      const editor =
        target.closest('[contenteditable="true"]') && system.components.fields.editor(place.paragraphId, field)
      const isBlock = system.db.ui.blockSelection !== undefined
      if (editor && !isBlock && !system.db.ui.extendsByTaps)
        return selectWhileDragging(context, { ...place, field }, () => editor.view.state.selection.anchor, true)
      const text = textElement(place.paragraphId, field)
      if (!text) return
      mouseEvent.preventDefault()
      const offset = offsetAtPoint(text, clientX, clientY)
      if (extendsTo && offset !== undefined && extend(field, offset)) return
      const paragraph = paragraphById(system.db, place.paragraphId)
      const written = paragraph ? paragraphPlainText(paragraph, field) : ''
      const span = offset === undefined ? { offset: 'end' as const } : spanOf(mouseEvent.detail, written, offset)
      system.dispatch(event('focus-paragraph', { ...place, field, ...span, scroll: false }))
      // The next letter belongs here, however busy the page is.
      flushSync(() => system.flush())
      if (offset !== undefined && mouseEvent.detail < 2)
        selectWhileDragging(context, { ...place, field }, () => offset, false)
    },
    /** The press has done what there is to do. */
    onClick: (event: ReactMouseEvent) => {
      if (event.target instanceof Element && event.target.closest('a[href]')) event.preventDefault()
    },
    /** Where the caret is, the browser's own menu has the clipboard. */
    onContextMenu: (mouseEvent: ReactMouseEvent) => {
      const { target, clientX, clientY } = mouseEvent
      if (!(target instanceof Element) || target.closest('[contenteditable="true"]')) return
      mouseEvent.preventDefault()
      const upward = clientY > lowerPart * innerHeight
      system.dispatch(event('paragraph-context-menu-open', { ...place, position: [clientX, clientY], upward }))
    },
  }
}
