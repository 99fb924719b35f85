import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { event, type System, view } from '#page/core'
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

/** Where a step by the browser has led is told a moment later, and the next key may come before. */
function catchUp(system: System): void {
  const { place, paragraphId = '', field } = system.db.ui.focusState ?? {}
  if (place !== 'document') return
  system.components.fields.editor(paragraphId, field)?.catchUp()
  system.flush()
}

/** A text that is only read never has the keyboard, so its keys are heard on the page. */
function pressOnPage(system: System, keyboardEvent: KeyboardEvent): void {
  const { read, dispatch, components } = system
  if (!document.activeElement?.matches('body, #page-container') || read('modal-open?')) return
  catchUp(system)
  const { db } = system
  const { focusState } = db.ui
  if (focusState?.place !== 'document') {
    // Whoever comes by Tab has no caret yet.
    const paragraphId = keyboardEvent.key.startsWith('Arrow') && db.ui.viewportState?.topParagraphId
    if (paragraphId) dispatch(event('focus-paragraph', { paragraphId, offset: 0 }))
    return
  }
  const { paragraphId, orderPath, field } = focusState
  const paragraph = db.document?.paragraphs[paragraphId]
  const editor = components.fields.editor(paragraphId, field)
  const key = readKeyEvent(keyboardEvent)
  const name = keyName(key)
  if (!paragraph || !editor || name === undefined) return
  const inspected = name === 'Enter' ? read('open-tagging') : undefined
  if (inspected?.paragraphId === paragraphId) {
    keyboardEvent.preventDefault()
    dispatch(event('rename-tagging', { taggingId: inspected.taggingId }))
    return
  }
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

const wordAt = (text: string, offset: number): string => {
  const start = text.slice(0, offset).search(/\S+$/)
  return /\S+/.exec(text.slice(start < 0 ? offset : start))?.[0] ?? ''
}

/** What was tagged, what is selected, or where one has come to, for those who don't see it. */
const SpokenPlace = view('production/spoken-place', (_props, { subscribe, translate }) => {
  const { paragraphId = '', field, offset = 0, length = 0, place } = subscribe('focus-state') ?? {}
  const { text = '', ranges = [] } = subscribe('paragraph-text', paragraphId, field) ?? {}
  const at = offset === 'end' ? text.length : offset
  const passed = subscribe('passed-words')
  const hasPassed = passed?.paragraphId === paragraphId && passed.offset === at
  const mark =
    length === 0 &&
    ranges.find(
      ({ start, end, attrs }) => attrs['production-tagging'] && (hasPassed ? end === at : start <= at && at < end),
    )
  const tagging = subscribe('tagging-by-id', (mark ? mark.attrs['production-tagging'] : undefined) ?? '')
  const category = subscribe('breakdown-tags').find(({ id }) => id === tagging?.category)?.label
  const tagged =
    mark && category && translate('breakdown.tagged', '%1: %2', [text.slice(mark.start, mark.end), category])
  const last = useRef('')
  const [said, setSaid] = useState({ text: '', count: 0 })
  useEffect(() => {
    const isNew = last.current !== paragraphId
    last.current = paragraphId
    if (place !== 'document') return
    const selected = length > 0 && translate('breakdown.selected', 'Selected: %1', [text.slice(at, at + length)])
    const next = selected || (isNew ? text : tagged || wordAt(text, at))
    setSaid(({ count }) => ({ text: next, count: count + 1 }))
  }, [paragraphId, at, length, tagged])
  return (
    <p role="status" className="tw:sr-only">
      {/* The same words once more are only heard when they are new on the page. */}
      <span key={said.count}>{said.text}</span>
    </p>
  )
})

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
  return <SpokenPlace />
})
