/*
 * Sends 'merge/not-merged' to a page that is applying a merge, once per error code, and checks the
 * status it ends in, how often the comparison is loaded again and how many toasts are raised.
 */
import { expect, test } from 'vitest'
import { testPage } from '#page/core/testing/page'
import type { RequestError } from '#page/sync'
import { events } from './applying'

const topic = ['merge', 'copy'] as const

test.each<[RequestError['code'], status: string, comparedAgain: number, told: number]>([
  // It may have been merged all the same.
  ['disconnected', 'awaiting-versions', 1, 0],
  ['timeout', 'awaiting-versions', 1, 0],
  // Another message has begun the comparison anew.
  ['outdated', 'applying', 0, 0],
  ['forbidden', 'ready', 0, 1],
  // It never left.
  ['offline', 'ready', 0, 1],
])('a merge that ends with "%s"', (code, status, comparedAgain, told) => {
  // Only the "offline" row starts without a connection. In the "disconnected" row the page is
  // connected again, which is why no toast is expected there.
  const page = testPage(
    { events },
    { topic, env: { connected: code !== 'offline' }, ui: { merge: { status: 'applying', decisions: [] } } },
  )
  page.send('merge/not-merged', { topic, error: { code } })
  expect(page.db.ui.merge?.status).toBe(status)
  expect([page.heard('merge/load').length, page.heard('add-toast').length]).toEqual([comparedAgain, told])
})
