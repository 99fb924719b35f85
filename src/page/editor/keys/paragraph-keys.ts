import { TextSelection } from 'prosemirror-state'
import {
  type ElementKind,
  hasColumns,
  headingKinds,
  isScenePrefix,
  listKinds,
  nextId,
  type Paragraph,
  paragraphById,
  previousId,
} from '#domain/document'
import { keyText, type Path } from '#domain/paths'
import { type AppEvent, editedByRule, event } from '#page/core'
import { isPassingByTab } from '#page/kit'
import { caretKey } from '../caret/caret-keys'
import { selectedCompletion } from '../state/completion'
import { isNoteOrder, togglePageBreak, withoutPageBreak } from '../state/elements'
import { columnKey } from './column-keys'
import type { KeyContext } from './key-context'
import type { KeyAnswer } from './key-plugins'
import { blockKey, selectAll } from './selection-keys'

type KeyCommand = (context: KeyContext) => KeyAnswer

const handled =
  (act: (context: KeyContext) => unknown): KeyCommand =>
  (context) => {
    act(context)
    return 'key-handled'
  }

const caretOf = ({ view }: KeyContext) => {
  const { selection, doc } = view.state
  return {
    offset: selection.from,
    empty: selection.empty,
    end: doc.content.size,
    text: doc.textBetween(0, doc.content.size),
  }
}

const place = ({ paragraph, orderPath }: KeyContext) => ({ paragraphId: paragraph.id, orderPath })

const isProse = ({ kind }: Paragraph) =>
  kind === 'general' || kind === 'quote' || headingKinds.includes(kind) || listKinds.has(kind)

const insertText = ({ view }: KeyContext, text: string, caret = text.length) => {
  const { tr, selection } = view.state
  tr.insertText(text)
  view.dispatch(tr.setSelection(TextSelection.create(tr.doc, selection.from + caret)))
}

function setField({ paragraph, orderPath, dispatch }: KeyContext, path: Path, old: unknown, value: unknown): void {
  const field = keyText(path)
  dispatch(
    event('set-fields', { id: paragraph.id, parentOrder: orderPath, old: { [field]: old }, new: { [field]: value } }),
  )
}

const setListLevel = (context: KeyContext, level: number) =>
  setField(context, ['listLevel'], context.paragraph.listLevel, level)

const deleteSelection = ({ view }: KeyContext) => {
  if (!view.state.selection.empty) view.dispatch(view.state.tr.deleteSelection())
}

/** Takes the text that the list offers; where that completes the line, the next one begins. */
function acceptCompletion(context: KeyContext, byEnter: boolean): boolean {
  const { read, dispatch, paragraph, orderPath } = context
  const completion = read('completion', paragraph.id)
  if (!completion) return false
  // In an empty cue Tab goes back to action, whoever is offered there.
  const isWritten = selectedCompletion(completion) === completion.query.trim().toUpperCase()
  const mustChoose = byEnter
    ? isWritten || completion.enterTakes === 'chosen'
    : paragraph.kind === 'character' && !completion.query
  if (mustChoose && !completion.chosen) return false
  const goesOn = (completion.ending ?? selectedCompletion(completion)).endsWith(' ')
  dispatch(event('choose-completion', { paragraphId: paragraph.id, ...(byEnter && !goesOn && { next: orderPath }) }))
  return true
}

/** A new paragraph behind this one, in front of it, or the rest of the text as one. */
function enterInParagraph(context: KeyContext, { sameKind = false, newPage = false } = {}): void {
  const { dispatch, paragraph, orderPath } = context
  deleteSelection(context)
  const { offset, text } = caretOf(context)
  const rest = text.slice(offset)
  const fields = {
    ...(sameKind && { format: { ...withoutPageBreak(paragraph.format), spaceBefore: 0 } }),
    ...(newPage && { format: { ...paragraph.format, newPage: true } }),
  }
  if (rest.trim() === '' || (paragraph.kind === 'parens' && rest === ')')) {
    if (sameKind)
      dispatch(event('insert-new-paragraph', { afterId: paragraph.id, orderPath, kind: paragraph.kind, fields }))
    else dispatch(event('enter-next-element', { afterId: paragraph.id, orderPath, newPage }))
  } else if (offset === 0) dispatch(event('insert-paragraph-before', { paragraphId: paragraph.id, orderPath }))
  else dispatch(event('split-paragraph', { paragraphId: paragraph.id, orderPath, offset, fields }))
}

