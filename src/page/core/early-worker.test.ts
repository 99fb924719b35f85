import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { workerReady } from '#protocol'
import { startWorkerFirst, takeStartedWorker } from './early-worker'

class FakeWorker extends EventTarget {
  onmessage?: (event: { data: unknown }) => void
  onerror?: (event: { message?: string }) => void
  terminate = vi.fn()
  constructor() {
    super()
    this.addEventListener('message', (event) => this.onmessage?.(event as MessageEvent))
  }
}

let workers: FakeWorker[]
const create = () => {
  const worker = new FakeWorker()
  workers.push(worker)
  return worker as unknown as Worker
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('window', { __vmAnalyzerStartup: true })
  workers = []
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a worker that runs before the application hands over all it said', async () => {
  const started = startWorkerFirst(create)
  workers[0]!.onerror?.({})
  await vi.advanceTimersByTimeAsync(1000)
  for (const data of ['early', workerReady]) workers[1]!.onmessage?.({ data })
  await started
  workers[1]!.onmessage?.({ data: 'later' })

  const heard: unknown[] = []
  const worker = takeStartedWorker()!
  worker.onmessage = ({ data }) => heard.push(data)
  await vi.runAllTicks()
  expect(heard).toEqual(['early', workerReady, 'later'])
  expect(takeStartedWorker()).toBeUndefined()
  expect(workers[0]!.terminate).toHaveBeenCalled()
})

test('one that never gets ready keeps the page from starting, and says why', async () => {
  const failure = expect(startWorkerFirst(create)).rejects.toThrow('prerequisite: analyzer (timeout)')
  await vi.advanceTimersByTimeAsync(3 * 30_000 + 3000)
  await failure
  expect(workers).toHaveLength(3)
})
