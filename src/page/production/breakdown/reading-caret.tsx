import { useEffect, useLayoutEffect } from 'react'
import { flushSync } from 'react-dom'
import { type System, view } from '#page/core'
import { caretKey, keyName, readKeyEvent, textElement, textRange } from '#page/editor'

/** Where the browser knows more of words and directions, it takes the step itself. */
function stepByBrowser(name: string): void {
  const isBack = /ArrowLeft|ArrowUp/.test(name)
  getSelection()?.modify(
    name.includes('S-') ? 'extend' : 'move',
    isBack ? 'left' : 'right',
    /Mod-|A-/.test(name) ? 'word' : 'character',
  )
}

/** A text that is only read never has the keyboard, so its keys are heard on the page. */
function pressOnPage(system: System, keyboardEvent: KeyboardEvent): void {
  const { db, read, dispatch, components } = system
  const { focusState } = db.ui
  if (document.activeElement !== document.body || focusState?.place !== 'document' || read('modal-open?')) return
  const { paragraphId, orderPath, field } = focusState
  const paragraph = db.document?.paragraphs[paragraphId]
  const editor = components.fields.editor(paragraphId, field)
  const key = readKeyEvent(keyboardEvent)
  const name = keyName(key)
  if (!paragraph || !editor || name === undefined) return
  const place = { paragraph, orderPath, field, view: editor.view }
  const answer = caretKey(name, { db, read, dispatch, fields: components.fields, ...place, key, event: keyboardEvent })
  if (answer === 'key-not-handled') return
  if (answer === 'key-pass') stepByBrowser(name)
  keyboardEvent.preventDefault()
  keyboardEvent.stopPropagation()
  flushSync(() => system.flush())
}

function drawCaret(text: HTMLElement, offset: number): () => void {
  const sheet = text.closest('.paragraph-text') ?? text
  const caret = document.createElement('span')
  caret.className = 'remote-caret no-sel'
  caret.style.setProperty('--who', 'var(--mark)')
  const place = () => {
    const box = sheet.getBoundingClientRect()
    const next = textRange(text, offset, offset + 1)?.getBoundingClientRect()
    const before = offset > 0 ? textRange(text, offset - 1, offset)?.getBoundingClientRect() : undefined
    caret.style.left = `${(next?.left ?? before?.right ?? box.left) - box.left}px`
    caret.style.top = `${(next ?? before ?? box).top - box.top}px`
  }
  place()
  sheet.append(caret)
  // The page grows and shrinks with what stands beside it.
  const sized = new ResizeObserver(place)
  sized.observe(sheet)
  return () => {
    sized.disconnect()
    caret.remove()
  }
}

/** Where one is in a text that stays as it is: words are selected by keys there, too. */
export const ReadingCaret = view('production/reading-caret', (_props, { subscribe, system }) => {
  const { paragraphId = '', field, offset, length, place } = subscribe('focus-state') ?? {}
  const end = subscribe('paragraph-text', paragraphId, field)?.text.length ?? 0
  const at = offset === 'end' ? end : offset
  const isShown = place === 'document' && length === 0 && !subscribe('block-selected?')
  useEffect(() => {
    const press = (keyboardEvent: KeyboardEvent) => pressOnPage(system, keyboardEvent)
    window.addEventListener('keydown', press, { capture: true })
    return () => window.removeEventListener('keydown', press, { capture: true })
  }, [system])
  useLayoutEffect(() => {
    if (!isShown || at === undefined) return
    let remove: (() => void) | undefined
    // By then the text is drawn.
    const frame = requestAnimationFrame(() => {
      const text = textElement(paragraphId, field)
      remove = text && drawCaret(text, at)
    })
    return () => {
      cancelAnimationFrame(frame)
      remove?.()
    }
  }, [isShown, paragraphId, field, at, end])
  return null
})
