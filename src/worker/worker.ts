import { decode, encode, type WorkerAnswer, type WorkerMessage, type WorkerMessages, workerReady } from '#protocol'
import { documentCopy } from './document-copy'
import { layout } from './layout'
import { notes } from './notes'
import { reImportFile } from './re-import'
import { search } from './search'
import { stripOrder } from './strip-order'

/** As much of a worker's global scope as its work needs. */
export interface WorkerScope {
  postMessage: (text: string) => void
  onmessage: ((event: MessageEvent<string>) => unknown) | null
  onerror: OnErrorEventHandler
  onunhandledrejection: ((event: PromiseRejectionEvent) => unknown) | null
}

export type Tell = (answer: WorkerAnswer) => void

/** What is done with each message. */
export type Jobs<K extends keyof WorkerMessages = keyof WorkerMessages> = {
  [P in K]: (params: WorkerMessages[P]) => void
}

const abilities = (scope: object) => ({ canvas: 'OffscreenCanvas' in scope, fontFaces: 'FontFace' in scope })

/** Does beside the page what would hold up a key press in it. */
export function startWorker(scope: WorkerScope): void {
  const tell: Tell = (answer) => scope.postMessage(encode(answer))
  const copy = documentCopy(tell, () => jobs['analyzer.notes/refs']({}))
  const jobs: Jobs = {
    ...copy.jobs,
    ...layout(copy.current, tell),
    ...search(copy.current, tell),
    ...notes(copy.current, tell),
    ...reImportFile(copy.current, tell),
    ...stripOrder(copy.current, tell),
  }

  scope.onerror = (event, file, line, column, error) => {
    const message = error?.message ?? String(event)
    tell(['worker-error', { message, name: error?.name, stack: error?.stack, file, line, column }])
    return true
  }
  scope.onunhandledrejection = (event) => {
    event.preventDefault()
    const { message = String(event.reason), name, stack } = (event.reason ?? {}) as Partial<Error>
    tell(['worker-error', { message, name, stack }])
  }
  scope.onmessage = ({ data }) => {
    const [kind, params] = decode(data) as WorkerMessage
    const job = jobs[kind] as (params: WorkerMessages[typeof kind]) => void
    job(params)
  }
  scope.postMessage(workerReady)
  tell(['worker-started', { worker: abilities(scope) }])
}
