import { expect, test } from 'vitest'
import { shownIds } from './section-focus'

const focus = { focusId: 'c', ids: new Set(['c', 'd']), otherIds: new Set(['a', 'b', 'e']) }

test.each([
  ['the section', 'abcde', 'cd'],
  ['what was written in it and at its edges', 'ab1c2d3e4', '1c2d3'],
  ['what is left of it', 'abde', 'd'],
  ['all of the script, when nothing is left', 'ab1e', 'ab1e'],
])('shows %s', (_what, order, shown) => expect(shownIds([...order], focus).join('')).toBe(shown))
