/*
 * Checks how the client treats a worker that dies: when it starts another, what happens to waiting
 * messages and what the page gets to hear. Fake workers record what they are sent, and fake timers
 * stand in for the pause before a restart, so each test decides when a worker starts or fails.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { decode, encode, type WorkerAnswer, workerReady } from '#protocol'
import { WorkerClient } from './worker-client'

class FakeWorker {
  onmessage?: (event: { data: string }) => void
  onerror?: (event: object) => void
  readonly heard: unknown[] = []
  postMessage = (text: string) => this.heard.push(decode(text))
  terminate = vi.fn()
  start() {
    // The ready signal is passed over by the client; the second message is what makes it count the
    // worker as running and send what waited.
    for (const data of [workerReady, encode(['worker-started', { worker: { canvas: true, fontFaces: true } }])])
      this.onmessage?.({ data })
  }
  /**
   * Without a message this looks like a script that never arrived, which earns one restart.
   */
  fail = (message?: string) => this.onerror?.({ preventDefault: () => undefined, message })
}

let workers: FakeWorker[]
let answers: WorkerAnswer[]
let client: WorkerClient

beforeEach(() => {
  vi.useFakeTimers()
  workers = []
  answers = []
  client = new WorkerClient({
    create: () => {
      const worker = new FakeWorker()
      workers.push(worker)
      return worker as unknown as Worker
    },
    receive: (answer) => answers.push(answer),
  })
})
afterEach(() => void vi.useRealTimers())

const run = ['analyzer.layout/run', {}] as const

test('what is asked before the worker listens reaches the one that does', () => {
  client.post(run)
  workers[0]!.fail()
  client.post(run)
  expect(workers).toHaveLength(1)
  vi.advanceTimersByTime(1000)
  workers[1]!.start()
  client.post(run)
  expect(workers[0]!.heard).toEqual([])
  // The first two waited through the restart, the third went straight to the running worker.
  expect(workers[1]!.heard).toEqual([run, run, run])
  // The one answer is 'worker-started'; the first death was mended without telling the page.
  expect(answers).toHaveLength(1)
})

test('a second early death is told, and ends it', () => {
  client.post(run)
  workers[0]!.fail()
  vi.advanceTimersByTime(1000)
  workers[1]!.fail('NetworkError')
  vi.advanceTimersByTime(5000)
  client.post(run)
  expect(workers).toHaveLength(2)
  // The restart is used up, so the second failure is passed on. The message posted afterwards
  // creates no third worker.
  expect(answers).toEqual([['worker-error', { message: 'NetworkError', name: undefined, afterRestart: true }]])
})

test('a fault of the script itself is no reason to try again', () => {
  client.post(run)
  workers[0]!.fail('x is not defined')
  vi.advanceTimersByTime(5000)
  expect(workers).toHaveLength(1)
  expect(answers).toHaveLength(1)
})

test('another document is worth another try', () => {
  client.post(run)
  workers[0]!.fail('x is not defined')
  client.post(['analyzer/clean', { topic: ['desk'], edition: 'velmorapro' }])
  // The new document lifts the refusal and starts a worker at once, with no timer to wait for.
  expect(workers).toHaveLength(2)
})
