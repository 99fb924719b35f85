/*
 * Checks how two texts are told apart by running `wordDiff` on chosen pairs and on random ones.
 * The chosen pairs pin down what a reader sees, with removals as `[-…]` and additions as `[+…]`.
 * The random ones only demand that no letter is lost or made up.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { wordDiff } from './word-diff'

const shown = (older: string, newer: string) =>
  wordDiff(older, newer)
    .map(([side, text]) => (side === 0 ? text : side < 0 ? `[-${text}]` : `[+${text}]`))
    .join('')

test.each([
  ['The old tide turns.', 'The tide turns back.', 'The [-old ]tide turns[+ back].'],
  ['The tide turns.', 'The tides turned.', 'The tide[+s] turn[-s][+ed].'],
  ['The tide is in their way.', 'That tide is in there.', '[-The][+That] tide is in [-their way][+there].'],
  ['She waits by the door.', 'She leaves by the door.', 'She [-waits][+leaves] by the door.'],
  ['Rain on glass.', 'Nothing but the sea.', '[-Rain on glass][+Nothing but the sea].'],
  ['', 'New.', '[+New.]'],
  [
    'The band plays.',
    'Rain sets in at noon. The band plays. Who listens?',
    '[+Rain sets in at noon. ]The band plays.[+ Who listens?]',
  ],
])('%s → %s', (older, newer, expected) => expect(shown(older, newer)).toBe(expected))

test('the steps spell both texts, whatever they are', () => {
  const text = fc
    .array(fc.oneof(fc.constantFrom('a', 'b ', ' ', 'cat', 'cats', '.', '𝄞', 'é'), fc.string()), { maxLength: 30 })
    .map((pieces) => pieces.join(''))
  fc.assert(
    fc.property(text, text, (older, newer) => {
      const steps = wordDiff(older, newer)
      const spelt = (side: number) => steps.flatMap(([own, piece]) => (own === 0 || own === side ? piece : [])).join('')
      expect([spelt(-1), spelt(1)]).toEqual([older, newer])
    }),
    { seed: 1 },
  )
  // Apart from the last space the texts share no words, so the search for common ones is skipped.
  // What remains is one removal, one addition and that space: three steps instead of thousands.
  const [long, other] = ['one two '.repeat(3000), 'three four '.repeat(3000)]
  expect(wordDiff(long, other).length).toBeLessThan(4)
})
