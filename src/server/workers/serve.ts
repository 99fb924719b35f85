import { writeFileSync } from 'node:fs'
import { Worker } from 'node:worker_threads'
import type { ErrorCode } from '#protocol'
import { Refusal, type Sentence } from '../refusal'
import { type Jobs, jobs } from './jobs'

export type JobResult = (
  | { answer: unknown }
  | { refusal?: { code: ErrorCode; sentence?: Sentence }; error?: unknown }
) & {
  /** Bytes that the process takes. */
  memory: number
}

async function done({ name, params }: { name: keyof Jobs; params: never }) {
  try {
    return { answer: await jobs[name](params) }
  } catch (error) {
    if (!(error instanceof Refusal)) return { error }
    return { refusal: { code: error.code, sentence: error.body.phrase ?? error.body.message } }
  }
}

/** What a file unpacks to lies outside of the memory that Node limits: a few megabytes can become any number. */
const mostMemory = 1_500_000_000

/** A thread of its own, since a job may leave this one no moment. It also sees when the server is gone. */
const guard = `
  const { ppid } = process
  setInterval(() => {
    if (process.ppid !== ppid || process.memoryUsage.rss() > ${mostMemory}) process.kill(process.pid, 'SIGKILL')
  }, 200)
`

/** Where the whole machine runs out of memory, Linux ends these first, and never the server. */
function giveWay(): void {
  try {
    writeFileSync('/proc/self/oom_score_adj', '900')
  } catch {
    // Other systems choose by themselves.
  }
}

/** Does one job of the server after the other, until that goes away. */
export function serveJobs(): void {
  giveWay()
  new Worker(guard, { eval: true }).unref()
  // Whoever stops the server from its console asks these, too, but it may still need them.
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => undefined)
  process.on('disconnect', () => process.exit())
  process.on('message', async (job: Parameters<typeof done>[0]) =>
    process.send!({ ...(await done(job)), memory: process.memoryUsage.rss() } satisfies JobResult),
  )
}
