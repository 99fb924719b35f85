import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { heldNames, takeFreeName, takeName } from './window-locks'

type Listener = (event: { key: string; newValue: string | null }) => void

/** Over plain http: a storage whose changes all windows hear of, and no locks. */
beforeEach(() => {
  vi.useFakeTimers()
  const listeners = new Set<Listener>()
  const changed = (key: string, newValue: string | null) =>
    queueMicrotask(() => {
      for (const listener of listeners) listener({ key, newValue })
    })
  const storage: Record<string, unknown> = {}
  const own = (name: string, value: unknown) => Object.defineProperty(storage, name, { value })
  own('getItem', (key: string) => storage[key] ?? null)
  own('setItem', (key: string, value: string) => changed(key, (storage[key] = value) as string))
  own('removeItem', (key: string) => delete storage[key] && changed(key, null))
  vi.stubGlobal('localStorage', storage)
  vi.stubGlobal('navigator', {})
  vi.stubGlobal('window', {
    addEventListener: (kind: string, listener: Listener) => kind === 'storage' && listeners.add(listener),
    removeEventListener: (_kind: string, listener: Listener) => listeners.delete(listener),
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('without locks, too, a second window waits until the first has let go, and not for one that is gone', async () => {
  const release = await takeName('draft', 4000)
  expect([...(await heldNames())]).toEqual(['draft'])
  expect(await takeFreeName('draft')).toBeUndefined()
  const second = vi.fn()
  const taking = takeName('draft', 4000).then(second)
  await vi.advanceTimersByTimeAsync(2000)
  expect(second).not.toHaveBeenCalled()
  release()
  await taking
  expect([...(await heldNames())]).toEqual(['draft'])

  localStorage.setItem('held other', 'a browser that was ended')
  await vi.advanceTimersByTimeAsync(1)
  const other = vi.fn()
  void takeName('other', 4000).then(other)
  await vi.advanceTimersByTimeAsync(600)
  expect(other).toHaveBeenCalled()
})
