import type { EditorView } from 'prosemirror-view'

/**
 * What is selected goes only if the writer says so, and a word that is being composed can't wait for the answer. It is
 * written in a field of its own, and then takes the place of the selection as a typed letter does.
 */
export function composeBeside(view: EditorView, replace: (text: string) => void): void {
  const field = document.createElement('input')
  const { left, top } = view.coordsAtPos(view.state.selection.head)
  field.className = 'tw:fixed tw:z-(--z-menu) tw:bg-page tw:outline-none'
  Object.assign(field.style, { left: `${left}px`, top: `${top}px`, font: getComputedStyle(view.dom).font })
  document.body.append(field)
  field.focus()
  const end = () => {
    const { value } = field
    field.remove()
    if (view.isDestroyed) return
    view.focus()
    if (value) replace(value)
  }
  // Some browsers write the word only after they have said that it is done.
  field.addEventListener('compositionend', () => setTimeout(end), { once: true })
}
