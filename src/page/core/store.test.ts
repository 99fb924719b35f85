import { effect } from '@preact/signals-core'
import { expect, test } from 'vitest'
import { set } from '#domain/operations'
import { Store } from './store'

test('only readers of a changed value hear of a change, once for a whole list of operations', () => {
  const store = new Store({ a: { b: 1, c: 1 }, d: { e: 1 } })
  const heard: string[] = []
  for (const path of [['a'], ['a', 'b'], ['a', 'b', 'below'], ['a', 'c'], ['d'], ['new', 'place']])
    effect(() => {
      store.cursor(path).value
      heard.push(path.join('.'))
    })
  heard.length = 0
  store.apply([set(['a', 'b'], 2), set(['a', 'b'], 3), set(['d', 'e'], 1), set(['new', 'place'], true)])
  expect(heard.sort()).toEqual(['a', 'a.b', 'new.place'])
  expect(store.cursor(['a', 'b']).value).toBe(3)
})
