/*
 * Pins down by examples how the line of a scene heading is read. Finished headings are taken apart
 * into prefix, places and times; half-typed ones have to tell which part comes next and where it
 * starts. The last cases cover the cue of a speaker and the spelling ranges in a heading.
 */
import { expect, test } from 'vitest'
import { cueParts, isScenePrefix, parseSceneHeading, sceneHeadingParts, sceneHeadingStage } from './scene-heading'
import { keepSpellingRange } from './spelling-range'

// Parts come out in lower case with the spaces around them kept. A prefix needs its dot and a
// space behind it, except `I/E`. A hyphen inside a word separates nothing, a long dash does even
// without spaces. Of two parts the last is the time, even KITCHEN; of three, the words decide
// whether the middle one is a place or a time.
test.each([
  ['INT. HOUSE - DAY', 'int.', 'int', 'house ', '', ' day', ''],
  ['EXT. STREET - CAR - NIGHT', 'ext.', 'ext', 'street ', ' car ', ' night', ''],
  ['INT. HALL - DAY - CONTINUOUS', 'int.', 'int', 'hall ', '', ' day ', ' continuous'],
  ['INT. HALL - NIGHT - FLASHBACK', 'int.', 'int', 'hall ', '', ' night ', ' flashback'],
  ['INT. HALL - STAIRS - TOP - NIGHT - LATER', 'int.', 'int', 'hall ', ' stairs - top ', ' night ', ' later'],
  ['INT./EXT. CAR - DAY', 'int./ext.', 'i/e', 'car ', '', ' day', ''],
  ['EXT/INT. CAR - DAY', 'ext/int.', 'i/e', 'car ', '', ' day', ''],
  ['EXT./INT. CAR', 'ext./int.', 'i/e', 'car', '', '', ''],
  ['I/E CAR - DAY', 'i/e', 'i/e', 'car ', '', ' day', ''],
  ['INT/EXT CAR', '', '', 'int/ext car', '', '', ''],
  ['INT.HOUSE', '', '', 'int.house', '', '', ''],
  ['HOUSE', '', '', 'house', '', '', ''],
  ['INT. HOUSE—DAY', 'int.', 'int', 'house', '', 'day', ''],
  ['INT. X-RAY ROOM', 'int.', 'int', 'x-ray room', '', '', ''],
  ['INT. HOUSE - X-RAY ROOM - DAY', 'int.', 'int', 'house ', ' x-ray room ', ' day', ''],
  ['INT. HOUSE - KITCHEN', 'int.', 'int', 'house ', '', ' kitchen', ''],
  ['INT. PHARE - ESCALIER - APRES-MIDI - SUITE', 'int.', 'int', 'phare ', ' escalier ', ' apres-midi ', ' suite'],
  ['', '', '', '', '', '', ''],
])('%s', (heading, prefix, intExt, location, subLocation, timeOfDay, timeQualifier) =>
  expect(parseSceneHeading(heading)).toEqual({ prefix, intExt, location, subLocation, timeOfDay, timeQualifier }),
)

test('a heading is known by what it begins with, as soon as that is typed', () => {
  // Filtering for the texts that fail makes a broken case show up by its name.
  const begun = ['int.', 'EXT.', 'INT/EXT.', 'Ext/Int.', 'int. / ext.', 'I/E', 'i/e.']
  expect(begun.filter((text) => !isScenePrefix(text))).toEqual([])
  // The whole text has to be the prefix, so "int. hall" is none.
  expect(['', 'INT', 'Interior', 'I', 'extra.', 'int. hall'].filter(isScenePrefix)).toEqual([])
})

test('a slash names a place within a place', () =>
  expect(sceneHeadingParts('INT. HOUSE / KITCHEN - DAY')).toMatchObject({
    location: 'house ',
    subLocation: ' kitchen ',
  }))

// The offset is where the part begins in the full text: 12 is just behind the dash. The space
// after the dot ends the prefix.
test.each([
  ['', 'prefix', '', 0],
  ['int', 'prefix', 'int', 0],
  ['INT.', 'prefix', 'INT.', 0],
  ['INT. ', 'location', '', 4],
  ['INT. HOU', 'location', 'hou', 4],
  ['INT. HOUSE -', 'time-of-day', '', 12],
  ['INT. HOUSE - NI', 'time-of-day', ' ni', 12],
])('typing "%s" asks for the %s', (text, stage, typed, offset) =>
  expect(sceneHeadingStage(text)).toMatchObject({ stage, typed, offset }),
)

test('the times of a place are known by its name', () => {
  expect(sceneHeadingStage('INT. HOUSE - ').location).toBe('house')
  // With a second place the heading no longer gives a location here.
  expect(sceneHeadingStage('INT. HOUSE - ATTIC - ').location).toBeUndefined()
})

test('a cue names who speaks, and how', () => {
  expect(cueParts('Laurem (O.S.)')).toEqual({ name: 'laurem', extension: '(o.s.)' })
  expect(cueParts(' ANNA ')).toEqual({ name: 'anna', extension: '' })
})

test('prefixes of headings are no spelling mistakes', () => {
  const content = { text: 'INT. INT a rather long range' }
  const state = { document: { order: ['a'], paragraphs: { a: { id: 'a', kind: 'scene', content } } } }
  // The same three letters are kept as a mistake only where no dot follows them. The last range,
  // 19 characters long, is not kept either.
  expect(
    (
      [
        [0, 3],
        [5, 8],
        [9, 28],
      ] as const
    ).map((range) => keepSpellingRange(state, 'a', range)),
  ).toEqual([false, true, false])
})
