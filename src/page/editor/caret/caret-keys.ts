import { paragraphById, paragraphPlainText, previousId } from '#domain/document'
import type { Id } from '#domain/ids'
import { leftward, runsFromTheRight } from '#domain/layout'
import { event } from '#page/core'
import type { KeyContext } from '../keys/key-context'
import type { KeyAnswer } from '../keys/key-plugins'
import { type BlockSelection, selectedParts } from '../state/block-selection'
import { nextGrapheme, previousGrapheme } from './graphemes'
import { letterStep, lineEdge, lineStep, neighborOf, paragraphStep, type Step, wordStep } from './movement'
import { wordEnd, wordStart } from './words'

const steps = { letter: letterStep, word: wordStep, line: lineStep, lineEdge, paragraph: paragraphStep } as const

type Unit = keyof typeof steps | 'textEdge' | 'window'
type Way = readonly [unit: Unit, by: 1 | -1]

const everywhere: Readonly<Record<string, Way>> = {
  ArrowLeft: ['letter', -1],
  ArrowRight: ['letter', 1],
  ArrowUp: ['line', -1],
  ArrowDown: ['line', 1],
  Home: ['lineEdge', -1],
  End: ['lineEdge', 1],
  PageUp: ['window', -1],
  PageDown: ['window', 1],
  'Mod-Home': ['textEdge', -1],
  'Mod-End': ['textEdge', 1],
}

const onMac: Readonly<Record<string, Way>> = {
  'Mod-ArrowLeft': ['lineEdge', -1],
  'Mod-ArrowRight': ['lineEdge', 1],
  'Mod-ArrowUp': ['textEdge', -1],
  'Mod-ArrowDown': ['textEdge', 1],
  'A-ArrowLeft': ['word', -1],
  'A-ArrowRight': ['word', 1],
  'A-ArrowUp': ['paragraph', -1],
  'A-ArrowDown': ['paragraph', 1],
}

const elsewhere: Readonly<Record<string, Way>> = {
  'Mod-ArrowLeft': ['word', -1],
  'Mod-ArrowRight': ['word', 1],
  'Mod-ArrowUp': ['paragraph', -1],
  'Mod-ArrowDown': ['paragraph', 1],
}

const isSideways = (unit: Unit) => unit === 'letter' || unit === 'word'

/** Whether left leads on in a paragraph. An empty one goes along with the text before it. */
function leftIsOn({ db, orderPath, paragraph, view }: KeyContext): boolean {
  let text = view.state.doc.textContent
  let id: Id | undefined = paragraph.id
  while (!text && (id = previousId(db, orderPath, id))) text = paragraphPlainText(paragraphById(db, id)!)
  return runsFromTheRight(text)
}

/**
 * Within one field the browser knows the words and directions of all scripts. But it tells of its steps a moment later,
 * and when the page draws in between they are gone; so steps by a letter are taken here wherever left is back. In a text
 * from the right, Chromium 156 doesn't leave a line by its ends.
 */
function stepInField(context: KeyContext, unit: Unit, by: 1 | -1, extend: boolean) {
  const { fields, paragraph, field, view } = context
  const { doc, selection } = view.state
  const { anchor, head, empty, from, to } = selection
  const text = doc.textBetween(0, doc.content.size)
  const leavesLine = () => by * (head - lineEdge(context, { paragraphId: paragraph.id, offset: head }, by).offset) >= 0
  if (leftward.test(text) ? !leavesLine() : unit !== 'letter') return 'key-pass'
  const [previous, following] = unit === 'word' ? [wordStart, wordEnd] : [previousGrapheme, nextGrapheme]
  const next = (by < 0 ? previous : following)(text, head)
  const target = extend || empty ? next : by < 0 ? from : to
  fields.run(paragraph.id, field, ['quill/focus', { anchor: extend ? anchor : target, head: target, scroll: true }])
  return 'key-handled'
}

