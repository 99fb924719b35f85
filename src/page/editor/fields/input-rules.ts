import { InputRule, inputRules, undoInputRule } from 'prosemirror-inputrules'
import type { Schema } from 'prosemirror-model'
import { Plugin, PluginKey } from 'prosemirror-state'
import { ReplaceStep } from 'prosemirror-transform'
import type { EditorView } from 'prosemirror-view'
import { fromOutside } from './apply-text-ops'
import { printedSigns, sentenceGoesOn } from './punctuation'

/** Text between two markers, the first of them behind a blank or at the start, takes the mark and loses the markers. */
function markerRule(schema: Schema, marker: string, markName: string): InputRule[] {
  const type = schema.marks[markName]
  if (!type) return []
  const edge = `\\${marker[0]}`
  const inner = `([^\\s${edge}]|[^\\s${edge}][^${edge}\\n]*[^\\s${edge}])`
  const markers = `\\${[...marker].join('\\')}`
  return [
    // The last marker's last character is being typed, so it isn't in the text yet.
    new InputRule(new RegExp(`(?:^|\\s)${markers}${inner}${markers}$`), (state, match, start, end) => {
      const opening = start + match[0].indexOf(marker)
      const from = opening + marker.length
      const to = from + match[1]!.length
      return state.tr.delete(to, end).addMark(from, to, type.create()).delete(opening, from).removeStoredMark(type)
    }),
  ]
}

/** What was last deleted from a text without doing anything else in between, and where. */
const deleted = new PluginKey<{ text: string; pos: number } | undefined>('deleted')

export const rememberDeleted = new Plugin({
  key: deleted,
  state: {
    init: () => undefined,
    apply(tr, last: { text: string; pos: number } | undefined) {
      const [step, ...more] = tr.steps
      if (!step) return last
      const isDeletion = step instanceof ReplaceStep && step.slice.size === 0 && more.length === 0
      if (!isDeletion || tr.getMeta(fromOutside)) return undefined
      const text = tr.docs[0]!.textBetween(step.from, step.to)
      if (last && step.to === last.pos) return { text: text + last.text, pos: step.from }
      return { text: last && step.from === last.pos ? last.text + text : text, pos: step.from }
    },
  },
})

/** A sentence's first letter, but not the one behind an ellipsis. */
const sentenceStart = /(?:^|(?:^|[^.…])[.?!]\s+)([a-z])$/

const capitalizeSentence = new InputRule(sentenceStart, (state, match, _start, end, typed) => {
  // What was composed stands in the text already, as the writer chose it.
  if (!state.selection.empty || !typed || sentenceGoesOn(state.doc.textBetween(0, end))) return null
  const capital = match[1]!.toUpperCase()
  const last = deleted.getState(state)
  // Whoever takes out a capital alone and types the same letter wants it small.
  if (last?.text === capital && last.pos === end) return null
  const marks = state.storedMarks ?? state.selection.$from.marks()
  return state.tr.replaceWith(end, end, state.schema.text(capital, marks))
})

/** Right after a rule, these keys take back what it did and leave what was typed. */
export function takeRuleBack(key: string, { state, dispatch }: EditorView): boolean {
  if (key !== 'Backspace' && key !== 'Mod-Z') return false
  const typed = state.plugins.find(({ spec }) => spec['isInputRules'])?.getState(state)?.text
  // Backspace takes a letter away, as everywhere: it may have been a slip.
  return !(key === 'Backspace' && /^[a-z]$/.test(typed)) && undoInputRule(state, dispatch)
}

export interface TypingRules {
  smartQuotes?: boolean
  capitalize?: boolean
}

export const typingRules = (schema: Schema, { smartQuotes: curls, capitalize }: TypingRules): Plugin =>
  inputRules({
    rules: [
      ...markerRule(schema, '*', 'b'),
      ...markerRule(schema, '_', 'i'),
      ...markerRule(schema, '~~', 's'),
      ...(curls ? printedSigns : []),
      ...(capitalize ? [capitalizeSentence] : []),
    ],
  })
