import { useLayoutEffect, useRef } from 'react'
import { contentDiffOps, offsetAfter } from '#domain/operations'

type TextElement = HTMLInputElement | HTMLTextAreaElement

const isTextElement = (element: Element | null): element is TextElement =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement

/** Where the caret is; nothing in fields that don't tell, such as those for numbers. */
function caretNow() {
  const field = document.activeElement
  if (!isTextElement(field) || field.selectionStart === null || field.selectionEnd === null) return undefined
  const { value: text, selectionStart: start, selectionEnd: end } = field
  return { field, text, start, end }
}

/** Behind the letters that it stood behind, or else in front of those that it stood in front of. */
function placeIn(after: string, before: string, place: number): number {
  if (after.startsWith(before.slice(0, place))) return place
  if (after.endsWith(before.slice(place))) return after.length - before.length + place
  return offsetAfter(contentDiffOps({ text: before }, { text: after }), place)
}

/** Where a text changes that nobody typed, browsers put the caret to its end. Here it stays between its letters. */
export function useSteadyCaret(text: unknown): void {
  const drawn = useRef(text)
  const caret = drawn.current === text ? undefined : caretNow()
  useLayoutEffect(() => {
    drawn.current = text
    if (!caret || caret.field.value === caret.text || document.activeElement !== caret.field) return
    const [start, end] = [caret.start, caret.end].map((place) => placeIn(caret.field.value, caret.text, place))
    caret.field.setSelectionRange(start!, end!)
  }, [text])
}
