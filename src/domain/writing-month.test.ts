import { expect, test } from 'vitest'
import { monthProgress } from './writing-month'

const wordsOf = (totals: Record<string, number>, today: string, before = 0) =>
  monthProgress({ totals, before, goal: 50_000 }, today).days.map(({ words }) => words)

test('a day counts what the latest one before it did not have, however long ago that was', () => {
  expect(wordsOf({ '2026-11-05': 10_000, '2026-11-07': 10_500 }, '2026-11-07')).toEqual([0, 0, 0, 0, 10_000, 0, 500])
  expect(wordsOf({ '2026-11-03': 30_200 }, '2026-11-03', 30_000)).toEqual([0, 0, 200])
})

test('the first day counts everything, and what was taken out counts as nothing', () => {
  expect(wordsOf({ '2026-11-01': 800, '2026-11-02': 700 }, '2026-11-02', 500)).toEqual([800, 0])
})

test('what is left is spread over the days that are left, today with them', () => {
  const totals = { '2026-11-01': 2000, '2026-11-29': 40_000, '2026-11-30': 46_000 }
  expect(monthProgress({ totals, before: 0, goal: 50_000 }, '2026-11-30')).toMatchObject({
    today: 6000,
    todayGoal: 10_000,
    total: 46_000,
  })
})
