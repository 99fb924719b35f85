import { hasColumns, orderIds, paragraphById } from '#domain/document'
import { event } from '#page/core'
import { caretKey } from '../caret/caret-keys'
import { endOfParagraph, selectedParts } from '../state/block-selection'
import type { KeyContext } from './key-context'
import type { KeyAnswer } from './key-plugins'

function selectOrder({ db, dispatch, orderPath }: KeyContext): KeyAnswer {
  const ids = orderIds(db, orderPath)
  const [first, last] = [ids[0], ids.at(-1)]
  const end = paragraphById(db, last)
  if (!first || !end || (first === end.id && hasColumns(end))) return 'key-pass'
  const anchor = { paragraphId: first, offset: 0 }
  dispatch(
    event('extend-pointer-selection', {
      ...endOfParagraph(end),
      orderPath,
      anchor,
    }),
  )
  return 'key-handled'
}

/** All that goes on from one paragraph to the next. Where each is a text of its own, like a footnote, first only this one. */
export function selectAll(context: KeyContext): KeyAnswer {
  const { selection, doc } = context.view.state
  const isWhole = doc.content.size > 0 && selection.to - selection.from === doc.content.size
  return context.orderPath.at(-1) === 'order' || isWhole ? selectOrder(context) : 'key-pass'
}

/** While several paragraphs are selected, keys act on all of them. */
export function blockKey(name: string, context: KeyContext): KeyAnswer {
  const { db, read, dispatch, orderPath, key } = context
  if (selectedParts(db).length === 0) return 'key-not-handled'
  // Browsers cut by it, but for those on a Mac.
  if (name === 'Delete' && key.shift && !key.mac) return 'key-pass'
  const moved = caretKey(name, context)
  if (moved !== 'key-not-handled') return moved
  if (name === 'Backspace' || name === 'Delete') dispatch(event('block-replace', { backwards: name === 'Backspace' }))
  else if (name === 'Enter') dispatch(event('block-replace', {}))
  else if (name === 'Escape') {
    const anchor = db.ui.blockSelection?.anchor
    if (anchor) dispatch(event('focus-paragraph', { ...anchor, orderPath }))
  } else if (name === 'Tab' || name === 'S-Tab') return 'key-handled'
  else if (name === 'Mod-A') return selectOrder(context)
  else if (name === 'Mod-Num') {
    const kind = read('element-shortcuts').digits[key.key]
    if (!kind) return 'key-not-handled'
    dispatch(event('change-selected-elements', { kind }))
  } else return /^(S-)?.$|^(S-)?(Num|Space)$/u.test(name) ? 'key-pass' : 'key-not-handled'
  return 'key-handled'
}
