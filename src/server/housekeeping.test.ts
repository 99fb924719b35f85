import { expect, test, vi } from 'vitest'
import { keepTidy } from './housekeeping'
import type { Pictures } from './pictures'
import type { Store } from './store/store'

test('a disk that is too full to be tidied up ends no server', () => {
  const told = vi.spyOn(console, 'error').mockReturnValue()
  const store = {
    column: () => [],
    atomically() {
      throw new Error('database or disk is full')
    },
  } as unknown as Store
  keepTidy(store, {} as Pictures)()
  expect(told).toHaveBeenCalledOnce()
})
