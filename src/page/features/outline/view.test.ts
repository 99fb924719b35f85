import { expect, test } from 'vitest'
import type { EventContext } from '#page/core'
import { events } from './view'

test.each([
  ['script', false, 'board', 'treatment'],
  ['board', false, 'treatment', 'script'],
  ['treatment', false, 'script', 'board'],
  ['script', true, 'board', 'board'],
  ['board', true, 'script', 'script'],
])('from %s (prose: %s) one key leads to %s, the other to %s', (view, isProse, next, previous) => {
  const read = (name: string) => (name === 'prose-edition?' ? isProse : view)
  const shown = (params: { backwards?: true }) =>
    events['cycle-view']({ read } as unknown as EventContext, params)?.dispatchAfter?.[0]?.[1]
  expect([shown({}), shown({ backwards: true })]).toEqual([{ view: next }, { view: previous }])
})
