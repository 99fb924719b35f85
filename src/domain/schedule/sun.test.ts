/*
 * Checks the computed sun against known clock times, and how typed weather combines with it on a
 * board. The later tests ask for the index again for the document at hand, since a day's date
 * changes when the days are moved.
 */
import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import { applyOps, type ParagraphOp } from '#domain/operations'
import { boardList, typeWeather } from './edits'
import { scheduleIndex } from './schedule-index'
import { dayWeather, sunTimes } from './sun'
import { boardOf } from './testing/small-board'

/**
 * Minutes after midnight, as `sunTimes` has them: "4:43" is 283.
 */
const minutes = (clock: string) => {
  const [hours, rest] = clock.split(':').map(Number)
  return hours! * 60 + rest!
}

// As almanacs have them.
test.each([
  ['London', 51.5, -0.12, 'Europe/London', '2026-06-21', '4:43', '21:21'],
  ['London in winter', 51.5, -0.12, 'Europe/London', '2026-12-21', '8:04', '15:53'],
  ['Los Angeles', 34.05, -118.24, 'America/Los_Angeles', '2026-03-20', '6:56', '19:05'],
  ['Auckland', -36.85, 174.76, 'Pacific/Auckland', '2026-01-01', '6:05', '20:43'],
])('the sun in %s', (_where, lat, lng, timeZone, date, sunrise, sunset) => {
  const times = sunTimes({ lat, lng, timeZone }, date)
  // The computed time is given as the message, so a failure shows it beside the limit of two
  // minutes.
  expect(Math.abs(times.sunrise! - minutes(sunrise)), `${times.sunrise}`).toBeLessThanOrEqual(2)
  expect(Math.abs(times.sunset! - minutes(sunset)), `${times.sunset}`).toBeLessThanOrEqual(2)
})

// The time zone is given, so the empty result comes from the sun and not from the early return for
// an unknown zone.
test('where it stays up all day it neither rises nor sets', () =>
  expect(sunTimes({ lat: 69.65, lng: 18.96, timeZone: 'Europe/Oslo' }, '2026-06-21')).toEqual({}))

test('a day has the sun of the first set on the map, unless somebody typed another one', () => {
  const location = { lat: 51.5, lng: -0.12, timeZone: 'Europe/London' }
  // The hall of the first strip has no location, so the search goes on to the quay. A sunset of
  // 1200 is 20:00, and replaces the computed one while the sunrise stays.
  const document = boardOf('D1 a b |', {
    a: { resourceIds: { hall: true } },
    b: { resourceIds: { quay: true } },
    quay: { location },
    D1: { weather: { sunset: 1200 } },
  })
  expect(dayWeather(document, scheduleIndex(document), 'D1')).toEqual({
    ...sunTimes(location, '2026-05-04'),
    sunset: 1200,
  })
})

test('the sky stays with its date, whichever day is shot then', () => {
  // It lies with D1 but was asked for the date of D2, so it has to show there.
  const weather = { low: 4, conditions: 'Rain', sunset: 1200, askedFor: '2026-05-05' }
  const plain = boardOf('D1 a D2 b D3 c |', { D1: { weather } })
  const skyOf = (document: Document, dayId: string) => dayWeather(document, scheduleIndex(document), dayId)
  const change = (document: Document, ops: readonly ParagraphOp[]) => applyOps({ document }, ops).document!
  const type = (document: Document, dayId: string, field: string, value: unknown) =>
    change(document, typeWeather(document, dayId, { field, value, date: dateOf(document, dayId) }))
  const dateOf = (document: Document, dayId: string) => scheduleIndex(document).boards['board']!.days[dayId]!.date
  // Once each day kept it itself, also after it was moved.
  expect(['D1', 'D2', 'D3'].map((id) => skyOf(plain, id))).toEqual([
    {},
    { low: 4, conditions: 'Rain', sunset: 1200 },
    {},
  ])
  // Typing undefined takes `low` away, while the rest of that sky stays.
  const typed = type(type(type(plain, 'D2', 'sunrise', 300), 'D2', 'low', undefined), 'D1', 'high', 20)
  const told = [{ high: 20 }, { conditions: 'Rain', sunset: 1200, sunrise: 300 }, {}]
  expect(['D1', 'D2', 'D3'].map((id) => skyOf(typed, id))).toEqual(told)
  // D1 goes with its strip behind the last strip, so the order becomes D2, D3, D1, and the
  // expected skies stay in their places.
  const first = { ids: ['D1', 'a'], fromPath: boardList('board', 'days'), toPath: boardList('board', 'days') }
  const moved = change(typed, [['paragraphs/move', { ...first, toAfter: 'c' }]])
  expect(['D2', 'D3', 'D1'].map((id) => skyOf(moved, id))).toEqual(told)
})
