/*
 * Checks two things about the views: where the cycling key leads from each of them, and what is
 * shown when access or the width of the screen rules a view out.
 */
import { expect, test } from 'vitest'
import { testPage } from '#page/core/testing/page'
import { events, subscriptions } from './view'

// 'workspace-view' is handed in as a known value, so both sends start from the same view. In a
// round of two, forwards and backwards lead to the same neighbour.
test.each([
  ['script', 'velmorapro', 'board', 'treatment'],
  ['board', 'velmorapro', 'treatment', 'script'],
  ['treatment', 'velmorapro', 'script', 'board'],
  ['script', 'quorvel', 'board', 'board'],
  ['board', 'quorvel', 'script', 'script'],
] as const)('from %s in %s one key leads to %s, the other to %s', (view, appId, next, previous) => {
  const page = testPage({ events }, { appId }, { 'workspace-view': view })
  page.send('cycle-view', {})
  page.send('cycle-view', { backwards: true })
  expect(page.heard('show-view')).toEqual([{ view: next }, { view: previous }])
})

test.each([
  ['a copy of the beats alone opens on the board', 1440, { 'script-access-denied?': true }, 'board'],
  ['a phone has none', 390, { 'script-access-denied?': true }, 'script'],
  ['nor has a copy without beats', 1440, { 'beats-access-denied?': true }, 'script'],
] as const)('%s', (_what, width, denied, view) => {
  // The row's own flag is spread last and overrides the default, so each case denies exactly one
  // thing.
  const known = { 'beats-access-denied?': false, 'script-access-denied?': false, 'series-bible?': false, ...denied }
  const page = testPage({ subscriptions }, { env: { window: { size: [width, 900] } } }, known)
  expect(page.read('workspace-view')).toBe(view)
})
