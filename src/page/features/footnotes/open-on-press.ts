import { event, type System } from '#page/core'

/** A press on a number in the text leads to what the footnote says, and not into the text as any other would. */
export function openOnPress(system: System): void {
  const press = (mouseEvent: MouseEvent) => {
    const { target, button } = mouseEvent
    const number = target instanceof Element && target.closest<HTMLElement>('#page-container .footnote[data-target]')
    const footnoteId = number ? number.dataset['target'] : undefined
    if (button !== 0 || !footnoteId) return
    mouseEvent.preventDefault()
    mouseEvent.stopPropagation()
    system.dispatch(event('edit-footnote', { footnoteId }))
  }
  document.addEventListener('mousedown', press, { capture: true })
}
