import { expect, test, vi } from 'vitest'
import { translateWith } from '#page/core'
import { fr } from '../fr'
import {
  changeTrackingActivatedNote,
  formatDateYmdTime,
  formatLongDateTime,
  formatPrintedDate,
  formatShortDateTime,
} from './format'
import { elapsedSeconds, relativeTimePhrase, secondsUntil, timeAgo } from './relative'
import { newFeedEntryCount } from './release-feed'

const date = new Date(2026, 2, 4, 15, 5, 9, 7)

test('dates stand in their fixed forms', () => {
  expect(formatShortDateTime(date)).toBe('Mar 4, 3:05 pm')
  expect(formatLongDateTime(date)).toBe('March 4, 2026, 3:05 pm')
  expect(formatDateYmdTime(date)).toBe('2026-03-04 3:05pm')
  expect(formatLongDateTime(new Date(2026, 11, 31, 0, 0))).toBe('December 31, 2026, 12:00 am')
})

test('on a French page dates are French; what is printed or stored stays as it is', () => {
  vi.stubGlobal('document', { documentElement: { lang: 'fr' } })
  expect(formatLongDateTime(date)).toBe('4 mars 2026, 15:05')
  expect(formatShortDateTime(new Date(2027, 0, 1, 9, 5))).toBe('1er janv., 09:05')
  expect(formatPrintedDate(date)).toBe('Mar 04, 2026')
  expect(changeTrackingActivatedNote(date)).toBe('Change Tracking Activated March 4, 2026, 3:05 pm')
  vi.unstubAllGlobals()
})

const day = 86_400

test.each([
  [60, 'just now'],
  [61, '1 minute ago'],
  [119, '1 minute ago'],
  [14 * day, '2 weeks ago'],
  [30 * day, '4 weeks ago'],
  [31 * day, '1 month ago'],
  [364 * day, '11 months ago'],
  [366 * day, '1 year ago'],
])('%d seconds are "%s"', (seconds, text) => {
  const now = Date.now()
  expect(timeAgo(now - seconds * 1000, { now })).toBe(text)
})

test('times to come have no age, but a distance', () => {
  const now = Date.now()
  expect(timeAgo(now + 5000, { now })).toBeUndefined()
  expect(relativeTimePhrase(now + 90_000, { now })).toBe('1 minute')
  expect(relativeTimePhrase(now + 3 * day * 1000, { now })).toBe('3 days')
  expect(relativeTimePhrase(now + 90_000, { now, dropOne: true })).toBe(' minute')
  expect(secondsUntil(now - 5000, now)).toBe(0)
  expect(elapsedSeconds(now + 5000, now)).toBe(0)
  expect(secondsUntil(now + 5900, now)).toBe(5)
})

test('ages are told in the language of the page', () => {
  const now = Date.now()
  const translate = translateWith([fr])
  expect(timeAgo(now - 3 * day * 1000, { now, translate })).toBe('il y a 3 jours')
  expect(timeAgo(now - 70_000, { now, translate })).toBe('il y a 1 minute')
  expect(timeAgo(now - 5000, { now, translate })).toBe('à l’instant')
  expect(relativeTimePhrase(now + 63 * day * 1000, { now, translate })).toBe('2 mois')
})

test('news are counted from the last look, or from the first day', () => {
  const feed = {
    ids: new Set(['a', 'b']),
    entries: [
      { id: 'a', date: 10 },
      { id: 'b', date: 30, excludedPlatforms: ['mac'] },
      { id: 'gone', date: 30 },
      { date: 30 },
      { date: 40, notCounted: true },
    ],
  }
  expect(newFeedEntryCount(feed, 'windows', { createdAt: 5 })).toBe(3)
  expect(newFeedEntryCount(feed, 'mac', { createdAt: 5, lastLook: 20 })).toBe(1)
  expect(newFeedEntryCount(feed, 'mac', undefined)).toBeUndefined()
})
