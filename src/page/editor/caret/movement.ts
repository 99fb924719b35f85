import { nextId, previousId } from '#domain/document'
import { fieldLayout } from '../fields/layout-plugin'
import type { KeyAnswer } from '../keys/key-plugins'
import type { KeyContext } from '../keys/paragraph-keys'
import { type LineSpan, lineAt, lineSpans } from './lines'
import { caretX, offsetNearX, textElement } from './text-dom'

const spansOf = ({ view }: KeyContext): LineSpan[] =>
  lineSpans(fieldLayout(view.state)?.lines ?? [view.state.doc.textBetween(0, view.state.doc.content.size)])

function placeCaret({ fields, paragraph, field }: KeyContext, offset: number): KeyAnswer {
  fields.run(paragraph.id, field, ['quill/focus', { offset, scroll: true }])
  return 'key-handled'
}

/** The caret goes one line up or down and keeps its column, into the next paragraph where this one ends. */
export function moveVertically(context: KeyContext, step: 1 | -1): KeyAnswer {
  const { view, fields, db, orderPath, paragraph, field, dispatch } = context
  const spans = spansOf(context)
  const { head } = view.state.selection
  const x = (fields.column ??= caretX(view.dom, head))
  const line = spans[lineAt(spans, head) + step]
  if (line) return placeCaret(context, offsetNearX(view.dom, line.start, line.end, x))

  const neighbor = (step < 0 ? previousId : nextId)(db, orderPath, paragraph.id)
  const element = neighbor && (textElement(neighbor, field) ?? textElement(neighbor))
  if (!neighbor) return placeCaret(context, step < 0 ? 0 : view.state.doc.content.size)
  const lines = lineSpans(db.ui.analysis?.paragraphs.get(neighbor)?.lines ?? [''])
  const target = step < 0 ? lines.at(-1) : lines[0]
  const offset = element && target ? offsetNearX(element, target.start, target.end, x) : 0
  dispatch(['focus-paragraph', { paragraphId: neighbor, orderPath, offset }])
  return 'key-handled'
}

export function toLineEdge(context: KeyContext, edge: 'start' | 'end'): KeyAnswer {
  const spans = spansOf(context)
  const line = spans[lineAt(spans, context.view.state.selection.head)]
  return line ? placeCaret(context, line[edge]) : 'key-pass'
}
