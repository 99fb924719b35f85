import { expect, test } from 'vitest'
import type { ParagraphOp } from '#domain/operations'
import { type AppDb, core, type EventContext, event, type Feature, System } from '#page/core'
import { keepText, subscriptions } from './state'

const typed: readonly ParagraphOp[] = [['change-content', { id: 'line', textOps: [{ pos: 0, insert: 'x' }] }]]
const sidebars = {
  name: 'sidebars',
  subscriptions: { 'right-sidebar': () => ['ui', 'rightSidebar'] },
} as unknown as Feature

test.each([
  ['keeps letters out of the text', [1440, 900], {}],
  ['has no room on a phone, where a link into it leaves the text to its writer', [412, 839], undefined],
])('breakdown mode %s', (_what, size, instead) => {
  const { read } = new System({
    features: [core, sidebars, { name: 'breakdown', subscriptions }],
    db: { env: { window: { size } }, ui: { rightSidebar: { mode: 'breakdown' } } } as unknown as AppDb,
  })
  expect(keepText({ read, event: event('layout-change', {}) } as EventContext, typed)).toEqual(instead)
})
