import { expect, test } from 'vitest'
import { type AppDb, defaultTranslate, type EventContext } from '#page/core'
import type { RequestError } from '#page/sync'
import { events } from './applying'

const topic = ['merge', 'copy'] as const

test.each<[RequestError['code'], status: string | undefined, follows: string | undefined]>([
  // It may have been merged all the same.
  ['disconnected', 'awaiting-versions', 'merge/load'],
  ['timeout', 'awaiting-versions', 'merge/load'],
  // Another message has begun the comparison anew.
  ['outdated', undefined, undefined],
  ['forbidden', 'ready', 'add-toast'],
])('a merge that ends with "%s"', (code, status, follows) => {
  const db = { topic, ui: { merge: { status: 'applying', decisions: [] } } } as unknown as AppDb
  const context = { db, translate: defaultTranslate } as unknown as EventContext
  const { dbUpdates = [], dispatch = [] } =
    events['merge/not-merged'](context, { topic, error: { ...(code && { code }) } }) ?? {}
  expect(JSON.stringify(dbUpdates).includes(`"${status}"`)).toBe(status !== undefined)
  expect((dispatch[0] as readonly string[] | undefined)?.[0]).toBe(follows)
})
