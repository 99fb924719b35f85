/*
 * Checks the arithmetic of a writing month: words for each day, today's share of what is left, the
 * achievements, and the streak. Days are passed in as fixed dates, so nothing depends on the
 * clock.
 */
import { expect, test } from 'vitest'
import { currentStreak, monthProgress, reached } from './writing-month'

const goal = 50_000
const wordsOf = (days: Record<string, { total: number; words: number }>, today: string) =>
  monthProgress({ days, total: 0, goal }, today).days.map(({ words }) => words)

// The first day shows its total of 800 instead of 300, the missing days show 0, and -100 is raised
// to 0.
test('the first day counts everything, and what was taken out counts as nothing', () => {
  const days = { '2026-11-01': { total: 800, words: 300 }, '2026-11-03': { total: 700, words: -100 } }
  expect(wordsOf(days, '2026-11-04')).toEqual([800, 0, 0, 0])
})

test('what is left is spread over the days that are left, today with them', () => {
  // Today's words are added back: 50,000 - 46,000 + 6000 = 10,000, over one remaining day.
  const days = { '2026-11-30': { total: 46_000, words: 6000 } }
  expect(monthProgress({ days, total: 46_000, goal }, '2026-11-30')).toMatchObject({
    today: 6000,
    todayGoal: 10_000,
    total: 46_000,
  })
})

test('a week has no gap, and a text stays half done when something is taken out', () => {
  const daysOf = (dates: readonly number[], total = 10) =>
    Object.fromEntries(dates.map((date) => [`2026-11-${String(date).padStart(2, '0')}`, { total, words: 1 }]))
  expect([...reached({ days: {}, goal })]).toEqual([])
  // Without the 4th, the longest run is 5 to 10, six days.
  expect([...reached({ days: daysOf([1, 2, 3, 5, 6, 7, 8, 9, 10]), goal })]).toEqual(['first-day'])
  expect([...reached({ days: daysOf([4, 5, 6, 7, 8, 9, 10]), goal })]).toEqual(['first-day', 'week'])
  expect([...reached({ days: { ...daysOf([1], 25_000), ...daysOf([2]) }, goal })]).toEqual(['first-day', 'half'])
})

test.each([
  ['until yesterday', [4, 5, 0], 5],
  ['today, too', [4, 5, 6], 6],
  ['until the day before yesterday', [5, 0, 0], 0],
])('days in a row, written %s', (_until, days, expected) =>
  expect(currentStreak(days.map((streak) => ({ streak })))).toBe(expected),
)
