/*
 * Types sample texts into an editor state without a real view, one character at a time, and
 * compares what the typing rules make of them.
 */
import { EditorState, type Transaction } from 'prosemirror-state'
import type { EditorView } from 'prosemirror-view'
import { expect, test } from 'vitest'
import { typingRules } from './input-rules'
import { fieldSchema } from './schema'

/** What stands in a field in which somebody typed. */
function typed(text: string): string {
  const schema = fieldSchema('content', 'document', 'quorvel')
  const rules = typingRules(schema, { smartQuotes: true, capitalize: true })
  let state = EditorState.create({ schema, plugins: [rules] })
  const dispatch = (tr: Transaction) => {
    state = state.apply(tr)
  }
  for (const letter of text) {
    const { from, to } = state.selection
    // Built anew for each letter, because dispatch replaces the state.
    const view = { state, dispatch, composing: false } as unknown as EditorView
    // A rule that applies dispatches its own transaction and the handler returns true; otherwise
    // the letter is inserted plainly here.
    if (!rules.props.handleTextInput?.call(rules, view, from, to, letter, () => state.tr))
      dispatch(state.tr.insertText(letter, from, to))
  }
  return state.doc.textContent
}

// In "---" the first two hyphens turn into a dash and the third is absorbed by it. "no." is not
// among the abbreviations, so "yes" behind it gets a capital.
test.each([
  ["'Tis the '40s, or '68.", '’Tis the ’40s, or ’68.'],
  ["'No,' he said --- \"'twas late.\"", '‘No,’ he said — “’twas late.”'],
  ['— Vous venez ? demanda Ines. oui.', '— Vous venez ? demanda Ines. Oui.'],
  ['« Non ! cria-t-il. »', '« Non ! cria-t-il. »'],
  ['see, e.g. the gauge (cf. p. xii of vol. ii). it lies.', 'See, e.g. the gauge (cf. p. xii of vol. ii). It lies.'],
  ['Mr. and Mrs. Bloom, 6 ft. tall. ten min. later', 'Mr. and Mrs. Bloom, 6 ft. tall. Ten min. later'],
  [
    'John Jr. waits. 5th St. and Main. Acme Inc. owns it. no. yes.',
    'John Jr. waits. 5th St. and Main. Acme Inc. owns it. No. Yes.',
  ],
  ['late? she asked! no.', 'Late? She asked! No.'],
])('%s', (keys, text) => expect(typed(keys)).toBe(text))
