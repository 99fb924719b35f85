/*
 * A job is a function in `jobs.ts` and a `threads.run(…)` where it is needed. Jobs get a `StoredVersion`, which only says
 * where a script lies, and read it themselves. What has to be there in memory, or goes to a page, passes through
 * `decodeLong` and `encodeLong`, which let others have their turns; `drafts.wake` does so before a draft is worked on. Each
 * record may be small and a list of them long: what reads a list goes through it with `eachInTurn`. Where many change one
 * list in a moment, as a class does that begins its assignment, others hear of it together (`held-news.ts`).
 */

import { availableParallelism } from 'node:os'
import { fileURLToPath } from 'node:url'
import { Worker } from 'node:worker_threads'
import { logger } from '../log'
import { Refusal } from '../refusal'
import type { Jobs } from './jobs'
import { Queue, type Rank, type Waiting } from './queue'
import type { JobResult } from './serve'

const log = logger('threads')

type JobName = keyof Jobs
type Params<N extends JobName> = Parameters<Jobs[N]>[0]
type Result<N extends JobName> = Awaited<ReturnType<Jobs[N]>>

interface Task extends Waiting {
  name: JobName
  params: unknown
  resolve: (result: never) => void
  reject: (reason: unknown) => void
  late?: NodeJS.Timeout
  watch?: NodeJS.Timeout | undefined
}

const longestJob = 60_000
/** Megabytes; a job that needs more ends, and nothing else with it. */
const memory = { maxOldGenerationSizeMb: 1024 }
/**
 * What a file unpacks to lies outside of that memory: a few megabytes can become so many bytes before a reader notices.
 */
const mostUnpacked = 1_500_000_000
const here = import.meta.url

/** Built, the server is one file, which the thread loads too. From its sources it has to be built for the thread first. */
const newWorker = (): Worker =>
  here.endsWith('.ts')
    ? new Worker(fileURLToPath(new URL('../../../scripts/thread.mjs', here)), { resourceLimits: memory })
    : new Worker(`import(${JSON.stringify(here)}).then(({ serveJobs }) => serveJobs())`, {
        eval: true,
        resourceLimits: memory,
      })

/** Bytes of a file that is read in a moment. */
const shortFile = 500_000
const bytesOf = (params: unknown) => (params as { bytes?: Uint8Array<ArrayBuffer> }).bytes

const readsFile = (name: JobName) => name === 'read-import' || name === 'read-script'

const rankOf = (name: JobName, params: unknown): Rank =>
  name === 'follow' ? 'words' : readsFile(name) && bytesOf(params)!.length > shortFile ? 'long' : 'usual'

const tooLong = () => new Refusal('too-large', 'This is too much for the server. Please try it with less.')

/** Work that grows with what people send, beside the main thread, which answers everybody. */
export class Threads {
  private readonly idle = new Set<Worker>()
  private readonly busy = new Map<Worker, Task>()
  private readonly waiting = new Queue<Task>(Math.max(1, Math.min(3, availableParallelism() - 1)))

  run<N extends JobName>(asker: string, name: N, params: Params<N>): Promise<Result<N>> {
    return new Promise((resolve, reject) => {
      this.waiting.add({ name, params, asker, rank: rankOf(name, params), resolve, reject })
      this.next()
    })
  }

  private next(): void {
    const task = this.waiting.take([...this.busy.values()])
    if (!task) return
    const [worker = this.start()] = this.idle
    this.idle.delete(worker)
    this.busy.set(worker, task)
    task.late = setTimeout(() => this.lose(worker, tooLong()), longestJob)
    if (readsFile(task.name)) task.watch = this.watch(worker)
    // A file's bytes go over as they are: to copy 20 MB would take long.
    const bytes = bytesOf(task.params)
    worker.postMessage({ name: task.name, params: task.params }, bytes ? [bytes.buffer] : [])
    this.next()
  }

  /** Ends a job whose file fills the memory of the whole server. */
  private watch(worker: Worker): NodeJS.Timeout {
    const before = process.memoryUsage.rss()
    return setInterval(() => {
      if (process.memoryUsage.rss() - before > mostUnpacked) this.lose(worker, tooLong())
    }, 200).unref()
  }

  private start(): Worker {
    const worker = newWorker()
    worker.on('message', (result: JobResult) => {
      const task = this.taken(worker)
      this.idle.add(worker)
      if (task) settle(task, result)
      this.next()
    })
    worker.on('error', (error) => {
      log.error(`the job "${this.busy.get(worker)?.name}" ended its thread`, error)
      this.lose(worker, tooLong())
    })
    worker.on('exit', () => this.lose(worker, new Refusal('not-available', 'The server restarts.')))
    return worker
  }

  private taken(worker: Worker): Task | undefined {
    const task = this.busy.get(worker)
    this.busy.delete(worker)
    clearTimeout(task?.late)
    clearInterval(task?.watch)
    return task
  }

  private lose(worker: Worker, reason: Refusal): void {
    this.idle.delete(worker)
    void worker.terminate()
    this.taken(worker)?.reject(reason)
    this.next()
  }

  async close(): Promise<void> {
    this.waiting.clear()
    await Promise.all([...this.idle, ...this.busy.keys()].map((worker) => worker.terminate()))
  }
}

function settle(task: Task, result: JobResult): void {
  if ('answer' in result) task.resolve(result.answer as never)
  else if (result.refusal) task.reject(new Refusal(result.refusal.code, result.refusal.sentence))
  else task.reject(result.error)
}
