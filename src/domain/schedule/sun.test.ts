import { expect, test } from 'vitest'
import { applyOps } from '#domain/operations'
import { typeWeather } from './edits'
import { entityById } from './entities'
import { scheduleIndex } from './schedule-index'
import { dayWeather, sunTimes } from './sun'
import { boardOf } from './testing/small-board'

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
  expect(Math.abs(times.sunrise! - minutes(sunrise)), `${times.sunrise}`).toBeLessThanOrEqual(2)
  expect(Math.abs(times.sunset! - minutes(sunset)), `${times.sunset}`).toBeLessThanOrEqual(2)
})

test('where it stays up all day it neither rises nor sets', () =>
  expect(sunTimes({ lat: 69.65, lng: 18.96, timeZone: 'Europe/Oslo' }, '2026-06-21')).toEqual({}))

test('a day has the sun of the first set on the map, unless somebody typed another one', () => {
  const location = { lat: 51.5, lng: -0.12, timeZone: 'Europe/London' }
  const document = boardOf('D1 a b |', {
    a: { resourceIds: { hall: true } },
    b: { resourceIds: { quay: true } },
    quay: { location },
    D1: { weather: { sunset: 1200 } },
  })
  const day = entityById(document, 'schedule/day', 'D1')!
  expect(dayWeather(scheduleIndex(document), day)).toEqual({ ...sunTimes(location, '2026-05-04'), sunset: 1200 })
})

test('what was forecast for another date says nothing of the one to which a day was moved', () => {
  const weather = { low: 4, high: 9, conditions: 'Rain', sunset: 1200, updated: 7, askedFor: '2026-05-05' }
  const document = boardOf('D1 a b |', { D1: { weather } })
  const day = entityById(document, 'schedule/day', 'D1')!
  const index = scheduleIndex(document)
  expect(dayWeather(index, day)).toEqual({ sunset: 1200 })
  expect(dayWeather(index, { ...day, weather: { ...weather, askedFor: '2026-05-04' } })).toMatchObject({ high: 9 })
  // Somebody types what it is like there: nothing of the old forecast comes back with it.
  const ops = typeWeather(document, 'D1', { field: 'low', value: 12, date: '2026-05-04' })
  const typed = entityById(applyOps({ document }, ops).document!, 'schedule/day', 'D1')!
  expect(dayWeather(index, typed)).toEqual({ low: 12, sunset: 1200, askedFor: '2026-05-04' })
  // What was typed is about this date, too.
  const later = boardOf('D0 D1 a b |', { D1: { weather: typed.weather } })
  expect(dayWeather(scheduleIndex(later), typed)).toEqual({ sunset: 1200 })
})
