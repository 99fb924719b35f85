import { expect, test } from 'vitest'
import type { Subscribe } from '#page/core'
import { subscriptions } from './subscriptions'

test('the server is not asked for an account without an id', () => {
  const asked: string[] = []
  const subscribe = ((name: string) => void asked.push(name)) as unknown as Subscribe
  const read = subscriptions['account-by-id']!('') as (subscribe: Subscribe) => unknown
  expect(read(subscribe)).toBeUndefined()
  expect(asked).toEqual([])
})
