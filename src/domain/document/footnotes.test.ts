/*
 * Checks footnote numbering by reading order.
 */
import { expect, test } from 'vitest'
import { footnoteLabels } from './footnotes'
import type { TextRange } from './types'

const note = (start: number, footnote: string): TextRange => ({ start, end: start + 1, attrs: { footnote } })

test('footnotes are numbered as the text comes to them, each once', () => {
  const paragraph = (id: string, ...ranges: TextRange[]) => ({ id, kind: 'general', content: { text: '** *', ranges } })
  const paragraphs = { a: paragraph('a', note(0, 'late'), note(1, 'early')), b: paragraph('b', note(3, 'late')) }
  // `late` comes first in `a` and takes 1; its second mark in `b` neither renumbers it nor uses up
  // a number.
  expect(footnoteLabels({ order: ['a', 'b'], paragraphs })).toEqual({ late: '1', early: '2' })
  // An id without a paragraph is skipped.
  expect(footnoteLabels({ order: ['b', 'gone'], paragraphs })).toEqual({ late: '1' })
})
