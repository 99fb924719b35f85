import { expect, test } from 'vitest'
import { testPage } from '#page/core/testing/page'
import { events } from './zoom'

test.each([
  ['goes on from what was chosen', 16, false, 1, 2],
  ['makes a page smaller that had no room to be as large as chosen', 12.5, true, -1, -2],
  ['that nothing could come of is not kept, and one hears why', 12.5, true, 1, undefined],
] as const)('a step of the zoom %s', (_what, fontSize, scaledDown, by, level) => {
  const page = testPage(
    { events },
    { currentAccount: { id: 'ida', userSettings: { display: { zoom: 1 } } }, ui: { pageRenderParams: { fontSize } } },
    { 'page-render-params': { fontSize, scaledDown } },
  )
  page.send('step-zoom', { by })
  expect(page.heard('set-zoom-level')[0]?.level).toBe(level)
  expect(page.heard('add-toast')).toHaveLength(level === undefined ? 1 : 0)
})
