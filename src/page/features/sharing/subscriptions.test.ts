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

test('a person has the colour of their share in what is open, and not that of another script', () => {
  const share = (scriptId: string, color?: string) => ({ id: scriptId, accountId: 'sam', scriptId, color })
  const state = { 'account-record': { id: 'sam' }, memberships: { a: share('a', 'green'), b: share('b', 'red') } }
  const colorIn = (scriptId: string | undefined) => {
    const known: Record<string, unknown> = { ...state, 'current-script-id': scriptId }
    const read = subscriptions['account-by-id']!('sam') as (subscribe: Subscribe) => { color?: string }
    return read(((name: string) => known[name]) as unknown as Subscribe).color
  }
  expect(['a', 'b', 'c', undefined].map(colorIn)).toEqual(['green', 'red', undefined, 'green'])
})
