import { event, type System } from '#page/core'
import { offsetAtPoint, textElement } from '#page/editor'

/** A right click on a misspelled word asks what it may have meant; everywhere else it stays what it was. */
export function listenToRightClicks(system: System): void {
  document.addEventListener(
    'contextmenu',
    (pointerEvent) => {
      const { target, clientX: x, clientY: y } = pointerEvent
      const word = target instanceof Element ? target.closest('.misspelled') : null
      const paragraphId = word?.closest('.paragraph')?.id.slice(1)
      const text = paragraphId && textElement(paragraphId)
      const offset = text && offsetAtPoint(text, x, y)
      const mistake = system
        .read('spelling-mistakes')
        .find((each) => each.paragraphId === paragraphId && each.start <= Number(offset) && Number(offset) <= each.end)
      if (!mistake) return
      pointerEvent.preventDefault()
      pointerEvent.stopPropagation()
      system.dispatch(event('spelling-popover-open', { ...mistake, rect: { x, y } }))
    },
    true,
  )
}
