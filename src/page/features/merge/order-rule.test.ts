import { expect, test } from 'vitest'
import type { ParagraphOp } from '#domain/operations'
import { type AppDb, defaultTranslate, type EventContext } from '#page/core'
import { keepOrder } from './order-rule'

const split: ParagraphOp = ['split', { id: 'a', cutOps: [], secondParagraph: { id: 'b', kind: 'action' } }]
const type: ParagraphOp = ['change-content', { id: 'a', textOps: [{ pos: 0, insert: 'y' }] }]

test.each([
  ['is not split', 'merge', split, false],
  ['takes letters', 'merge', type, true],
  ['is split elsewhere', 'drafts', split, true],
])('a paragraph of two versions that lie over each other %s', (_what, kind, op, isAllowed) => {
  const db = { topic: [kind, 'm'] } as unknown as AppDb
  expect(keepOrder({ db, translate: defaultTranslate } as EventContext, [op]) === undefined).toBe(isAllowed)
})