const enter = handled((context) => {
  const { dispatch, paragraph, db } = context
  if (acceptCompletion(context, true)) return
  // A planned chapter is called like its card, unless somebody writes another name.
  const planned = paragraph.beatHeading && isProse(paragraph) && paragraphById(db, paragraph.beatId)?.title?.text
  if (planned && caretOf(context).text === '') insertText(context, planned)
  const empty = caretOf(context).text === ''
  if (isProse(paragraph)) {
    if (empty && paragraph.kind !== 'general') dispatch(event('change-element', { ...place(context), kind: 'general' }))
    else enterInParagraph(context)
  } else if (empty && db.appId === 'velmorapro' && paragraph.kind !== 'image')
    dispatch(event('toggle-element-picker', { paragraphId: paragraph.id }))
  else enterInParagraph(context)
})

const pageBreak = handled((context) => {
  const { dispatch, paragraph, view } = context
  const marks = view.state.selection.$from.marks()
  const [link, toParagraph] = ['link', 'paragraph-link'].map((name) => marks.find(({ type }) => type.name === name))
  if (link) dispatch(event('open-url', { url: String(link.attrs['value']) }))
  else if (toParagraph) dispatch(event('follow-paragraph-link', { paragraphId: String(toParagraph.attrs['value']) }))
  else if (isNoteOrder(context.db, context.orderPath)) enterInParagraph(context)
  else if (caretOf(context).offset === 0) dispatch(togglePageBreak(paragraph, context.orderPath))
  else enterInParagraph(context, { newPage: true })
})

const tab: KeyCommand = (context) => {
  const { paragraph, dispatch } = context
  if (acceptCompletion(context, false)) return 'key-handled'
  if (listKinds.has(paragraph.kind)) setListLevel(context, (paragraph.listLevel ?? 0) + 1)
  else if (paragraph.kind === 'action' || paragraph.kind === 'character')
    dispatch(event('toggle-action-character', { ...place(context), fromTab: true }))
  return 'key-handled'
}

const shiftTab: KeyCommand = (context) => {
  const { kind } = context.paragraph
  if (kind === 'character') return tab(context)
  if (listKinds.has(kind)) setListLevel(context, Math.max(0, (context.paragraph.listLevel ?? 0) - 1))
  return 'key-handled'
}

const backspace: KeyCommand = (context) => {
  const { dispatch, paragraph } = context
  const { offset, empty, text } = caretOf(context)
  if (!empty) return 'key-pass'
  if (editedByRule(context.db, paragraph.id)) {
    dispatch(event('undo'))
    return 'key-handled'
  }
  if (['()', '(', ')'].includes(text) && paragraph.kind === 'parens' && offset > 0) {
    dispatch(event('delete-paragraph', { ...place(context), backwards: true }))
    return 'key-handled'
  }
  if (offset > 0) return 'key-pass'
  if (hasColumns(paragraph)) return caretKey('ArrowLeft', context)
  if (paragraph.format?.newPage) {
    dispatch(togglePageBreak(paragraph, context.orderPath))
    return 'key-handled'
  }
  if (text !== '' && !previousId(context.db, context.orderPath, paragraph.id)) return 'key-handled'
  if (text === '' && listKinds.has(paragraph.kind)) {
    if (paragraph.listLevel) setListLevel(context, 0)
    else dispatch(event('change-element', { ...place(context), kind: 'general' }))
  } else dispatch(event(text === '' ? 'delete-paragraph' : 'join-paragraphs', { ...place(context), backwards: true }))
  return 'key-handled'
}

