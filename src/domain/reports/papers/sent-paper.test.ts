/*
 * Checks when one sent paper takes the place of another, which of the papers somebody has are
 * ended by a new one, and how versions count up from that. The cases build bare papers from a
 * date, day ids and a kind, and add board ids only where units are compared. Lists of papers
 * already sent run from the newest to the oldest.
 */
import { expect, test } from 'vitest'
import { replacedPapers, replacesPaper, type SentPaper, versionOfPaper } from './sent-paper'

const paper = (date: string | undefined, dayIds?: string[], kind = 'call-sheet'): SentPaper => ({ kind, date, dayIds })

test.each([
  ['a day that has moved', paper('2027-01-04', ['two']), paper('2027-01-08', ['two']), true],
  ['a day on a newer board', paper('2027-01-04', ['two']), paper('2027-01-08', ['copy', 'two']), true],
  ['another day that has its date now', paper('2027-01-04', ['two']), paper('2027-01-04', ['three']), true],
  ['another day on another date', paper('2027-01-04', ['two']), paper('2027-01-05', ['three']), false],
  ['one that was sent before days were noted', paper('2027-01-04'), paper('2027-01-04', ['two']), true],
  ['a day without a date, and all days', paper(undefined, ['two']), paper(undefined), false],
  ['the schedule of all days', paper(undefined), paper(undefined), true],
  ['another kind', paper('2027-01-04', ['two']), paper('2027-01-04', ['two'], 'sides'), false],
])('%s', (_what, one, other, isSame) => {
  // None of these papers names other boards, so the answer must be the same in both directions.
  expect(replacesPaper(one, other)).toBe(isSame)
  expect(replacesPaper(other, one)).toBe(isSame)
})

test("a second unit's papers stand beside those of the first, also where its board began as a copy", () => {
  const first = { boardId: 'newer', otherBoardIds: ['second'] }
  const second = { boardId: 'second', otherBoardIds: ['newer', 'older'] }
  for (const [ofFirst, ofSecond] of [
    [paper('2027-01-04', ['one']), paper('2027-01-04', ['copy', 'one'])],
    [paper(undefined), paper(undefined)],
  ] as const) {
    expect(replacesPaper({ ...ofSecond, ...second }, { ...ofFirst, boardId: 'older' })).toBe(false)
    expect(replacesPaper({ ...ofFirst, ...first }, { ...ofSecond, ...second })).toBe(false)
    // 'older' isn't among the other boards of the first unit, so its paper is replaced as usual.
    expect(replacesPaper({ ...ofFirst, ...first }, { ...ofFirst, boardId: 'older' })).toBe(true)
  }
})

test('after two days have changed places, nobody is told to throw away what counts', () => {
  const [one, two] = [paper('2027-01-04', ['one']), paper('2027-01-05', ['two'])]
  const twoNow = paper('2027-01-04', ['two'])
  const oneNow = paper('2027-01-05', ['one'])
  expect(replacedPapers(twoNow, [two, one])).toEqual([two, one])
  // The new paper matches both old ones, but twoNow has already ended them: "two" by its day,
  // "one" by its date.
  expect(replacedPapers(oneNow, [twoNow, two, one])).toEqual([])
})

test('whatever has a date now has a higher version than what had it before', () => {
  const sent = [paper('2027-01-05', ['one']), paper('2027-01-04', ['one']), paper('2027-01-04', ['one'])]
  // Counted from the oldest, the sent papers have versions 1, 2 and 3. The new one shares its date
  // with the third only, which gives 3 + 1.
  expect(versionOfPaper(paper('2027-01-05', ['two']), sent)).toBe(4)
  expect(versionOfPaper(paper('2027-01-06', ['three']), sent)).toBe(1)
})
