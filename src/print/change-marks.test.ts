/*
 * Checks which color a change mark gives to text, by revision or by author, and when it gives
 * none.
 */
import { expect, test } from 'vitest'
import { changeStyle } from './change-marks'

const paragraph = { id: 'p', kind: 'action' }

test('changed text has the color of its revision or its author, hidden changes none', () => {
  const style = changeStyle(paragraph, { colorText: true, colorMode: 'by-revision' })
  // `ins-revision` decides the color when it is there; otherwise the value of `ins` does.
  expect(style({ ins: 'pink' })).toEqual(style({ ins: true, 'ins-revision': 'pink' }))
  expect(style({ ins: 'pink' })).not.toEqual(style({ ins: true }))
  expect(style({ ins: 'white' })).toBeUndefined()
  expect(style({ ins: 'pink', 'hidden-change': true })).toBeUndefined()
  expect(style({ del: true })).toMatchObject({ strike: true })
  const byAuthor = changeStyle(paragraph, {
    colorText: true,
    colorMode: 'by-author',
    authorColors: { ines: 'red' },
  })
  expect(byAuthor({ ins: 'ines' })).toEqual({ color: '#F30A0A' })
  // A `revised-mark` keeps its revision's color even when authors decide the others.
  expect(byAuthor({ 'revised-mark': 'pink' })).toEqual(style({ ins: 'pink' }))
})
