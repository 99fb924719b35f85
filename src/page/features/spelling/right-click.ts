import { event, type System } from '#page/core'
import { fieldUnder, offsetAtPoint, textElement } from '#page/editor'

/** The word that was pressed; with the menu's key, the one at the caret. */
function meantPlace(system: System, { target, button, clientX, clientY }: MouseEvent) {
  if (target === document.activeElement && button !== 2) return system.db.ui.focusState
  const word = target instanceof Element ? target.closest('.misspelled') : null
  const paragraphId = word?.closest('.paragraph')?.id.slice(1)
  const field = word ? fieldUnder(word) : undefined
  const text = paragraphId && textElement(paragraphId, field)
  return text ? { paragraphId, field, offset: offsetAtPoint(text, clientX, clientY) } : undefined
}

/** A right click on a misspelled word asks what it may have meant; everywhere else it stays what it was. */
export function listenToRightClicks(system: System): void {
  document.addEventListener(
    'contextmenu',
    (pointerEvent) => {
      const { paragraphId, field, offset } = meantPlace(system, pointerEvent) ?? {}
      const mistake = system
        .read('spelling-mistakes')
        .filter((each) => each.paragraphId === paragraphId && each.field === field)
        .find((each) => each.start <= Number(offset) && Number(offset) <= each.end)
      if (!mistake) return
      pointerEvent.preventDefault()
      pointerEvent.stopPropagation()
      system.dispatch(
        event('spelling-popover-open', { ...mistake, rect: { x: pointerEvent.clientX, y: pointerEvent.clientY } }),
      )
    },
    true,
  )
}
