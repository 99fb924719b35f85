/*
 * Answers each message from the parent thread with a result, so that a job's failure travels back
 * as data and the thread can take the next job.
 */
import { parentPort } from 'node:worker_threads'
import type { ErrorCode } from '#protocol'
import { Refusal, type Sentence } from '../refusal'
import { type Jobs, jobs } from './jobs'

export type JobResult =
  { answer: unknown } | { refusal?: { code: ErrorCode; sentence?: Sentence | undefined }; error?: unknown }

async function done({ name, params }: { name: keyof Jobs; params: never }): Promise<JobResult> {
  try {
    return { answer: await jobs[name](params) }
  } catch (error) {
    // Posting an error doesn't keep its class, so a refusal goes over as plain fields, from which
    // `settle` makes a new one.
    if (!(error instanceof Refusal)) return { error }
    return { refusal: { code: error.code, sentence: error.body.phrase ?? error.body.message } }
  }
}

/** Runs in a thread of its own and does one job after the other. */
export function serveJobs(): void {
  parentPort!.on('message', async (job) => parentPort!.postMessage(await done(job)))
}
