import { expect, test } from 'vitest'
import { testPage } from '#page/core/testing/page'
import { events } from './view'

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
