import { event, type System } from '#page/core'
import { acceptedImageTypes } from '#page/kit'

/** A picture in the clipboard goes behind the paragraph with the caret. Text that came with it would say the same. */
export function listenToPastedImages(system: System): void {
  document.addEventListener(
    'paste',
    (clipboardEvent) => {
      const { clipboardData, target } = clipboardEvent
      const focus = system.db.ui.focusState
      const inField = target instanceof Element && target.closest('.paragraph') !== null
      const files = [...(clipboardData?.files ?? [])]
      // Whoever pastes something else hears that it is no picture.
      const file = files.find(({ type }) => acceptedImageTypes.split(',').includes(type)) ?? files[0]
      if (!file || !focus || !inField || clipboardData?.types.includes('text/plain')) return
      clipboardEvent.preventDefault()
      clipboardEvent.stopPropagation()
      system.dispatch(event('image-add', { file, orderPath: focus.orderPath, afterId: focus.paragraphId }))
    },
    true,
  )
}
