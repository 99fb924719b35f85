import type { Document, Paragraph } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import type { AppDb, System } from '#page/core'
import type { WorkerMessage } from '#protocol'

/** So many are written down well within a frame. */
const paragraphsAtOnce = 200
/** How long a page that never rests may keep the worker waiting. */
const longestWait = 1000

/** A document in pieces that cost the page no more than a moment each. */
function* wholeDocument({ topic, appId, document }: AppDb): Generator<WorkerMessage> {
  yield ['analyzer/clean', { topic, edition: appId, document: document && { ...document, paragraphs: {} } }]
  if (!document) return
  const entries = Object.entries(document.paragraphs)
  for (let start = 0; start === 0 || start < entries.length; start += paragraphsAtOnce) {
    const paragraphs: Record<string, Paragraph> = Object.fromEntries(entries.slice(start, start + paragraphsAtOnce))
    yield ['analyzer/paragraphs', { paragraphs, last: start + paragraphsAtOnce >= entries.length }]
  }
}

function whenIdle(run: (mayGoOn: () => boolean) => void): void {
  if (typeof requestIdleCallback === 'function')
    requestIdleCallback((deadline) => run(() => deadline.timeRemaining() > 4), { timeout: longestWait })
  else setTimeout(() => run(() => false), 50)
}

/**
 * Keeps the worker's copy of the open document in step. Nothing is written down or sent while a key press is on its way:
 * all that waits until the page rests, or until somebody asks the worker something.
 */
export class DocumentFeed {
  /** What the worker has once everything that waits has been sent. */
  #told: Document | undefined
  #opening: Generator<WorkerMessage> | undefined
  #changes: WorkerMessage[] = []
  #isScheduled = false

  constructor(
    private readonly system: System,
    private readonly post: (message: WorkerMessage) => void,
  ) {}

  documentChanged(ops: readonly ParagraphOp[], before: AppDb): void {
    if (before.document !== this.#told) return
    this.#told = this.system.db.document
    this.#changes.push([ops.some(([, { remote }]) => remote) ? 'remote-ops' : 'local-ops', { ops }])
    this.#sendSoon()
  }

  /** A document that is another one for any other reason than operations is told from the beginning. */
  follow(): void {
    if (this.system.db.document !== this.#told) this.tellAll()
  }

  tellAll(): void {
    const { db } = this.system
    this.#told = db.document
    this.#opening = wholeDocument(db)
    this.#changes = []
    this.#sendSoon()
  }

  /** Sends what waits, so that the answer to the next question is about the document as it is now. */
  flush(): void {
    while (this.#sendNext());
  }

  #sendNext(): boolean {
    const { value } = this.#opening?.next() ?? {}
    if (!value) this.#opening = undefined
    const message = value ?? this.#changes.shift()
    if (message) this.post(message)
    return message !== undefined
  }

  #sendSoon(): void {
    if (this.#isScheduled) return
    this.#isScheduled = true
    whenIdle((mayGoOn) => {
      this.#isScheduled = false
      do if (!this.#sendNext()) return
      while (mayGoOn())
      this.#sendSoon()
    })
  }
}
