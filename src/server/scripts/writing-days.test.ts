/*
 * Runs writingStreaks and dueMail on a store made of a plain list of days and on fixed moments, so
 * that neither a database nor the clock of the machine has a say.
 */
import { expect, test } from 'vitest'
import type { Services } from '../context'
import type { AccountRow } from '../store/rows'
import type { Store } from '../store/store'
import { dueMail, writingStreaks } from './writing-days'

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
 * The list comes back whatever is asked of the column, and a row is found just for the account
 * “ines” on one of these days, with the id built as noteDay builds it. Every such day has 612
 * words.
 */
const storeWith = (...days: string[]) =>
  ({
    column: () => days,
    find: (_table: string, id: string) => (days.some((day) => id === `ines ${day}`) ? { words: 612 } : undefined),
  }) as unknown as Store

const due = (writer: AccountRow, now: number, ...days: string[]) =>
  dueMail({ store: storeWith(...days), linkUrl: '', edition: 'velmorapro' } as Services, writer, now)

const hour = 3_600_000
// In Auckland it is nine in the morning of Friday, 1 January.
const friday = Date.parse('2026-12-31T20:00:00Z')

test('days in a row are counted by the writer’s own calendar, also over the new year and from before those shown', () => {
  const context = {
    store: storeWith('2026-12-01', '2026-12-02', '2026-12-30', '2026-12-31', '2027-01-01'),
    account: account(),
  }
  // The 31 days end on 1 January and so begin on 2 December. The first of December isn't shown,
  // yet it makes the streak of the second 2. At the end, 30 and 31 December and 1 January make 3.
  const days = writingStreaks(context, friday)
  expect(days).toHaveLength(31)
  expect(days[0]).toEqual({ date: '2026-12-02', streak: 2, written: true })
  expect(days[1]).toEqual({ date: '2026-12-03', streak: 0 })
  expect(days.at(-1)).toEqual({ date: '2027-01-01', streak: 3, written: true })
})

const noNagging = account({
  settings: { ...account().settings, goals: { ...account().settings.goals, nagOff: true } },
})

// The moment given is nine on Friday in Auckland: an hour less is too early, 24 hours more is a
// Saturday, which the schedule doesn't have, and ten hours more is 19:00, when the evening begins.
test.each([
  ['on a chosen day', account(), friday, { remindedOn: '2027-01-01' }],
  ['not before nine', account(), friday - hour, undefined],
  ['not on other days', account(), friday + 24 * hour, undefined],
  ['once in the morning', account({ info: { remindedOn: '2027-01-01' } }), friday, undefined],
  [
    'again in the evening',
    account({ info: { remindedOn: '2027-01-01' } }),
    friday + 10 * hour,
    { naggedOn: '2027-01-01' },
  ],
  ['not in the evening if they don’t want that', noNagging, friday + 10 * hour, undefined],
  ['not if they want no such emails', account({ preferences: { 'writing-reminders': false } }), friday, undefined],
  ['not at an address that nobody confirmed', account({ confirmedAt: undefined as never }), friday, undefined],
])('a writer is reminded %s', (_when, writer, now, expected) => {
  expect(due(writer, now)?.noted).toEqual(expected)
  // Once something is written on the day itself, no row of the table has an email due.
  expect(due(writer, now, '2027-01-01')).toBeUndefined()
})

test('whoever asks for it hears once on the next day how much they wrote', () => {
  // With reminders switched off, whatever comes back can only be the report.
  const writer = account({ preferences: { 'progress-reports': true, 'writing-reminders': false } })
  const mail = due(writer, friday, '2026-12-30', '2026-12-31')
  expect(mail).toMatchObject({ subject: '612 words yesterday', noted: { reportedOn: '2027-01-01' } })
  expect(mail?.text).toContain('2 days in a row')
  // What the mail noted becomes the account's info, as sendMails stores it, and the same morning
  // has nothing more to send.
  expect(due({ ...writer, info: mail!.noted }, friday, '2026-12-30', '2026-12-31')).toBeUndefined()
  // Here the last day written is the one before yesterday, so there is nothing to report.
  expect(due(writer, friday, '2026-12-30')).toBeUndefined()
  expect(due(account({ preferences: { 'writing-reminders': false } }), friday, '2026-12-31')).toBeUndefined()
})
