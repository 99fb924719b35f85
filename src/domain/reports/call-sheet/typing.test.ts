/*
 * Checks what typing into a cell does to the schedule: which operations come out, and that none do
 * for unreadable or unchanged input. The later cases apply the operations to a document, to see
 * that two people writing in one place keep each other's words.
 */
import { expect, test } from 'vitest'
import { type Document, newSchedule, richText } from '#domain/document'
import { applyOps, completeOps, followServer, takeBack } from '#domain/operations'
import { valueAt } from '#domain/paths'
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
  // The two braces pin the text down as the whole value at the end of the operation, so " per AD "
  // has to come out trimmed. Clearing the cell is a change as well, as 06:35 stood there.
  const ops = typeIntoSchedule(schedule, { in: 'schedule', id: 'monday', path: ['callTimes', 'ines', 'call'] }, typed)
  expect(JSON.stringify(ops)).toContain(`:${JSON.stringify(text)}}`)
})

test('digits that are no time are not taken for one', () => {
  // Only digits, colons, points and blanks count as an attempt at a time here, which is why
  // "25:99" is refused while "per AD" stands as words.
  const place = { in: 'schedule', id: 'monday', path: ['callTimes', 'ines', 'call'] } as const
  expect(typeIntoSchedule(schedule, place, '25:99')).toEqual([])
})

test('the same time again changes nothing', () => {
  // "6:35" is read and written out as "06:35" before it is compared with what is stored.
  const place = { in: 'schedule', id: 'monday', path: ['callTimes', 'ines', 'call'] } as const
  expect(typeIntoSchedule(schedule, place, '6:35')).toEqual([])
})

test('what is typed about the sky stays with its date, in degrees as paper has them', () => {
  const board = newEntity('schedule/board', { title: { text: '' }, days: ['monday'], inbox: [] }, 'board')
  const film = { ...schedule, paragraphs: { monday, board }, production: { boards: ['board'] } }
  const place = { in: 'schedule', id: 'monday', date: '2027-01-04' } as const
  const type = (path: string[], text: string, holds?: 'degrees') =>
    JSON.stringify(typeIntoSchedule(film, { ...place, path, holds }, text))
  // The typographic minus and the unit are read away, and "-11" is stored.
  expect(type(['weather', 'low'], '−11 °C', 'degrees')).toContain('-11')
  expect(type(['weather', 'conditions'], 'Fog ')).toContain('"Fog"')
  expect(type(['weather', 'low'], 'cold', 'degrees')).toBe('[]')
})

const role = newEntity('production/resource', { content: richText('Ines'), category: '', tagType: 'tag/cast' }, 'ines')

test.each([
  ['a note to everybody', { id: 'monday', path: ['note'] }],
  ['a note to a department', { id: 'monday', path: ['departmentNotes', 'Sound'] }],
  ['remarks', { id: 'ines', path: ['remarks'], holds: 'rich-text' }],
] as const)('%s: of two who write it at once each finds their words in it, and takes back only those', (_, place) => {
  const typed = (state: { document: Document }, text: string) =>
    completeOps(state, typeIntoSchedule(state.document, { in: 'schedule', ...place }, text))
  // Notes are plain strings and remarks are rich text, so the words are read from either shape.
  const textIn = ({ document }: { document: Document }) => {
    const value = valueAt(document.paragraphs[place.id], [...place.path])
    return typeof value === 'string' ? value : (value as { text: string }).text
  }
  for (const before of ['', 'Gulls.']) {
    const empty = { document: { ...schedule, paragraphs: { monday, ines: role } } }
    const begun = applyOps(empty, typed(empty, before))
    const [own, others] = [typed(begun, `${before} Bells.`), typed(begun, `Quiet, please. ${before}`)]
    // One's own typing is applied first and still waits while the other's arrives from the server.
    // Both were typed on the same beginning, so neither knew of the other's words.
    const both = followServer(applyOps(begun, own), [others], [own])
    for (const words of [before, 'Bells.', 'Quiet, please.']) expect(textIn(both.state)).toContain(words)
    // Taking back the other's operations has to leave one's own text exactly, with the blank
    // before "Bells." even where nothing stood there before.
    const { ops } = takeBack(both.state, others, both.waiting)
    expect(textIn(applyOps(both.state, ops))).toBe(`${before} Bells.`)
  }
})
