/*
 * Checks the hours that calendarTimes gives to the rows of one day.
 */
import { expect, test } from 'vitest'
import { calendarTimes } from './calendar-times'
import { clockText } from './strip-texts'
import { boardOf } from './testing/small-board'

test('each strip has an hour of the calendar, after what it takes to set up', () => {
  // The first row starts at 08:00 whatever its setup; b starts 30 minutes after 09:00, and c right
  // at b's end.
  const document = boardOf('D1 a b c |', { a: { setupTime: 45 }, b: { setupTime: 30 }, c: { setupTime: 0 } })
  const times = Object.values(calendarTimes(document, ['a', 'b', 'c']))
  expect(times.map(({ start, end }) => [start, end].map(clockText).join(' '))).toEqual([
    '08:00 09:00',
    '09:30 10:30',
    '10:30 11:30',
  ])
})
