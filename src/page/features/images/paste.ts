import type { System } from '#page/core'
import { acceptedImageTypes } from '#page/kit'

/** A picture in the clipboard goes behind the paragraph with the caret. Text that came with it would say the same. */
export function listenToPastedImages(system: System): void {
  document.addEventListener(
    'paste',
    (event) => {
      const { clipboardData, target } = event
      const focus = system.db.ui.focusState
      const inField = target instanceof Element && target.closest('.paragraph') !== null
      const file = [...(clipboardData?.files ?? [])].find(({ type }) => acceptedImageTypes.split(',').includes(type))
      if (!file || !focus || !inField || clipboardData?.types.includes('text/plain')) return
      event.preventDefault()
      event.stopPropagation()
      system.dispatch(['image-add', { file, orderPath: focus.orderPath, afterId: focus.paragraphId }])
    },
    true,
  )
}
