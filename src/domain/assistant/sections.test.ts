/*
 * Reads sections from a text of seven short paragraphs and looks up those that a request names.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { sectionsNamedIn, sectionsOf } from '.'

/**
 * Index 0 stands before the first scene, at index 1, and so falls to section 1.
 */
const kinds = ['action', 'scene', 'action', 'scene', 'scene', 'scene', 'action'] as const
const document = newDocument(
  'velmorapro',
  kinds.map((kind, index) => newParagraph(kind, { withId: `${index}`, content: { text: `Line ${index}` } })),
)

test('a text is parted into its scenes, and none of it is lost', () => {
  expect(sectionsOf(document).map(({ number, ids }) => [number, ids.join()])).toEqual([
    ['1', '0,1,2'],
    ['2', '3'],
    ['3', '4'],
    ['4', '5,6'],
  ])
})

// No section is numbered 12, and “in” after “scene” holds no digit, so the last two find nothing.
test.each([
  ['Cut scene 4 by a third.', '4'],
  ['In scenes 1, 3 and 4 she is early', '1,3,4'],
  ['compare scenes 2 to 4', '2,3,4'],
  ['La scène 2 est longue', '2'],
  ['Scene 12, or the 3 men?', ''],
  ['Who made a scene in 1961?', ''],
])('%s', (request, numbers) => {
  expect(
    sectionsNamedIn(request, sectionsOf(document))
      .map(({ number }) => number)
      .join(),
  ).toBe(numbers)
})
