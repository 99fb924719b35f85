import { Plugin } from 'prosemirror-state'
import { flushSync } from 'react-dom'
import { event, type System } from '#page/core'
import { selectedParts } from '../state/block-selection'
import { composeBeside } from './compose-beside'

/**
 * Text that is typed while several paragraphs are selected takes the place of them all. The anchor's field has the
 * keyboard, so it hears of the text first.
 */
export const blockInput = (system: System): Plugin =>
  new Plugin({
    props: {
      handleDOMEvents: {
        beforeinput(_view, inputEvent) {
          if (!system.db.ui.blockSelection || inputEvent.isComposing) return false
          inputEvent.preventDefault()
          const { data, inputType } = inputEvent
          if (data) system.dispatch(event('block-replace', { text: data }))
          // A keyboard that names no keys only says what is to become of the text.
          else if (/^delete(Content|Word)/.test(inputType))
            system.dispatch(event('block-replace', { backwards: inputType.endsWith('Backward') }))
          flushSync(() => system.flush())
          return true
        },
        compositionstart(view) {
          if (!system.db.ui.blockSelection) return false
          system.dispatch(event('block-replace', { text: '' }))
          // The composed text goes to whatever has the keyboard once this is over.
          flushSync(() => system.flush())
          if (selectedParts(system.db).length > 1) {
            composeBeside(view, (text) => system.dispatch(event('block-replace', { text })))
            return true
          }
          const next = document.activeElement
          // It hears only of the letters: without this, the first of them would be a step of their own.
          if (next !== view.dom) next?.dispatchEvent(new CompositionEvent('compositionstart', { bubbles: true }))
          leadBehindFirstLetters()
          // This field may be gone with its paragraph.
          return view.isDestroyed
        },
      },
    },
  })

/**
 * Chromium 156 counts the first composed letters from where the caret was in the field that they began in, and leaves
 * it there. The editor would take that for the place of the composed word, and draw the letters anew while they change.
 */
function leadBehindFirstLetters(): void {
  let place: { node: Node; offset: number } | undefined
  const once = { capture: true, once: true }
  window.addEventListener(
    'beforeinput',
    () => {
      const { focusNode: node, focusOffset: offset = 0 } = getSelection() ?? {}
      if (node) place = { node, offset }
    },
    once,
  )
  // The editor reads the letters right after the first listener has heard of them.
  window.addEventListener(
    'input',
    (event) => {
      const letters = event instanceof InputEvent && event.data
      if (!letters || !place) return
      const { node, offset } = place
      const end = offset + letters.length
      if (node instanceof Text && node.data.slice(offset, end) === letters) getSelection()?.collapse(node, end)
    },
    once,
  )
}
