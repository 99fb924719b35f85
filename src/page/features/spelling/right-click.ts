import type { System } from '#page/core'

/** A right click on a misspelled word asks what it may have meant; everywhere else it stays what it was. */
export function listenToRightClicks(system: System): void {
  document.addEventListener(
    'contextmenu',
    (event) => {
      const { focusState } = system.db.ui
      const paragraph = event.target instanceof Element ? event.target.closest('.paragraph') : null
      if (!focusState || focusState.offset === 'end' || paragraph?.id !== `p${focusState.paragraphId}`) return
      const { offset, length, paragraphId } = focusState
      const mistake = system
        .read('spelling-mistakes')
        .find((word) => word.paragraphId === paragraphId && word.start <= offset && offset + length <= word.end)
      if (!mistake) return
      event.preventDefault()
      event.stopPropagation()
      system.dispatch(['spelling-popover-open', { ...mistake, rect: { x: event.clientX, y: event.clientY } }])
    },
    true,
  )
}
