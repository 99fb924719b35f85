import { expect, test } from 'vitest'
import type { AccountRow } from './store/rows'
import type { Store } from './store/store'
import { wantsReminder, writingStreaks } from './writing-days'

/** Somebody in Auckland, who wants to write on working days. */
const account = (fields: Partial<AccountRow> = {}) =>
  ({
    id: 'ines',
    confirmedAt: 1,
    info: {},
    settings: { timeZone: 'Pacific/Auckland', goals: { writingSchedule: { mon: true, fri: true } } },
    ...fields,
  }) as AccountRow

/**
 * `column` ignores its filters and gives all days; `find` knows only ids made of `ines` and one of
 * the days, the form in which they are stored.
 */
const storeWith = (...days: string[]) =>
  ({
    column: () => days,
    find: (_table: string, id: string) => (days.some((day) => id === `ines ${day}`) ? {} : undefined),
  }) as unknown as Store

// In Auckland it is nine in the morning of Friday, 1 January.
const friday = Date.parse('2026-12-31T20:00:00Z')

test('days in a row are counted by the writer’s own calendar, also over the new year and from before those shown', () => {
  // The thirty days shown begin on 3 December. The 2nd lies before them, yet counts, so the 3rd
  // already has a streak of 2.
  const context = {
    store: storeWith('2026-12-02', '2026-12-03', '2026-12-30', '2026-12-31', '2027-01-01'),
    account: account(),
  }
  const days = writingStreaks(context, friday)
  expect(days).toHaveLength(30)
  expect(days[0]).toEqual({ date: '2026-12-03', streak: 2, written: true })
  expect(days[1]).toEqual({ date: '2026-12-04', streak: 0 })
  expect(days.at(-1)).toEqual({ date: '2027-01-01', streak: 3, written: true })
})

// An hour earlier it is eight in Auckland; a day later it is Saturday, which the schedule lacks.
test.each([
  ['on a chosen day', account(), friday, '2027-01-01'],
  ['not before nine', account(), friday - 3_600_000, undefined],
  ['not on other days', account(), friday + 86_400_000, undefined],
  ['once a day', account({ info: { remindedOn: '2027-01-01' } }), friday, undefined],
  ['not if they want no such letters', account({ preferences: { 'writing-reminders': false } }), friday, undefined],
  ['not at an address that nobody confirmed', account({ confirmedAt: undefined as never }), friday, undefined],
])('a writer is reminded %s', (_when, writer, now, expected) => {
  expect(wantsReminder(storeWith(), writer, now)).toBe(expected)
})

test('nobody is reminded who has written already', () => {
  expect(wantsReminder(storeWith('2027-01-01'), account(), friday)).toBeUndefined()
})
