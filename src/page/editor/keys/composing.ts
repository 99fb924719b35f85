import { Plugin } from 'prosemirror-state'
import type { Id } from '#domain/ids'
import { type Dispatch, event } from '#page/core'

/** A little longer than the editor needs to read what was composed. */
const textHasArrived = 60

/** Says where text is being composed, so that nobody moves the paragraph meanwhile. */
export function composingNotice(dispatch: Dispatch, paragraphId: Id): Plugin {
  let isComposing = false
  let ending: ReturnType<typeof setTimeout> | undefined
  const end = () => {
    clearTimeout(ending)
    if (isComposing) dispatch(event('composing-changed', {}))
    isComposing = false
  }
  return new Plugin({
    props: {
      handleDOMEvents: {
        compositionstart() {
          clearTimeout(ending)
          isComposing = true
          dispatch(event('composing-changed', { paragraphId }))
        },
        compositionend() {
          ending = setTimeout(end, textHasArrived)
        },
      },
    },
    view: () => ({ destroy: end }),
  })
}
