/*
 * Checks that newsFor holds back a record which changes again and again for one connection, while
 * other records still go out at once. Fake timers let the seconds pass without waiting.
 */
import { expect, test, vi } from 'vitest'
import { newsFor } from './held-news'
import type { Connection } from './socket/connections'
import type { RecordRef } from './views'

test('of many changes in a moment the long lists are told a few times, and once more when it is over', () => {
  vi.useFakeTimers()
  const told: string[] = []
  const tell = (records: readonly RecordRef[]) => told.push(records.map((record) => record.join('/')).join(' '))
  const connection = {} as Connection
  for (const id of ['a', 'b', 'c', 'd', 'e']) tell(newsFor(connection, [['deskData'], ['scripts', id]], tell))
  // The third call still carries deskData, the fourth and fifth no longer.
  expect(told.slice(2)).toEqual(['deskData scripts/c', 'scripts/d', 'scripts/e'])
  vi.advanceTimersByTime(1000)
  expect(told.slice(5)).toEqual(['deskData'])
  vi.advanceTimersByTime(1000)
  tell(newsFor(connection, [['deskData']], tell))
  expect(told.slice(5)).toEqual(['deskData', 'deskData'])
  vi.useRealTimers()
})
