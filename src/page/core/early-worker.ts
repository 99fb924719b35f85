import { workerReady } from '#protocol'

declare global {
  interface Window {
    /** Set by a host page that wants the analysis worker to run before the application does. */
    __vmAnalyzerStartup?: boolean
    /** That worker, with what it said before the application listened. */
    __vmAnalyzer?: { worker: Worker; messages: unknown[] }
  }
}

const attempts = 3
const longestStart = 30_000

/** One try; ends with why it failed, or with nothing. */
const tryToStart = (create: () => Worker) =>
  new Promise<string | undefined>((resolve) => {
    let worker: Worker
    try {
      worker = create()
    } catch {
      return resolve('creation')
    }
    const messages: unknown[] = []
    const end = (reason: string) => {
      worker.terminate()
      resolve(reason)
    }
    const impatience = setTimeout(() => end('timeout'), longestStart)
    worker.onerror = ({ message }) => end(message || 'network')
    worker.onmessage = ({ data }) => {
      messages.push(data)
      if (data !== workerReady) return
      clearTimeout(impatience)
      window.__vmAnalyzer = { worker, messages }
      resolve(undefined)
    }
  })

/** Starts the worker where the host page asks for it, and keeps the application waiting until it is ready. */
export async function startWorkerFirst(create: () => Worker): Promise<void> {
  if (!window.__vmAnalyzerStartup) return
  for (let attempt = 1; ; attempt++) {
    const reason = await tryToStart(create)
    if (reason === undefined) return
    if (attempt === attempts) {
      const error = new Error(`Could not load startup prerequisite: analyzer (${reason})`)
      throw Object.assign(error, { name: 'StartupPrerequisiteError' })
    }
    await new Promise((resolve) => setTimeout(resolve, 1000 * attempt))
  }
}

/** The worker that runs already, if there is one. Whoever takes it hears all that it has said so far. */
export function takeStartedWorker(): Worker | undefined {
  const { worker, messages } = window.__vmAnalyzer ?? {}
  window.__vmAnalyzer = undefined
  // By then the new owner listens.
  queueMicrotask(() => {
    for (const data of messages ?? []) worker?.dispatchEvent(new MessageEvent('message', { data }))
  })
  return worker
}
