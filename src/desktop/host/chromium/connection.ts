/*
 * Sends numbered commands to the browser and matches its replies to the promises that wait for
 * them. Incoming bytes are gathered until a message is complete; one with an id settles its
 * promise, one without goes to the listener as an event. When the output closes or the input
 * fails, whatever still waits is rejected.
 */
import type { Readable, Writable } from 'node:stream'

export interface Message {
  method: string
  params: Record<string, unknown>
  sessionId?: string
}

interface Answer {
  resolve: (result: Record<string, unknown>) => void
  reject: (error: Error) => void
}

/** Nothing in this program went wrong, so nobody wants to read where it happened. */
class BrowserEnded extends Error {
  readonly expected = true
  constructor() {
    super('The browser has ended by itself. If it never showed a window, it may have found no display.')
  }
}

/** The pipe over which Chromium takes commands and tells what happens in it; a zero byte ends each message. */
export class Connection {
  readonly #waiting = new Map<number, Answer>()
  #last = 0
  #rest: Buffer[] = []

  constructor(
    private readonly input: Writable,
    output: Readable,
    private readonly heard: (message: Message) => void,
  ) {
    output.on('data', (chunk: Buffer) => this.#read(chunk))
    output.on('close', () => this.#end())
    input.on('error', () => this.#end())
  }

  send(method: string, params: object = {}, sessionId?: string): Promise<Record<string, unknown>> {
    const id = ++this.#last
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { resolve, reject })
      // JSON escapes a zero character inside a string, so the raw zero byte can only be the end of
      // the message.
      this.input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    })
  }

  #read(chunk: Buffer): void {
    let start = 0
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      // Bytes are joined before decoding, since a chunk may end within a character. If '{"id":1'
      // comes first and then '}', a zero byte and '{"id":2', the zero is found at 1, the text is
      // '{"id":1}', start becomes 2, and the remainder waits for another chunk.
      const text = Buffer.concat([...this.#rest.splice(0), chunk.subarray(start, end)]).toString()
      start = end + 1
      this.#take(JSON.parse(text) as Message & { id?: number; result: object; error?: { message: string } })
    }
    if (start < chunk.length) this.#rest.push(chunk.subarray(start))
  }

  #take({ id, result, error, ...message }: Message & { id?: number; result?: object; error?: { message: string } }) {
    if (id === undefined) {
      this.heard(message)
      return
    }
    const answer = this.#waiting.get(id)
    this.#waiting.delete(id)
    if (error) answer?.reject(new Error(error.message))
    else answer?.resolve(result as Record<string, unknown>)
  }

  #end(): void {
    // Close and error may both come; the second call finds the map empty.
    for (const { reject } of this.#waiting.values()) reject(new BrowserEnded())
    this.#waiting.clear()
  }
}
