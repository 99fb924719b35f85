import { richtextKeys } from '#domain/document'
import { event } from '#page/core'
import { lineStep } from '../caret/movement'
import type { KeyContext } from './key-context'
import type { KeyAnswer } from './key-plugins'

function goTo({ dispatch, paragraph, orderPath }: KeyContext, field: string, offset: number | 'end'): KeyAnswer {
  dispatch(event('focus-paragraph', { paragraphId: paragraph.id, orderPath, field, offset }))
  return 'key-handled'
}

/** Moves between the fields of one paragraph. What leaves it, or stays within a field, is for others. */
export function columnKey(name: string, context: KeyContext): KeyAnswer {
  const { paragraph, field, view, dispatch, orderPath } = context
  const fields = richtextKeys(paragraph)
  const place = fields.indexOf(field)
  const { empty, from } = view.state.selection
  const end = view.state.doc.content.size
  const [before, after] = [fields[place - 1], fields[place + 1]]
  const isCue = /haracter$/.test(field)

  if ((name === 'ArrowLeft' || name === 'Backspace') && empty && from === 0 && before)
    return goTo(context, before, 'end')
  if (name === 'ArrowRight' && empty && from === end && after) return goTo(context, after, 0)
  if (name === 'Tab') return after ? goTo(context, after, 'end') : 'key-handled'
  if (name === 'S-Tab') return before ? goTo(context, before, 'end') : 'key-handled'
  if (name === 'ArrowDown' && isCue && after) return goTo(context, after, Math.min(from, end))
  if (name === 'ArrowUp' && !isCue && before && paragraph.kind === 'dual') {
    const up = lineStep(context, { paragraphId: paragraph.id, offset: from }, -1)
    return up.paragraphId === paragraph.id && up.offset !== from ? 'key-not-handled' : goTo(context, before, 'end')
  }
  if (name === 'Enter' && empty && from === end) {
    if (after) return goTo(context, after, 'end')
    dispatch(event('enter-next-element', { afterId: paragraph.id, orderPath }))
    return 'key-handled'
  }
  if (name === 'Enter' || name === 'S-Enter') {
    if (!isCue) view.dispatch(view.state.tr.insertText('\n').scrollIntoView())
    return 'key-handled'
  }
  return name === 'Delete' && from === end ? 'key-handled' : 'key-not-handled'
}