/** The ends of what is selected, in the field or over several paragraphs. */
function selectionOf({ db, paragraph, field, view }: KeyContext): Pick<BlockSelection, 'anchor' | 'head'> {
  const { anchor, head } = view.state.selection
  const place = { paragraphId: paragraph.id, field }
  return db.ui.blockSelection ?? { anchor: { ...place, offset: anchor }, head: { ...place, offset: head } }
}

function select(context: KeyContext, unit: Unit, step: Step, by: 1 | -1): KeyAnswer {
  const { db, dispatch, paragraph, orderPath } = context
  const { anchor, head } = selectionOf(context)
  const target = step(context, head, by)
  if (!db.ui.blockSelection && isSideways(unit) && target.paragraphId === paragraph.id)
    return stepInField(context, unit, by, true)
  dispatch(event('extend-pointer-selection', { ...target, orderPath, anchor }))
  return 'key-handled'
}

/** An arrow leaves the selected paragraphs at the end to which it points; any other key goes on from the moving end. */
function leaveBlock(context: KeyContext, unit: Unit, step: Step, by: 1 | -1): KeyAnswer {
  const { db, dispatch, orderPath } = context
  const part = selectedParts(db).at(by < 0 ? 0 : -1)
  const head = db.ui.blockSelection?.head
  if (!part || !head) return 'key-not-handled'
  const { field, start, end } = part.spans.at(by < 0 ? 0 : -1)!
  const edge = { paragraphId: part.paragraph.id, field, offset: by < 0 ? start : end }
  const place = unit === 'letter' || unit === 'line' ? edge : step(context, head, by)
  dispatch(event('focus-paragraph', { ...place, orderPath }))
  return 'key-handled'
}

function move(context: KeyContext, unit: Unit, step: Step, by: 1 | -1): KeyAnswer {
  const { fields, paragraph, field, dispatch, orderPath, view } = context
  const { head, empty } = view.state.selection
  if (isSideways(unit)) {
    // A step by a letter leaves a selection at its end; one by a word goes on from there.
    const isAtEdge = (empty || unit === 'word') && head === (by < 0 ? 0 : view.state.doc.content.size)
    const neighbor = isAtEdge && neighborOf(context, paragraph.id, by)
    if (!neighbor && isAtEdge && !empty) {
      // With other text beyond the field, Chromium 156 leaves all of it selected: the next letter took its place.
      fields.run(paragraph.id, field, ['quill/focus', { offset: head, scroll: true }])
      return 'key-handled'
    }
    if (!neighbor) return stepInField(context, unit, by, false)
    dispatch(event('focus-paragraph', { paragraphId: neighbor, orderPath, offset: by < 0 ? 'end' : 0 }))
    return 'key-handled'
  }
  const place = step(context, { paragraphId: paragraph.id, offset: head }, by)
  if (place.paragraphId === paragraph.id)
    fields.run(paragraph.id, field, ['quill/focus', { offset: place.offset, scroll: true }])
  else dispatch(event('focus-paragraph', { ...place, orderPath }))
  return 'key-handled'
}

/** Keys that only move the caret. With Shift they select up to where it would go, over any number of paragraphs. */
export function caretKey(name: string, context: KeyContext): KeyAnswer {
  const key = name.replace('S-', '')
  const [unit, way] = everywhere[key] ?? (context.key.mac ? onMac : elsewhere)[key] ?? []
  if (!unit || !way) return 'key-not-handled'
  const by = /Arrow(Left|Right)$/.test(key) && leftIsOn(context) ? (way === 1 ? -1 : 1) : way
  const extend = key !== name
  if (unit === 'window' || unit === 'textEdge') {
    const { anchor, head } = selectionOf(context)
    context.dispatch(
      unit === 'window'
        ? event('move-by-window', { backwards: by < 0, from: head, ...(extend && { anchor }) })
        : event('block-selection-to-edge', { toStart: by < 0, extend, anchor }),
    )
    return 'key-handled'
  }
  const act = extend ? select : context.db.ui.blockSelection ? leaveBlock : move
  return act(context, unit, steps[unit], by)
}
