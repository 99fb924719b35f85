/*
 * Checks how a shortened text is laid out in lines together with the words taken out of it,
 * comparing the lines, rows, breaks and deleted pieces.
 */
import { expect, test } from 'vitest'
import { wrapText } from '#domain/layout'
import { deletedLines, linesWithDeletions } from './deletions'

/** What is drawn of a text and of what was taken out of it, in lines of twelve letters. */
function drawn(before: string, now: string) {
  const linesOf = ({ text }: { text: string }) => wrapText(text, 12)
  const layout = linesWithDeletions({ text: now }, { content: { text: before }, className: '' }, linesOf, true)
  const { lines, rows, breaks, deletions } = layout
  // A deletion is listed as its offset in the new text, then its lines.
  return { lines, rows, breaks, gone: deletions.map((each) => [each.offset, ...deletedLines(each)]) }
}

// In the second case rows 1 and 2 hold only deleted words, so "ledgers." keeps row 3; the deletion
// has a break at its own offset 0, hence the empty first piece.
test.each([
  [
    'The old tide turns.',
    'The tide turns.',
    { lines: ['The tide ', 'turns.'], rows: [0, 1], breaks: [9], gone: [[4, 'old ']] },
  ],
  [
    'One room, one window, many ledgers.',
    'One room, ledgers.',
    {
      lines: ['One room, ', 'ledgers.'],
      rows: [0, 3],
      breaks: [10],
      gone: [[10, '', 'one window, ', 'many ']],
    },
  ],
  ['Gulls.', '', { lines: [''], rows: [0], breaks: [], gone: [[0, 'Gulls.']] }],
])('"%s" has become "%s"', (before, now, expected) => {
  expect(drawn(before, now)).toEqual(expected)
})
