import { expect, test } from 'vitest'
import { clockTime, sunTimes, timeZoneOf } from './sun'

const clock = (minutes: number | undefined) =>
  minutes === undefined ? '–' : `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`

// As almanacs have them.
test.each([
  ['London', 51.5, -0.12, '2026-06-21', '4:43', '21:21'],
  ['London in winter', 51.5, -0.12, '2026-12-21', '8:04', '15:53'],
  ['Los Angeles', 34.05, -118.24, '2026-03-20', '6:56', '19:05'],
  ['Auckland', -36.85, 174.76, '2026-01-01', '6:05', '20:43'],
  ['Tromsø, where it stays up', 69.65, 18.96, '2026-06-21', '–', '–'],
])('the sun in %s', (_where, lat, lng, date, sunrise, sunset) => {
  const times = sunTimes({ lat, lng }, date)
  const minutes = (text: string) =>
    text === '–' ? undefined : Number(text.split(':')[0]) * 60 + Number(text.split(':')[1])
  for (const [found, wanted] of [
    [times.sunrise, sunrise],
    [times.sunset, sunset],
  ] as const)
    expect(Math.abs((found ?? 0) - (minutes(wanted) ?? 0)), `${clock(found)} for ${wanted}`).toBeLessThanOrEqual(2)
})

test('a place that says which time it has is believed', () => {
  expect(timeZoneOf({ lat: 48.85, lng: 2.35 })).toBe('Europe/Paris')
  expect(clockTime(new Date('2026-05-04T22:30Z'), timeZoneOf({ lat: 48.85, lng: 2.35, timeZone: 'UTC' }))).toBe(1350)
})
