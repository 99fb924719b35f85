import { expect, test } from 'vitest'
import { newSchedule } from '#domain/document'
import { newEntity } from '#domain/schedule'
import { typeIntoSchedule } from './typing'

const monday = newEntity('schedule/day', { callTimes: { ines: { call: '06:35' } } }, 'monday')
const schedule = { ...newSchedule(), paragraphs: { monday } }

test.each([
  ['6', '06:00'],
  ['6 pm', '18:00'],
  ['0545', '05:45'],
  ['5.45', '05:45'],
  [' per AD ', 'per AD'],
  ['', ''],
])('a call time typed as “%s” stands as “%s”', (typed, text) => {
  const ops = typeIntoSchedule(schedule, { in: 'schedule', id: 'monday', path: ['callTimes', 'ines', 'call'] }, typed)
  expect(JSON.stringify(ops)).toContain(`:${JSON.stringify(text)}}`)
})

test('digits that are no time are not taken for one', () => {
  const place = { in: 'schedule', id: 'monday', path: ['callTimes', 'ines', 'call'] } as const
  expect(typeIntoSchedule(schedule, place, '25:99')).toEqual([])
})

test('the same time again changes nothing', () => {
  const place = { in: 'schedule', id: 'monday', path: ['callTimes', 'ines', 'call'] } as const
  expect(typeIntoSchedule(schedule, place, '6:35')).toEqual([])
})

test('what is typed about the sky stays with its date, in degrees as paper has them', () => {
  const board = newEntity('schedule/board', { title: { text: '' }, days: ['monday'], inbox: [] }, 'board')
  const film = { ...schedule, paragraphs: { monday, board }, production: { boards: ['board'] } }
  const place = { in: 'schedule', id: 'monday', date: '2027-01-04' } as const
  const type = (path: string[], text: string, holds?: 'degrees') =>
    JSON.stringify(typeIntoSchedule(film, { ...place, path, holds }, text))
  expect(type(['weather', 'low'], '−11 °C', 'degrees')).toContain('-11')
  expect(type(['weather', 'conditions'], 'Fog ')).toContain('"Fog"')
  expect(type(['weather', 'low'], 'cold', 'degrees')).toBe('[]')
})
