/*
 * Checks who works, waits or is away on which date, how dates fall into weeks, and which resources
 * count as left over. The helper film builds a document in memory and sends it through
 * scheduleIndex, so the dates under test come from the real calendar and not from the fixture. The
 * last test needs no board and calls isLeftOver directly.
 */
import { expect, test } from 'vitest'
import { newSchedule } from '#domain/document'
import { boardDates, resourceDays, weeksOf } from './day-out-of-days'
import { type Entity, entityById, newEntity, type Resource } from './entities'
import { isLeftOver } from './resource-texts'
import { scheduleIndex } from './schedule-index'

/** From a Thursday on, with a day off on the Friday; who is needed, by shooting day. */
function film(needed: Readonly<Record<string, readonly number[]>>, resource: Partial<Resource> = {}) {
  const people = Object.keys(needed)
  const days = Array.from({ length: 5 }, (_, index) => {
    // The board has no strips that could need anybody, so people are put on the days themselves.
    // Shooting days count from 1, the index from 0.
    const resourceIds = Object.fromEntries(
      people.filter((id) => needed[id]!.includes(index + 1)).map((id) => [id, true as const]),
    )
    return newEntity('schedule/day', { resourceIds }, `day ${index + 1}`)
  })
  // With the Friday off and the weekend free, the five days fall on 7, 11, 12, 13 and 14 May.
  const board = newEntity(
    'schedule/board',
    {
      title: { text: '' },
      days: days.map(({ id }) => id),
      inbox: [],
      settings: { startDate: '2026-05-07', daysOff: { '2026-05-08': true } },
    },
    'board',
  )
  const resources = people.map((id) =>
    newEntity('production/resource', { content: { text: id }, category: 'cast', tagType: 'tag/cast', ...resource }, id),
  )
  const document = {
    ...newSchedule(),
    paragraphs: Object.fromEntries([...days, board, ...resources].map((paragraph) => [paragraph.id, paragraph])),
    production: { boards: ['board'], resources: people },
  }
  const index = scheduleIndex(document).boards['board']!
  const daysOf = (id: string) =>
    resourceDays(index, entityById(document, 'production/resource', id) as Entity<'production/resource'>)
  return { document, index, daysOf }
}

test('everybody begins, waits and ends, also those who come once or never', () => {
  const { daysOf } = film({ ines: [1, 3, 4], verger: [2], nobody: [] })
  // Day 2, the 11th, lies between two days of work and becomes H; day 5 comes after the last one
  // and gets no code.
  expect(daysOf('ines')).toMatchObject({
    codes: { '2026-05-07': 'SW', '2026-05-11': 'H', '2026-05-12': 'W', '2026-05-13': 'WF' },
    work: 3,
    hold: 1,
  })
  expect(Object.values(daysOf('verger').codes)).toEqual(['SWF'])
  expect(daysOf('nobody')).toMatchObject({ codes: {}, work: 0, hold: 0 })
})

test('who is needed and can not come is told', () => {
  // The range covers day 1 on the 7th, but day 2 falls on the 11th, after its end.
  const { daysOf } = film({ ines: [1, 2] }, { availability: [{ from: '2026-05-01', to: '2026-05-08' }] })
  expect([...daysOf('ines').away]).toEqual(['2026-05-11'])
})

test('weeks end on Sundays and have their free dates, too', () => {
  const { document, index } = film({})
  const weeks = weeksOf(boardDates(document, index))
  // The first week is short because the 7th is a Thursday; Monday the 11th opens the next. Dates
  // without a shooting day have no number.
  expect(weeks.map((week) => week.map(({ date, number }) => [date.slice(-2), number ?? 'off'].join(' ')))).toEqual([
    ['07 1', '08 off', '09 off', '10 off'],
    ['11 2', '12 3', '13 4', '14 5'],
  ])
})

// An empty list of dates still counts as having dates.
test.each<[isShown: boolean, what: string, fields: Partial<Resource>]>([
  [false, 'whom the script needed once', { taggingIds: { ines: true } }],
  [true, 'who has a contact', { taggingIds: { ines: true }, contact: 'ida' }],
  [true, 'who has dates', { formerTaggingIds: { ines: true }, availability: [] }],
  [true, 'whom somebody has added', {}],
])('without a scene the days show %s: %s', (isShown, _what, fields) => {
  const resource = { content: { text: 'Ines' }, category: 'cast', tagType: 'tag/cast', ...fields }
  expect(isLeftOver(resource, undefined)).toBe(!isShown)
  // One strip is enough to keep any of them.
  expect(isLeftOver(resource, { stripIds: ['a'], dayIds: [] })).toBe(false)
})
