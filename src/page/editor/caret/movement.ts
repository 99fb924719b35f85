import { nextId, paragraphById, paragraphPlainText, previousId } from '#domain/document'
import { fieldLayout } from '../fields/layout-plugin'
import type { KeyAnswer } from '../keys/key-plugins'
import type { KeyContext } from '../keys/paragraph-keys'
import type { TextPlace } from '../state/block-selection'
import { nextGrapheme, previousGrapheme } from './graphemes'
import { type LineSpan, lineAt, lineSpans } from './lines'
import { caretX, offsetNearX, textElement } from './text-dom'

const textOf = ({ db }: KeyContext, id: string) => {
  const paragraph = paragraphById(db, id)
  return paragraph ? paragraphPlainText(paragraph) : ''
}

/** Lines of the field itself are those on screen, which a letter just typed may have changed. */
function linesOf(context: KeyContext, paragraphId: string): readonly string[] {
  const { db, paragraph, view } = context
  if (paragraphId === paragraph.id)
    return fieldLayout(view.state)?.lines ?? [view.state.doc.textBetween(0, view.state.doc.content.size)]
  return db.ui.analysis?.paragraphs.get(paragraphId)?.lines ?? [textOf(context, paragraphId)]
}

const neighborOf = ({ db, orderPath }: KeyContext, id: string, backwards: boolean) =>
  (backwards ? previousId : nextId)(db, orderPath, id)

const drawn = ({ paragraph, field }: KeyContext, id: string) => textElement(id, id === paragraph.id ? field : undefined)

/** One line up or down in the same column, into the next paragraph where this one ends. */
export function lineStep(context: KeyContext, { paragraphId, offset }: TextPlace, step: 1 | -1): TextPlace {
  const { fields } = context
  const element = drawn(context, paragraphId)
  if (!element) return { paragraphId, offset }
  const x = (fields.column ??= caretX(element, offset))
  const spans = lineSpans(linesOf(context, paragraphId))
  const line = spans[lineAt(spans, offset) + step]
  if (line) return { paragraphId, offset: offsetNearX(element, line.start, line.end, x) }

  const neighbor = neighborOf(context, paragraphId, step < 0)
  if (!neighbor) return { paragraphId, offset: step < 0 ? 0 : (spans.at(-1)?.end ?? 0) }
  const next = drawn(context, neighbor)
  const target: LineSpan | undefined = lineSpans(linesOf(context, neighbor)).at(step < 0 ? -1 : 0)
  return { paragraphId: neighbor, offset: next && target ? offsetNearX(next, target.start, target.end, x) : 0 }
}

/** One visible character to the left or right, a paragraph's edge being none. */
export function letterStep(context: KeyContext, { paragraphId, offset }: TextPlace, step: 1 | -1): TextPlace {
  const text = textOf(context, paragraphId)
  if (step < 0 && offset > 0) return { paragraphId, offset: previousGrapheme(text, offset) }
  if (step > 0 && offset < text.length) return { paragraphId, offset: nextGrapheme(text, offset) }
  const neighbor = neighborOf(context, paragraphId, step < 0)
  if (!neighbor) return { paragraphId, offset }
  const next = textOf(context, neighbor)
  return { paragraphId: neighbor, offset: step < 0 ? previousGrapheme(next, next.length) : nextGrapheme(next, 0) }
}

function placeCaret({ fields, paragraph, field, dispatch, orderPath }: KeyContext, place: TextPlace): KeyAnswer {
  if (place.paragraphId === paragraph.id)
    fields.run(paragraph.id, field, ['quill/focus', { offset: place.offset, scroll: true }])
  else dispatch(['focus-paragraph', { ...place, orderPath }])
  return 'key-handled'
}

export const moveVertically = (context: KeyContext, step: 1 | -1): KeyAnswer =>
  placeCaret(
    context,
    lineStep(context, { paragraphId: context.paragraph.id, offset: context.view.state.selection.head }, step),
  )

export function toLineEdge(context: KeyContext, edge: 'start' | 'end'): KeyAnswer {
  const spans = lineSpans(linesOf(context, context.paragraph.id))
  const line = spans[lineAt(spans, context.view.state.selection.head)]
  return line ? placeCaret(context, { paragraphId: context.paragraph.id, offset: line[edge] }) : 'key-pass'
}
