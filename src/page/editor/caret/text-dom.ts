import type { Id } from '#domain/ids'
import { leftward } from '#domain/layout'

/*
 * Offsets in a field's text and places in what draws it. Elements with the class "no-sel" are no text, and an inline
 * object counts as one character whatever it shows.
 */

export const textElementId = (paragraphId: Id, field = 'content') =>
  `p${paragraphId}-text${field === 'content' ? '' : `-${field}`}`

/** Of which text a piece of the page is. */
export const fieldUnder = (target: EventTarget): string => {
  const id = target instanceof Element && target.closest('.paragraph-text')?.id
  return (id && /-text-(.+)$/.exec(id)?.[1]) || 'content'
}

export const textElement = (paragraphId: Id, field?: string): HTMLElement | undefined =>
  document.getElementById(textElementId(paragraphId, field))?.querySelector<HTMLElement>('.field-text') ?? undefined

const isObject = (element: Element) => element.hasAttribute('data-target') && !element.matches('.paragraph-link')

/** Text nodes and objects in reading order, each with the offset at which it begins. */
function* textParts(
  root: Node,
  start = { offset: 0 },
): Generator<{ node: Text | Element; start: number; length: number }> {
  for (const node of root.childNodes) {
    if (node instanceof Text) {
      yield { node, start: start.offset, length: node.length }
      start.offset += node.length
    } else if (node instanceof Element && !node.matches('.no-sel')) {
      if (isObject(node)) {
        yield { node, start: start.offset, length: 1 }
        start.offset += 1
      } else yield* textParts(node, start)
    }
  }
}

/** Spans of the text as a range of the page. Nothing when the field is empty. */
export function textRange(root: HTMLElement, from: number, to: number): Range | undefined {
  const range = document.createRange()
  let found = false
  for (const { node, start, length } of textParts(root)) {
    const end = start + length
    if (!found && from < end) {
      if (node instanceof Text) range.setStart(node, from - start)
      else range.setStartBefore(node)
      found = true
    }
    if (found && to <= end) {
      if (node instanceof Text) range.setEnd(node, to - start)
      else range.setEndAfter(node)
      return range
    }
  }
  return undefined
}

/** The offset of a place in the page; a place before or behind the text is its start or end. */
function offsetOfPlace(root: HTMLElement, container: Node, place: number): number {
  const point = document.createRange()
  point.setStart(container, place)
  let offset = 0
  for (const { node, start, length } of textParts(root)) {
    if (node === container) return start + Math.min(place, length)
    if (point.comparePoint(node, 0) > 0) return start
    offset = start + length
  }
  return offset
}

interface CaretPlace {
  node: Node
  offset: number
}

function caretPlace(x: number, y: number): CaretPlace | undefined {
  if ('caretPositionFromPoint' in document) {
    const found = document.caretPositionFromPoint(x, y)
    return found ? { node: found.offsetNode, offset: found.offset } : undefined
  }
  const range = (document as Document).caretRangeFromPoint(x, y)
  return range ? { node: range.startContainer, offset: range.startOffset } : undefined
}

export const clamp = (low: number, value: number, high: number) => Math.max(low, Math.min(value, high))

/** The offset under a point of the window; a point beside the text finds the nearest line and its nearest end. */
export function offsetAtPoint(root: HTMLElement, x: number, y: number): number | undefined {
  const box = root.getBoundingClientRect()
  const place = caretPlace(clamp(box.left + 1, x, box.right - 1), clamp(box.top + 1, y, box.bottom - 1))
  if (!place) return undefined
  const offset = offsetOfPlace(root, place.node, place.offset)
  return beforeLineEnd(root, offset, y)
}

const characterTop = (root: HTMLElement, offset: number) =>
  textRange(root, offset, offset + 1)?.getBoundingClientRect().top

/** The lines of a text that nobody has laid out: they end where its box does. */
export function drawnLines(root: HTMLElement, text: string): string[] {
  const lines: string[] = []
  for (let start = 0; start < text.length; ) {
    const { top = 0, height = 0 } = textRange(root, start, start + 1)?.getBoundingClientRect() ?? {}
    let end = start + 1
    let last = text.length
    while (end < last) {
      const middle = (end + last) >> 1
      if ((characterTop(root, middle) ?? top) < top + height / 2) end = middle + 1
      else last = middle
    }
    lines.push(text.slice(start, end))
    start = end
  }
  return lines.length > 0 ? lines : ['']
}

/**
 * Behind the blank that ends a line the caret stands on the next line already. Whoever points at the end of a line
 * means the place before that blank.
 */
function beforeLineEnd(root: HTMLElement, offset: number, y: number): number {
  const next = characterTop(root, offset)
  const before = offset > 0 ? characterTop(root, offset - 1) : undefined
  return next !== undefined && before !== undefined && next > before && next > y ? offset - 1 : offset
}

/** Where the caret stands before a sign and behind it. A mark between letters goes along with its paragraph. */
function signEdges(root: HTMLElement, offset: number): { before: number; behind: number } | undefined {
  const range = offset < 0 ? undefined : textRange(root, offset, offset + 1)
  if (!range) return undefined
  const { left, right } = range.getBoundingClientRect()
  const sign = range.toString()
  const isLeftward = leftward.test(/[\p{L}\p{N}]/u.test(sign) ? sign : (/\p{L}/u.exec(root.textContent)?.[0] ?? ''))
  return isLeftward ? { before: right, behind: left } : { before: left, behind: right }
}

/** The offset between two others whose caret stands nearest to x; they lie on one line. */
export function offsetNearX(root: HTMLElement, from: number, to: number, x: number): number {
  const place = (offset: number) =>
    (offset < to ? signEdges(root, offset)?.before : signEdges(root, to - 1)?.behind) ?? 0
  if (leftward.test(textRange(root, from, to)?.toString() ?? '')) {
    // Carets don't stand in the order of their offsets where directions meet.
    const distances = Array.from({ length: to - from + 1 }, (_, index) => Math.abs(place(from + index) - x))
    return from + distances.indexOf(Math.min(...distances))
  }
  let low = from
  let high = to
  while (low < high) {
    const middle = (low + high) >> 1
    if (x > (place(middle) + place(middle + 1)) / 2) low = middle + 1
    else high = middle
  }
  return low
}

export const caretX = (root: HTMLElement, offset: number): number =>
  signEdges(root, offset)?.before ?? signEdges(root, offset - 1)?.behind ?? root.getBoundingClientRect().left
