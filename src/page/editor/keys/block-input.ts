import { Plugin } from 'prosemirror-state'
import { flushSync } from 'react-dom'
import type { System } from '#page/core'

/**
 * Text that is typed while several paragraphs are selected takes the place of them all. The anchor's field has the
 * keyboard, so it hears of the text first.
 */
export const blockInput = (system: System): Plugin =>
  new Plugin({
    props: {
      handleDOMEvents: {
        beforeinput(_view, event) {
          if (!system.db.ui.blockSelection || event.isComposing) return false
          event.preventDefault()
          if (event.data) system.dispatch(['block-replace', { text: event.data }])
          flushSync(() => system.flush())
          return true
        },
        compositionstart(view) {
          if (!system.db.ui.blockSelection) return false
          system.dispatch(['block-replace', { text: '' }])
          // The composed text goes to whatever has the keyboard once this is over.
          flushSync(() => system.flush())
          // This field may be gone with its paragraph.
          return view.isDestroyed
        },
      },
    },
  })
