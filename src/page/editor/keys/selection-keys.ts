import { orderIds, paragraphById, paragraphPlainText } from '#domain/document'
import { letterStep, lineStep } from '../caret/movement'
import { selectedParts, type TextPlace } from '../state/block-selection'
import type { KeyAnswer } from './key-plugins'
import type { KeyContext } from './paragraph-keys'

type Steps = Readonly<Record<string, readonly [step: typeof lineStep, by: 1 | -1] | undefined>>

const steps: Steps = {
  ArrowUp: [lineStep, -1],
  ArrowDown: [lineStep, 1],
  ArrowLeft: [letterStep, -1],
  ArrowRight: [letterStep, 1],
}

/** Shift and an arrow: within the field it selects by itself, over a paragraph's edge the selection goes on outside. */
export function extendSelection(name: string, context: KeyContext): KeyAnswer {
  const { db, dispatch, paragraph, orderPath, view } = context
  const step = steps[name]
  if (!step) return 'key-not-handled'
  const { anchor, head } = view.state.selection
  const block = db.ui.blockSelection
  const from: TextPlace = block?.head ?? { paragraphId: paragraph.id, offset: head }
  const target = step[0](context, from, step[1])
  if (!block && target.paragraphId === paragraph.id && name !== 'ArrowUp' && name !== 'ArrowDown') return 'key-pass'
  dispatch([
    'extend-pointer-selection',
    { ...target, orderPath, anchor: block?.anchor ?? { paragraphId: paragraph.id, offset: anchor } },
  ])
  return 'key-handled'
}

export function selectAll({ db, dispatch, orderPath }: KeyContext): KeyAnswer {
  const ids = orderIds(db, orderPath)
  const [first, last] = [ids[0], ids.at(-1)]
  const end = paragraphById(db, last)
  if (!first || !end) return 'key-pass'
  const anchor = { paragraphId: first, offset: 0 }
  dispatch([
    'extend-pointer-selection',
    { paragraphId: end.id, offset: paragraphPlainText(end).length, orderPath, anchor },
  ])
  return 'key-handled'
}

/** While several paragraphs are selected, keys act on all of them. */
export function blockKey(name: string, context: KeyContext): KeyAnswer {
  const { db, dispatch, orderPath } = context
  if (name.startsWith('S-Arrow')) return extendSelection(name.slice(2), context)
  const parts = selectedParts(db)
  const [first, last] = [parts[0], parts.at(-1)]
  if (!first || !last) return 'key-not-handled'
  if (name === 'Backspace' || name === 'Delete') dispatch(['block-replace', { backwards: name === 'Backspace' }])
  else if (name === 'Enter') dispatch(['block-replace', {}])
  else if (name === 'ArrowLeft' || name === 'ArrowUp')
    dispatch(['focus-paragraph', { paragraphId: first.paragraph.id, orderPath, offset: first.start }])
  else if (name === 'ArrowRight' || name === 'ArrowDown')
    dispatch(['focus-paragraph', { paragraphId: last.paragraph.id, orderPath, offset: last.end }])
  else if (name === 'Escape') {
    const anchor = db.ui.blockSelection?.anchor
    if (anchor) dispatch(['focus-paragraph', { ...anchor, orderPath }])
  } else if (name === 'Tab' || name === 'S-Tab') return 'key-handled'
  else if (name === 'Mod-A') return selectAll(context)
  else return /^(S-)?.$|^(S-)?(Num|Space)$/u.test(name) ? 'key-pass' : 'key-not-handled'
  return 'key-handled'
}
