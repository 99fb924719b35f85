import { Plugin } from 'prosemirror-state'
import type { EditorView } from 'prosemirror-view'

/** What browsers report in place of a key that an input method has taken. */
const takenByInputMethod = 229

/** prosemirror-view 1.44 leaves Enter to Chrome on Android, and reads from the page what has become of it. */
const isLeftToBrowser = (keyCode: number) => keyCode === 13 && /Android/.test(navigator.userAgent)

const newLines = new Set(['insertParagraph', 'insertLineBreak'])

function keyFor({ state }: EditorView, { inputType, data }: InputEvent): KeyboardEvent | undefined {
  if (newLines.has(inputType) || data === '\n') return new KeyboardEvent('keydown', { key: 'Enter', keyCode: 13 })
  const isAtStart = state.selection.empty && state.selection.head === 0
  return inputType === 'deleteContentBackward' && isAtStart
    ? new KeyboardEvent('keydown', { key: 'Backspace', keyCode: 8 })
    : undefined
}

/**
 * Keyboards on Android often don't say which key was pressed, only what is to become of the text. A new line and a step
 * back over the start of the field are more than the browser knows: they are for the handlers of the keys.
 */
export function unnamedKeys(catchUp: () => void): Plugin {
  let isNamed = false
  return new Plugin({
    props: {
      handleDOMEvents: {
        keydown(_view, { keyCode }) {
          isNamed = keyCode !== takenByInputMethod && !isLeftToBrowser(keyCode)
          return false
        },
        keyup() {
          isNamed = false
          return false
        },
        beforeinput(view, event) {
          if (isNamed || view.composing) return false
          catchUp()
          const key = keyFor(view, event)
          if (!key) return false
          const isDone = view.someProp('handleKeyDown', (handle) => handle(view, key)) === true
          if (isDone) event.preventDefault()
          return isDone
        },
      },
    },
  })
}
