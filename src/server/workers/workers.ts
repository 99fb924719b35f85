/*
 * A job is a function in `jobs.ts` and a `workers.run(…)` where it is needed. Jobs get a `StoredVersion`, which only says
 * where a script lies, and read it themselves. What has to be there in memory, or goes to a page, passes through
 * `decodeLong` and `encodeLong`, which let others have their turns; `drafts.wake` does so before a draft is worked on. Each
 * record may be small and a list of them long: what reads a list goes through it with `eachInTurn`. Where many change one
 * list in a moment, as a class does that begins its assignment, others hear of it together (`held-news.ts`).
 */

import { type ChildProcess, spawn } from 'node:child_process'
import { availableParallelism } from 'node:os'
import { fileURLToPath } from 'node:url'
import { logger } from '../log'
import { Refusal } from '../refusal'
import type { Jobs } from './jobs'
import { Queue, type Rank, type Waiting } from './queue'
import type { JobResult } from './serve'

const log = logger('workers')

type JobName = keyof Jobs
type Params<N extends JobName> = Parameters<Jobs[N]>[0]
type Result<N extends JobName> = Awaited<ReturnType<Jobs[N]>>

interface Task extends Waiting {
  name: JobName
  params: unknown
  resolve: (result: never) => void
  reject: (reason: unknown) => void
  begun?: number
  slow?: NodeJS.Timeout
  late?: NodeJS.Timeout
}

/** What goes on for longer counts as a long file does, and others begin beside it. */
const usualJob = 3_000
const longestJob = 60_000
/** Where all workers have such jobs. */
const longestAmongMany = 20_000
const mostWorkers = Math.max(1, Math.min(3, availableParallelism() - 1))
/** Megabytes; a job that needs more ends, and nothing else with it. */
const mostMemory = 1024
/** Bytes; a process that a job has made larger ends, and gives them back. */
const usualMemory = 500_000_000
/** One is always ready; others go when nobody has needed them for so long. */
const longestRest = 60_000
const here = import.meta.url

/** Built, the server is one file, which each process loads too. From its sources it has to be built for them first. */
const program = here.endsWith('.ts')
  ? [fileURLToPath(new URL('../../../scripts/worker.mjs', here))]
  : ['--input-type=module', '--eval', `import { serveJobs } from ${JSON.stringify(here)}; serveJobs()`]

const newProcess = (): ChildProcess =>
  spawn(process.execPath, [`--max-old-space-size=${mostMemory}`, ...program], {
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
    serialization: 'advanced',
  })

/** Bytes of a file that is read in a moment. */
const shortFile = 500_000

const rankOf = (name: JobName, params: unknown): Rank => {
  if (name === 'follow') return 'words'
  const readsFile = name === 'read-import' || name === 'read-script'
  return readsFile && (params as { bytes: Uint8Array }).bytes.length > shortFile ? 'long' : 'usual'
}

const restarting = () => new Refusal('not-available', 'The server restarts.')
const tooLong = () => new Refusal('too-large', 'This is too much for the server. Please try it with less.')

/**
 * Work that grows with what people send, beside the main thread, which answers everybody. Each worker is a process of its
 * own: whatever a job does to it, the server goes on, and all memory that it took comes back.
 */
export class Workers {
  private readonly idle = new Map<ChildProcess, NodeJS.Timeout>()
  private readonly busy = new Map<ChildProcess, Task>()
  private readonly waiting = new Queue<Task>(mostWorkers)
  private isClosed = false

  run<N extends JobName>(asker: string, name: N, params: Params<N>): Promise<Result<N>> {
    if (this.isClosed) return Promise.reject(restarting())
    return new Promise((resolve, reject) => {
      this.waiting.add({ name, params, asker, rank: rankOf(name, params), resolve, reject })
      this.next()
    })
  }

  private next(): void {
    const task = this.waiting.take([...this.busy.values()])
    if (!task) return
    const [worker = this.start()] = this.idle.keys()
    clearTimeout(this.idle.get(worker))
    this.idle.delete(worker)
    this.busy.set(worker, task)
    task.begun = performance.now()
    task.slow = setTimeout(() => this.makeWay(task), usualJob)
    task.late = setTimeout(() => this.lose(worker, tooLong()), longestJob)
    // Where it can't be sent any more, the worker's end tells so.
    worker.send({ name: task.name, params: task.params }, () => undefined)
    if (task.rank === 'long') this.keepReady()
    this.next()
  }

  private makeWay(task: Task): void {
    task.rank = 'long'
    const long = [...this.busy].filter(([, { rank }]) => rank === 'long')
    const [[worker, longest]] = long as [[ChildProcess, Task]]
    if (long.length > mostWorkers) {
      clearTimeout(longest.late)
      const left = longest.begun! + longestAmongMany - performance.now()
      longest.late = setTimeout(() => this.lose(worker, tooLong()), left)
    }
    this.keepReady()
    this.next()
  }

  /** A process needs a moment to begin. Nobody waits for that while another one is busy for long. */
  private keepReady(): void {
    if (this.idle.size === 0) this.rest(this.start())
  }

  private start(): ChildProcess {
    const worker = newProcess()
    worker.on('message', (result: JobResult) => {
      const task = this.taken(worker)
      if (result.memory > usualMemory) {
        this.lose(worker)
        this.keepReady()
      } else this.rest(worker)
      if (task) settle(task, result)
      this.next()
    })
    worker.on('error', (error) => log.error('a worker failed', error))
    worker.on('exit', (code, signal) => {
      if (this.isClosed) return
      const task = this.busy.get(worker)
      if (task) log.error(`the job "${task.name}" ended its worker with ${code ?? signal}`)
      this.lose(worker, tooLong())
    })
    return worker
  }

  private rest(worker: ChildProcess): void {
    const end = () => {
      if (this.idle.size > 1) this.lose(worker)
    }
    this.idle.set(worker, setTimeout(end, longestRest).unref())
  }

  private taken(worker: ChildProcess): Task | undefined {
    const task = this.busy.get(worker)
    this.busy.delete(worker)
    clearTimeout(task?.slow)
    clearTimeout(task?.late)
    return task
  }

  private lose(worker: ChildProcess, reason?: Refusal): void {
    clearTimeout(this.idle.get(worker))
    this.idle.delete(worker)
    worker.kill('SIGKILL')
    const task = this.taken(worker)
    if (task) this.keepReady()
    task?.reject(reason)
    this.next()
  }

  async close(): Promise<void> {
    this.isClosed = true
    this.waiting.clear()
    const workers = [...this.idle.keys(), ...this.busy.keys()]
    for (const rest of this.idle.values()) clearTimeout(rest)
    for (const worker of this.busy.keys()) this.taken(worker)?.reject(restarting())
    await Promise.all(
      workers.map((worker) => {
        const gone = new Promise((resolve) => worker.once('exit', resolve))
        worker.kill('SIGKILL')
        return gone
      }),
    )
  }
}

function settle(task: Task, result: JobResult): void {
  if ('answer' in result) task.resolve(result.answer as never)
  else if (result.refusal) task.reject(new Refusal(result.refusal.code, result.refusal.sentence))
  else task.reject(result.error)
}
