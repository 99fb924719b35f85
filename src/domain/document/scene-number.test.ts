/*
 * Checks reading, printing and assigning scene numbers against each other. The tables go through
 * parsing and then printing in both letter styles, and through numbering a run of scenes between
 * fixed neighbours. The property test at the end feeds assigned numbers back in as neighbours for
 * the next round, so mistakes that only show after repeated insertion come up too.
 */
import fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { assignSceneNumbers, formatSceneNumber, parseSceneNumber } from './scene-number'
import type { Paragraph } from './types'

const after = { numberStyle: 'letters-after' } as const
const before = { numberStyle: 'letters-before' } as const

// Columns are the text read, then its form with letters behind and in front. AB12 is kept as
// number 11 with suffix [0, 0], hence 11AA. A1 has no number before it, so it is kept as [-1, 0]
// and prints as aA.
test.each([
  ['12', '12', '12'],
  ['12A', '12A', 'A13'],
  ['A12', '11A', 'A12'],
  ['12AB', '12AB', 'BB13'],
  ['AB12', '11AA', 'AB12'],
  ['A1', 'aA', 'A1'],
  ['aA', 'aA', 'A1'],
  ['12aA', '12aA', 'AA13'],
  ['AB1', 'aAA', 'AB1'],
  ['AC1', 'aBA', 'AC1'],
])('%s is %s or %s', (text, lettersAfter, lettersBefore) => {
  const parsed = parseSceneNumber(text)
  // Without a format the parsed lettersBefore flag decides, so the text comes back as typed.
  expect([formatSceneNumber(parsed), formatSceneNumber(parsed, after), formatSceneNumber(parsed, before)]).toEqual([
    text,
    lettersAfter,
    lettersBefore,
  ])
})

test.each(['A12B', '12A3', '12 A', 'x', '12b', '12-13'])('%s is no number and stays as it is', (text) => {
  expect(parseSceneNumber(text)).toEqual({ unreadable: text })
  expect(formatSceneNumber(parseSceneNumber(text), before)).toBe(text)
})

test('padding and prefix, of the number or of the format', () => {
  expect(formatSceneNumber({ number: 7, digits: 3, prefix: 'P' })).toBe('P007')
  expect(formatSceneNumber({ number: 7, prefix: 'P' }, { numbers: { prefix: 'X' } })).toBe('X7')
  expect(formatSceneNumber({ number: 7, digits: 2, omittedCount: 3 })).toBe('07-10')
  expect(formatSceneNumber({ number: 7, increment: true })).toBe('8')
  // 27 is past Z and becomes the letters Z and B. No form in front could be read again, so
  // lettersBefore gives way.
  expect(formatSceneNumber({ number: 7, suffix: [27], lettersBefore: true })).toBe('7ZB')
})

describe('new scenes', () => {
  const numbered = (...texts: string[]): Paragraph[] =>
    texts.map((text, index) => ({
      id: String(index),
      kind: 'scene',
      ...(text && { sceneNumber: parseSceneNumber(text) }),
    }))

  // Empty text is a scene without a number. Between 12 and 12aA the new suffix starts one lower,
  // at -2, giving 12aaA. "see above" is unreadable and neither ends the run nor serves as a
  // neighbour.
  test.each([
    [['', '', ''], '1 2 3'],
    [['12', '', '', '', '13'], '12A 12B 12C'],
    [['40', '', ''], '41 42'],
    [['12A', '', '12B'], '12AA'],
    [['12', '', '', '12A'], '12aA 12aB'],
    [['12AF', '', '', '', '12BA'], '12AG 12AH 12AI'],
    [['12B', '', '13'], '12C'],
    [['12A', '', '12AA'], '12AaA'],
    [['12', '', '12aA'], '12aaA'],
    [['', '', '5'], 'aA aB'],
    [['12', 'see above', '', '13'], '12A'],
  ])('among %j are %s', (texts, expected) =>
    expect(
      Object.values(assignSceneNumbers(numbered(...texts)))
        .map((number) => formatSceneNumber(number))
        .join(' '),
    ).toBe(expected),
  )

  test('have numbers of their own that can be read again, however often scenes are added', () => {
    const place = fc.nat({ max: 40 })
    // Runs of up to 40 go past Z, and the fixed seed repeats the same cases.
    fc.assert(
      fc.property(
        fc.array(fc.tuple(place, fc.integer({ min: 1, max: 40 })), { maxLength: 6 }),
        fc.boolean(),
        (rounds, inFront) => {
          let scenes: Paragraph[] = []
          let count = 0
          for (const [at, length] of rounds) {
            const added = Array.from({ length }, () => ({ id: String(count++), kind: 'scene' }))
            scenes = scenes.toSpliced(at, 0, ...added)
            const numbers = assignSceneNumbers(scenes)
            // Numbers given in earlier rounds stay, so later ones have to fit between them.
            scenes = scenes.map((scene) => ({ ...scene, sceneNumber: scene.sceneNumber ?? numbers[scene.id]! }))
          }
          const texts = scenes.map(({ sceneNumber }) => formatSceneNumber(sceneNumber!, after))
          expect(new Set(texts).size, texts.join(' ')).toBe(scenes.length)
          for (const { sceneNumber } of scenes) {
            const text = formatSceneNumber(sceneNumber!, inFront ? before : after)
            // Printed without a format, so the parsed number must itself remember on which side
            // its letters stood.
            expect(formatSceneNumber(parseSceneNumber(text))).toBe(text)
          }
        },
      ),
      { seed: 1 },
    )
  })
})