const deleteKey: KeyCommand = (context) => {
  const { offset, empty, end } = caretOf(context)
  if (!empty || offset < end) return 'key-pass'
  if (!nextId(context.db, context.orderPath, context.paragraph.id)) return 'key-handled'
  context.dispatch(event(end === 0 ? 'delete-paragraph' : 'join-paragraphs', place(context)))
  return 'key-handled'
}

const speechBefore = new Set<ElementKind | undefined>(['character', 'dialogue', 'parens'])

const openInstruction = /\(\((?!.*\))/

/**
 * An empty line under a cue or between speeches becomes a parenthetical. Two brackets begin an instruction within the
 * text, and close by themselves.
 */
const openingBracket: KeyCommand = (context) => {
  const { db, orderPath, paragraph, dispatch, fields } = context
  const { offset, empty, text } = caretOf(context)
  if (empty && text[offset - 1] === '(' && openInstruction.test(`${text.slice(0, offset)}(${text.slice(offset)}`)) {
    insertText(context, '())', 1)
    return 'key-handled'
  }
  const before = paragraphById(db, previousId(db, orderPath, paragraph.id))
  if (text !== '' || paragraph.kind === 'parens' || !speechBefore.has(before?.kind)) return 'key-pass'
  insertText(context, '()', 1)
  // Taken back, the line is as empty as before.
  fields.flush()
  dispatch(event('join-next-edit'))
  dispatch(event('change-element', { ...place(context), kind: 'parens', offset: 1 }))
  return 'key-handled'
}

/** The bracket that came with the opening one is typed over, not doubled. */
const closingBracket: KeyCommand = (context) => {
  const { offset, empty, text } = caretOf(context)
  const closesAll = context.paragraph.kind === 'parens' && text.slice(offset) === ')'
  const closesInstruction = text[offset] === ')' && /\(\([^()]*\)?$/.test(text.slice(0, offset))
  if (!empty || !(closesAll || closesInstruction)) return 'key-pass'
  const { tr } = context.view.state
  context.view.dispatch(tr.setSelection(TextSelection.create(tr.doc, offset + 1)))
  return 'key-handled'
}

const changeByDigit: KeyCommand = (context) => {
  const kind = context.read('element-shortcuts').digits[context.key.key]
  if (!kind) return 'key-not-handled'
  context.dispatch(event('change-element', { ...place(context), kind, offset: caretOf(context).offset }))
  return 'key-handled'
}

/** What people type in front of a line of plain text to say what it is. */
const prefixes: Readonly<Record<string, ElementKind>> = {
  '#': 'heading-1',
  '##': 'heading-2',
  '###': 'heading-3',
  '####': 'heading-4',
  '-': 'list',
  '*': 'list',
  '1.': 'list-numbered',
  '[]': 'list-check',
  '[ ]': 'list-check',
  '>': 'quote',
}

/** Taken back, the line is what it was, with the blank that changed it. */
function changeAsTyped(context: KeyContext, change: { kind: ElementKind; prefix?: string; offset: number }): void {
  insertText(context, ' ')
  context.dispatch(event('change-element', { ...place(context), ...change }))
  context.dispatch(event('edited-by-rule'))
}

/** A blank behind such a sign turns a line of prose into what it says, and one behind "int." a line into a heading. */
const changeByPrefix: KeyCommand = (context) => {
  const { offset, empty, text } = caretOf(context)
  const prefix = text.slice(0, offset)
  const isSwitched = context.paragraph.kind === 'action' || context.paragraph.kind === 'character'
  if (isSwitched && empty && isScenePrefix(text) && prefix === text) {
    changeAsTyped(context, { kind: 'scene', offset: offset + 1 })
    return 'key-handled'
  }
  const kind = context.paragraph.kind === 'general' && empty ? prefixes[prefix] : undefined
  if (!kind) return 'key-pass'
  changeAsTyped(context, { kind, prefix: `${prefix} `, offset: 0 })
  return 'key-handled'
}

/** "* * *" parts two scenes: by its third star it is clear that the first one began no list. */
const sceneBreak: KeyCommand = (context) => {
  const { paragraph, view, dispatch, fields } = context
  const { offset, text } = caretOf(context)
  if (paragraph.kind !== 'list' || text !== '* ' || offset < text.length) return 'key-pass'
  view.dispatch(view.state.tr.insertText('* * *', 0, text.length))
  // Taken back, it is a list again, as far as it was typed.
  fields.flush()
  dispatch(event('join-next-edit'))
  dispatch(event('change-element', { ...place(context), kind: 'general', offset: 'end' }))
  return 'key-handled'
}

const commands: Readonly<Record<string, KeyCommand>> = {
  Enter: enter,
  'S-Enter': handled((context) => enterInParagraph(context, { sameKind: true })),
  'Mod-Enter': pageBreak,
  Tab: tab,
  'S-Tab': shiftTab,
  Backspace: backspace,
  Delete: deleteKey,
  '(': openingBracket,
  ')': closingBracket,
  '*': sceneBreak,
  Space: changeByPrefix,
  'Mod-Num': changeByDigit,
  'Mod-A': selectAll,
}

/**
 * While the menu of an empty line is open, arrows and letters go to its entries, and Enter takes one. A letter is typed
 * all the same, since a sentence may begin with it; any other key closes the menu and does what it always does.
 */
function pickerKey(name: string, context: KeyContext): KeyAnswer | undefined {
  const { dispatch, read, key } = context
  const { letters, digits } = read('element-shortcuts')
  const letter = key.key.toLowerCase()
  const isEmpty = caretOf(context).text === ''
  const marked = isEmpty && !key.ctrl && !key.meta && !key.alt && (letters[letter] ?? digits[letter])
  if (marked) {
    dispatch(event('mark-element', { kind: marked, letter }))
    return 'key-pass'
  }
  if (/^Arrow/.test(name)) dispatch(event('move-element-choice', { key: name }))
  else if (name === 'Enter') dispatch(event('pick-element', {}))
  else {
    dispatch(event('toggle-element-picker', { close: true }))
    if (name !== 'Escape' && !(isEmpty && name === 'Backspace')) return undefined
  }
  return 'key-handled'
}

/** A footnote is one text: no key makes two of it, or one of two. */
function footnoteKey(name: string, context: KeyContext): KeyAnswer | undefined {
  const { offset, empty, end } = caretOf(context)
  if (/^(S-|Mod-)?(Enter|Tab)$|^Mod-Num$/.test(name)) return 'key-handled'
  const isAtEdge = empty && ((name === 'Backspace' && offset === 0) || (name === 'Delete' && offset === end))
  return isAtEdge ? 'key-handled' : undefined
}

const completionKeys: Readonly<Record<string, AppEvent>> = {
  ArrowDown: event('move-completion', { by: 1 }),
  ArrowUp: event('move-completion', { by: -1 }),
  Escape: event('close-completion'),
}

/** Whatever is held with them, these keys delete: a word or a line where there is one, else what they do alone. */
const withoutModifiers = (name: string) => name.replace(/^.*-(?=(Backspace|Delete)$)/, '')

export function onParagraphKey(pressed: string, context: KeyContext): KeyAnswer {
  const { fields, db, read, dispatch, paragraph } = context
  const name = withoutModifiers(pressed)
  if (/^(S-)?Tab$/.test(name) && isPassingByTab()) return 'key-pass'
  if (!/Arrow(Up|Down)$/.test(name)) fields.column = undefined
  const inPicker = db.ui.elementPickerState && pickerKey(name, context)
  if (inPicker) return inPicker
  if (db.ui.blockSelection) return blockKey(name, context)
  const inFootnote = context.orderPath.at(-1) === 'footnotes' && footnoteKey(name, context)
  if (inFootnote) return inFootnote
  const inList = completionKeys[name]
  if (inList && read('completion', paragraph.id)) {
    dispatch(inList)
    return 'key-handled'
  }
  if (hasColumns(paragraph)) {
    const answer = columnKey(name, context)
    if (answer !== 'key-not-handled') return answer
  }
  return commands[name]?.(context) ?? caretKey(name, context)
}
