/*
 * Checks how findLayoutTweaks nears page counts equal to, just off and far below the generated
 * script's own length. Targets count pages while lastPage is an index, hence the differences of
 * one.
 */
import { expect, test } from 'vitest'
import { buildDocumentFormat } from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import { keyText } from '#domain/paths'
import { findLayoutTweaks } from './layout-tweaks'
import { paginate } from './paginate'

const document = sampleScript({ pages: 40, seed: 2 })
const format = buildDocumentFormat('velmorapro', document)
const pages = paginate(document, format).lastPage + 1
const find = (target: number) => findLayoutTweaks(document, format, target)

test('a script that has its length stays as it is', () =>
  expect(find(pages)).toEqual({ suggestions: {}, lastPage: pages - 1 }))

test('a page too many goes with more lines on a page, a page too few comes with fewer', () => {
  const lines = keyText(['page', 'lines'])
  // Page lines alone are enough here, so the search stops before it touches a second measure.
  expect(find(pages - 1)).toEqual({ suggestions: { [lines]: expect.any(Number) }, lastPage: pages - 2 })
  expect(find(pages - 1).suggestions[lines]).toBeGreaterThan(54)
  expect(find(pages + 1).suggestions[lines]).toBeLessThan(54)
})

test('an impossible target is approached with every means', () => {
  const { suggestions, lastPage } = find(1)
  // The target is never reached, so each measure runs to the end of its range, as lines do from 54
  // to 57. Scene spacing is absent because its list holds no value below the current one.
  expect(suggestions).toEqual({
    [keyText(['page', 'lines'])]: 57,
    [keyText(['elements', 'dialogue', 'width'])]: 38,
    [keyText(['elements', 'action', 'width'])]: 63,
  })
  expect(lastPage).toBeLessThan(pages - 1)
})
