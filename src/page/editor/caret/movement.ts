import { hasColumns, nextId, paragraphById, paragraphPlainText, previousId } from '#domain/document'
import type { Id } from '#domain/ids'
import { columnFieldLines } from '#domain/layout'
import { fieldLayout } from '../fields/layout-plugin'
import type { KeyContext } from '../keys/key-context'
import type { TextPlace } from '../state/block-selection'
import { nextGrapheme, previousGrapheme } from './graphemes'
import { type LineSpan, lineAt, lineSpans } from './lines'
import { caretX, drawnLines, offsetNearX, textElement } from './text-dom'
import { wordEnd, wordStart } from './words'

/** Where a place in the text leads: backwards with -1. */
export type Step = (context: KeyContext, from: TextPlace, by: 1 | -1) => TextPlace

const textOf = ({ db, paragraph: own, field }: KeyContext, id: Id) => {
  const paragraph = paragraphById(db, id)
  return paragraph ? paragraphPlainText(paragraph, id === own.id ? field : undefined) : ''
}

/** Whoever selects on into two columns takes them as one sign on one line. */
const areOneSign = ({ db, paragraph }: KeyContext, id: Id) => id !== paragraph.id && hasColumns(paragraphById(db, id)!)

const drawn = ({ paragraph, field }: KeyContext, id: Id) => textElement(id, id === paragraph.id ? field : undefined)

/** Lines of the field itself are those on screen, which a letter just typed may have changed. */
function linesOf(context: KeyContext, paragraphId: Id): readonly string[] {
  const { db, paragraph, view } = context
  const isHere = paragraphId === paragraph.id
  const other = isHere ? undefined : paragraphById(db, paragraphId)
  if (other && hasColumns(other)) return columnFieldLines('content', other.content)
  const known = isHere ? fieldLayout(view.state)?.lines : db.ui.analysis?.paragraphs.get(paragraphId)?.lines
  if (known) return known
  const text = isHere ? view.state.doc.textBetween(0, view.state.doc.content.size) : textOf(context, paragraphId)
  const element = drawn(context, paragraphId)
  return element ? drawnLines(element, text) : [text]
}

export const neighborOf = ({ db, orderPath }: KeyContext, id: Id, by: 1 | -1): Id | undefined =>
  (by < 0 ? previousId : nextId)(db, orderPath, id)

/** A place in another paragraph than the one before; back in the writer's own it is in the text that has the keyboard. */
const placeIn = ({ paragraph, field }: KeyContext, paragraphId: Id, offset: number): TextPlace =>
  paragraphId === paragraph.id ? { paragraphId, field, offset } : { paragraphId, offset }

/** One line up or down in the same column, into the next paragraph where this one ends. */
export const lineStep: Step = (context, from, by) => {
  const { fields } = context
  const { paragraphId, offset } = from
  const element = drawn(context, paragraphId)
  if (!element) return from
  const x = (fields.column ??= caretX(element, offset))
  const spans = lineSpans(linesOf(context, paragraphId))
  const line = areOneSign(context, paragraphId) ? undefined : spans[lineAt(spans, offset) + by]
  if (line) return { ...from, offset: offsetNearX(element, line.start, line.end, x) }

  const neighbor = neighborOf(context, paragraphId, by)
  if (!neighbor) return { ...from, offset: by < 0 ? 0 : (spans.at(-1)?.end ?? 0) }
  const next = drawn(context, neighbor)
  const target: LineSpan | undefined = lineSpans(linesOf(context, neighbor)).at(by < 0 ? -1 : 0)
  return placeIn(context, neighbor, next && target ? offsetNearX(next, target.start, target.end, x) : 0)
}

/** A step to the left or right, a paragraph's edge being none. */
const sideways =
  (next: (text: string, offset: number) => number, previous: (text: string, offset: number) => number): Step =>
  (context, from, by) => {
    const stepIn = (id: Id, text: string, offset: number) => {
      if (areOneSign(context, id)) return by < 0 ? 0 : text.length
      return by < 0 ? previous(text, offset) : next(text, offset)
    }
    const { paragraphId, offset } = from
    const text = textOf(context, paragraphId)
    if (by < 0 ? offset > 0 : offset < text.length) return { ...from, offset: stepIn(paragraphId, text, offset) }
    const neighbor = neighborOf(context, paragraphId, by)
    if (!neighbor) return from
    const other = textOf(context, neighbor)
    return placeIn(context, neighbor, stepIn(neighbor, other, by < 0 ? other.length : 0))
  }

export const letterStep = sideways(nextGrapheme, previousGrapheme)
export const wordStep = sideways(wordEnd, wordStart)

export const lineEdge: Step = (context, from, by) => {
  const spans = lineSpans(linesOf(context, from.paragraphId))
  const line = spans[lineAt(spans, from.offset)]
  return line ? { ...from, offset: by < 0 ? line.start : line.end } : from
}

/** The start of the next paragraph, or of this one or the one before; the last one's end. */
export const paragraphStep: Step = (context, from, by) => {
  const { paragraphId, offset } = from
  if (by < 0 && offset > 0) return { ...from, offset: 0 }
  const neighbor = neighborOf(context, paragraphId, by)
  return neighbor ? placeIn(context, neighbor, 0) : { ...from, offset: textOf(context, paragraphId).length }
}
