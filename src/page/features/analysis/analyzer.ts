import { type AppEvent, type System, takeStartedWorker } from '#page/core'
import type { WorkerMessage } from '#protocol'
import { DocumentFeed } from './document-feed'
import { WorkerClient } from './worker-client'

export const createWorker = () =>
  new Worker(new URL('../../../worker/analyzer.ts', import.meta.url), { type: 'module', name: 'analyzer' })

/** The analysis worker as the page knows it: a copy of the open document that can be asked. */
export class Analyzer {
  readonly client: WorkerClient
  readonly feed: DocumentFeed

  constructor(system: System, create: () => Worker = () => takeStartedWorker() ?? createWorker()) {
    this.client = new WorkerClient({ create, receive: (answer) => system.dispatch(answer as AppEvent) })
    this.feed = new DocumentFeed(system, (message) => this.client.post(message))
  }

  ask(message: WorkerMessage): void {
    this.feed.flush()
    this.client.post(message)
  }
}
