/*
 * Sets clock texts against scenes of a day that begins at 11:00 and of one that begins at 20:00
 * and goes on behind midnight.
 */
import { expect, test } from 'vitest'
import { comesLate } from './late-calls'

const [morning, night] = [11 * 60, 20 * 60]

// With the day at 20:00, hours count from 12:00: "03:00" is minute 900, past the scene's 840.
test.each([
  ['13:00', morning, morning, true],
  ['11:00', morning, morning, false],
  ['5 am', morning, morning, false],
  ['per AD', morning, morning, false],
  ['', morning, morning, false],
  ['01:00', 26 * 60, night, false],
  ['03:00', 26 * 60, night, true],
  ['18:00', 26 * 60, night, false],
])('a call at “%s” for a scene at minute %i of a day that begins at %i is late: %s', (call, start, dayStart, late) => {
  expect(comesLate(call, { scene: '1', start, dayStart })).toBe(late)
})
