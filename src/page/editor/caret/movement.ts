import { nextId, paragraphById, paragraphPlainText, previousId } from '#domain/document'
import type { Id } from '#domain/ids'
import { fieldLayout } from '../fields/layout-plugin'
import type { KeyContext } from '../keys/key-context'
import type { TextPlace } from '../state/block-selection'
import { nextGrapheme, previousGrapheme } from './graphemes'
import { type LineSpan, lineAt, lineSpans } from './lines'
import { caretX, drawnLines, offsetNearX, textElement } from './text-dom'
import { wordEnd, wordStart } from './words'

/** Where a place in the text leads: backwards with -1. */
export type Step = (context: KeyContext, from: TextPlace, by: 1 | -1) => TextPlace

const textOf = ({ db }: KeyContext, id: Id) => {
  const paragraph = paragraphById(db, id)
  return paragraph ? paragraphPlainText(paragraph) : ''
}

const drawn = ({ paragraph, field }: KeyContext, id: Id) => textElement(id, id === paragraph.id ? field : undefined)

/** Lines of the field itself are those on screen, which a letter just typed may have changed. */
function linesOf(context: KeyContext, paragraphId: Id): readonly string[] {
  const { db, paragraph, view } = context
  const isHere = paragraphId === paragraph.id
  const known = isHere ? fieldLayout(view.state)?.lines : db.ui.analysis?.paragraphs.get(paragraphId)?.lines
  if (known) return known
  const text = isHere ? view.state.doc.textBetween(0, view.state.doc.content.size) : textOf(context, paragraphId)
  const element = drawn(context, paragraphId)
  return element ? drawnLines(element, text) : [text]
}

export const neighborOf = ({ db, orderPath }: KeyContext, id: Id, by: 1 | -1): Id | undefined =>
  (by < 0 ? previousId : nextId)(db, orderPath, id)

/** One line up or down in the same column, into the next paragraph where this one ends. */
export const lineStep: Step = (context, { paragraphId, offset }, by) => {
  const { fields } = context
  const element = drawn(context, paragraphId)
  if (!element) return { paragraphId, offset }
  const x = (fields.column ??= caretX(element, offset))
  const spans = lineSpans(linesOf(context, paragraphId))
  const line = spans[lineAt(spans, offset) + by]
  if (line) return { paragraphId, offset: offsetNearX(element, line.start, line.end, x) }

  const neighbor = neighborOf(context, paragraphId, by)
  if (!neighbor) return { paragraphId, offset: by < 0 ? 0 : (spans.at(-1)?.end ?? 0) }
  const next = drawn(context, neighbor)
  const target: LineSpan | undefined = lineSpans(linesOf(context, neighbor)).at(by < 0 ? -1 : 0)
  return { paragraphId: neighbor, offset: next && target ? offsetNearX(next, target.start, target.end, x) : 0 }
}

/** A step to the left or right, a paragraph's edge being none. */
const sideways =
  (next: (text: string, offset: number) => number, previous: (text: string, offset: number) => number): Step =>
  (context, { paragraphId, offset }, by) => {
    const text = textOf(context, paragraphId)
    if (by < 0 && offset > 0) return { paragraphId, offset: previous(text, offset) }
    if (by > 0 && offset < text.length) return { paragraphId, offset: next(text, offset) }
    const neighbor = neighborOf(context, paragraphId, by)
    if (!neighbor) return { paragraphId, offset }
    const other = textOf(context, neighbor)
    return { paragraphId: neighbor, offset: by < 0 ? previous(other, other.length) : next(other, 0) }
  }

export const letterStep = sideways(nextGrapheme, previousGrapheme)
export const wordStep = sideways(wordEnd, wordStart)

export const lineEdge: Step = (context, { paragraphId, offset }, by) => {
  const spans = lineSpans(linesOf(context, paragraphId))
  const line = spans[lineAt(spans, offset)]
  return { paragraphId, offset: line ? (by < 0 ? line.start : line.end) : offset }
}

/** The start of the next paragraph, or of this one or the one before; the last one's end. */
export const paragraphStep: Step = (context, { paragraphId, offset }, by) => {
  if (by < 0 && offset > 0) return { paragraphId, offset: 0 }
  const neighbor = neighborOf(context, paragraphId, by)
  return neighbor ? { paragraphId: neighbor, offset: 0 } : { paragraphId, offset: textOf(context, paragraphId).length }
}
