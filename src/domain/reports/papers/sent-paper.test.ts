import { expect, test } from 'vitest'
import { replacesPaper, type SentPaper } from './sent-paper'

const paper = (date: string | undefined, dayIds?: string[], kind = 'call-sheet'): SentPaper => ({ kind, date, dayIds })

test.each([
  ['a day that has moved', paper('2027-01-04', ['two']), paper('2027-01-08', ['two']), true],
  ['a day on a copy of its board', paper('2027-01-04', ['two']), paper('2027-01-08', ['copy', 'two']), true],
  ['another day that has its date now', paper('2027-01-04', ['two']), paper('2027-01-04', ['three']), false],
  ['one that was sent before days were noted', paper('2027-01-04'), paper('2027-01-04', ['two']), true],
  ['a day without a date, and all days', paper(undefined, ['two']), paper(undefined), false],
  ['the schedule of all days', paper(undefined), paper(undefined), true],
  ['another kind', paper('2027-01-04', ['two']), paper('2027-01-04', ['two'], 'sides'), false],
])('%s', (_what, one, other, isSame) => {
  expect(replacesPaper(one, other)).toBe(isSame)
  expect(replacesPaper(other, one)).toBe(isSame)
})

test('a day that took the date of another one replaces its paper, and leaves that of a second unit', () => {
  const now = { ...paper('2027-01-05', ['two']), sameDateIds: ['second unit'] }
  expect(replacesPaper(now, paper('2027-01-05', ['one']))).toBe(true)
  expect(replacesPaper(now, paper('2027-01-04', ['one']))).toBe(false)
  expect(replacesPaper(now, paper('2027-01-05', ['second unit']))).toBe(false)
})
