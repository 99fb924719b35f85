import { ellipsis, emDash, InputRule, inputRules, smartQuotes } from 'prosemirror-inputrules'
import type { Schema } from 'prosemirror-model'
import type { Plugin } from 'prosemirror-state'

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

/** A sentence's first letter, but not the one behind an ellipsis. */
const sentenceStart = /(?:^|(?:^|[^.…])[.?!]\s+)([a-z])$/

const capitalizeSentence = new InputRule(
  sentenceStart,
  (state, match, _start, end, typed) => {
    // What was composed stands in the text already, as the writer chose it.
    if (!state.selection.empty || !typed) return null
    const marks = state.storedMarks ?? state.selection.$from.marks()
    return state.tr.replaceWith(end, end, state.schema.text(match[1]!.toUpperCase(), marks))
  },
  // Backspace takes the letter away, as everywhere.
  { undoable: false },
)

export function typingRules(schema: Schema, options: { smartQuotes?: boolean; capitalize?: boolean }): Plugin {
  return inputRules({
    rules: [
      ...markerRule(schema, '*', 'b'),
      ...markerRule(schema, '_', 'i'),
      ...markerRule(schema, '~~', 's'),
      ...(options.smartQuotes ? [...smartQuotes, ellipsis, emDash] : []),
      ...(options.capitalize ? [capitalizeSentence] : []),
    ],
  })
}
