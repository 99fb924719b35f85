import { Plugin } from 'prosemirror-state'
import type { EditorView } from 'prosemirror-view'
import { takeRuleBack } from '../fields/input-rules'
import { type KeyEvent, keyName, readKeyEvent } from './key-event'

/**
 * What a key handler answers: the key is used up, or it is offered to the next handler, or it goes straight to the
 * field's own editing.
 */
export type KeyAnswer = 'key-handled' | 'key-not-handled' | 'key-pass'

export type KeyHandler = (name: string, key: KeyEvent, view: EditorView, event: KeyboardEvent) => KeyAnswer

/** What a field that can't be edited still does: the caret moves and text is copied. */
const readOnlyKeys = new Set([
  ...['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight'].flatMap((arrow) => [arrow, `S-${arrow}`]),
  'Mod-A',
  'Mod-C',
])

const stop = (event: Event) => {
  event.preventDefault()
  event.stopPropagation()
}

/** Keys of a field. The editor doesn't ask while text is being composed. */
export function keydownPlugin(options: { readOnly: () => boolean; onKey: KeyHandler }): Plugin {
  return new Plugin({
    props: {
      handleKeyDown(view, event) {
        const key = readKeyEvent(event)
        const name = keyName(key)
        if (options.readOnly()) return name !== undefined && !readOnlyKeys.has(name)
        if (name === undefined) return true
        if (takeRuleBack(name, view)) {
          stop(event)
          return true
        }
        if (options.onKey(name, key, view, event) !== 'key-handled') return false
        // The page's own shortcuts get what no field has used.
        event.stopPropagation()
        return true
      },
    },
  })
}
