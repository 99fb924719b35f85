/*
 * Checks the margin marks that `revisionMarks` gives each line, for two columns side by side and
 * for a single column. The single-column cases share one three-line text and run twice, with the
 * plain marks and with `star`.
 */
import { expect, test } from 'vitest'
import type { Paragraph } from '#domain/document'
import { revisionMarks } from './revision-marks'

/**
 * Ranges below count into these joined: the lines start at 0, 10 and 19, and the blank at 9
 * belongs to the first.
 */
const lines = ['One line. ', 'Another. ', 'The last.']
const paragraph = (
  fields: Partial<Paragraph>,
  ...ranges: [start: number, end: number, mark: 'ins' | 'del' | 'revised-mark'][]
): Paragraph => ({
  id: 'p',
  kind: 'action',
  content: {
    text: lines.join(''),
    ranges: ranges.map(([start, end, mark]) => ({ start, end, attrs: { [mark]: true } })),
  },
  ...fields,
})

test('of two speeches each line has the marks of both', () => {
  const marked = (text: string, attrs = {}) => ({ text, ranges: [{ start: 0, end: 2, attrs }] })
  const speeches = {
    character: { text: 'ANN' },
    content: { text: 'Where is it?\nLate.' },
    rightCharacter: marked('BOB', { ins: true }),
    rightContent: marked('No.', { del: true }),
  }
  const dual: Paragraph = { id: 'p', kind: 'dual', changed: true, ...speeches }
  // The list of lines can be empty, as two columns are broken into lines from the paragraph
  // itself.
  expect(revisionMarks(dual, [])).toEqual(['+', '-', ''])
  // "Where" (+) now shares the second line with "No." (-), which makes `*`.
  expect(revisionMarks({ ...dual, content: marked('Where', { ins: true }) }, [])).toEqual(['+', '*'])
})

test.each<[string, Paragraph, string[]]>([
  ['inserted text', paragraph({}, [12, 14, 'ins']), ['', '+', '']],
  ['deleted text', paragraph({}, [0, 3, 'del']), ['-', '', '']],
  ['both in one line', paragraph({}, [0, 3, 'del'], [4, 6, 'ins']), ['*', '', '']],
  ['a new paragraph', paragraph({ ins: true }), ['+', '+', '+']],
  ['a sentence behind a full line', paragraph({ changed: true }, [9, 18, 'ins']), ['', '+', '']],
  ['a change that left no trace in the text', paragraph({ changed: true }), ['*', '', '']],
  ['a deletion behind the paragraph', paragraph({ deletionFollows: true }, [20, 22, 'ins']), ['', '', '+*']],
])('%s is marked', (_, changed, marks) => {
  expect(revisionMarks(changed, lines)).toEqual(marks)
  // Even `+*` shrinks to a single star, while unmarked lines stay empty.
  expect(revisionMarks(changed, lines, { star: '*' })).toEqual(marks.map((mark) => mark && '*'))
})
