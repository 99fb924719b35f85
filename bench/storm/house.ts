import type { IncomingMessage } from 'node:http'
import Database from 'better-sqlite3'
import type { WebSocket } from 'ws'
import type { Document } from '#domain/document'
import { type Batches, transformBatches } from '#domain/operations'
import { decode, type ErrorBody, encode, type Id } from '#protocol'
import { mayOpenDraft } from '#server/access'
import { Sessions } from '#server/accounts/sessions'
import { CallTable } from '#server/call'
import { sharingCalls } from '#server/calls/sharing'
import { syncCalls, syncQueries } from '#server/calls/sync'
import { Context, type Services } from '#server/context'
import { Refusal } from '#server/refusal'
import { Farewells } from '#server/scripts/farewells'
import { createScript } from '#server/scripts/scripts'
import { Connections } from '#server/socket/connections'
import { serve } from '#server/socket/server'
import { migrate } from '#server/store/opening'
import { Store } from '#server/store/store'
import { beginNumbers } from '#server/store/version-numbers'
import { DraftLogs } from '#server/sync/draft-logs'
import { Topics } from '#server/sync/topics'
import type { Clock } from './clock'
import { Line, type Weather } from './line'

/** Somebody who writes. The same one may have several machines. */
export interface Writer {
  accountId: Id
  token: string
  csrfToken: string
}

const edition = 'velmorapro'
const calls = new CallTable([...syncCalls, ...sharingCalls], syncQueries)

/** Made once: each case begins with these tables, and leaves nothing in them. */
let tables: Database.Database | undefined
function emptyTables(): Database.Database {
  if (!tables) {
    tables = new Database(':memory:')
    tables.pragma('foreign_keys = ON')
    migrate(tables, '')
  }
  return tables
}

const timeOnDisk = 3
const jobTime = 40

/** The server with its disk. It can be killed at any moment, and goes on from what it had stored. */
export class House {
  store!: Store
  draftId = ''
  services!: Services
  readonly #database = emptyTables()
  #lines: Line[] = []
  #life = {}
  #isUp = false
  /** What it did that it never should. */
  readonly faults: string[] = []

  constructor(private readonly clock: Clock) {
    this.#database.exec('BEGIN')
    this.start()
  }

  start(): void {
    if (this.#isUp) return
    this.#isUp = true
    this.#life = {}
    const { clock } = this
    const reachDisk = () => new Promise<void>((resolve) => void clock.after(timeOnDisk, resolve, this.#life))
    const store = new Store(this.#database, this.#database, reachDisk)
    this.store = store
    beginNumbers(this.#database)
    const connections = new Connections()
    const workers = {
      run: (_asker: string, name: string, params: { since: readonly string[]; ops: Batches }) =>
        new Promise((resolve, reject) => {
          if (name !== 'follow') reject(new Error(`no job ${name}`))
          const since = params.since.flatMap((text) => decode(text) as Batches)
          clock.after(jobTime, () => resolve(transformBatches(since, params.ops)))
        }),
    }
    const shared = {
      edition,
      store,
      drafts: new DraftLogs(store),
      topics: new Topics(connections),
      workers: workers as unknown as Services['workers'],
    } as const
    const own: Partial<Services> = {
      ...shared,
      linkUrl: 'http://127.0.0.1',
      connections,
      sessions: new Sessions(store),
      farewells: new Farewells(shared),
    }
    this.services = own as Services
  }

  /** Everything that it had only in its memory is gone. Pages are told that their lines have ended, unless the machine is dead. */
  kill(isTold = true): void {
    this.#isUp = false
    this.clock.end(this.#life)
    for (const line of this.#lines.splice(0)) line.cut({ page: isTold, server: false })
  }

  get isUp(): boolean {
    return this.#isUp
  }

  /** Whose turn it is when the server does something. */
  get life(): object {
    return this.#life
  }

  /** Gives the tables back as they were. */
  close(): void {
    this.kill()
    this.#database.exec('ROLLBACK')
  }

  /** People who write in one script. */
  settle(count: number, document: Document): Writer[] {
    const { store, services } = this
    return store.atomically(() => {
      const writers = Array.from({ length: count }, (_, index): Writer => {
        const id = `00000000-0000-4000-9000-00000000000${index}`
        store.insert('accounts', {
          id,
          email: `${index}@example.com`,
          createdAt: this.clock.now,
          settings: {},
          info: {},
        })
        return { accountId: id, ...services.sessions.open(id, 3650) }
      })
      const owner = store.find('accounts', writers[0]!.accountId)!
      const { draftId, scriptId } = createScript(services, owner, { edition, meta: { title: 'Film' }, document })
      this.draftId = draftId
      for (const { accountId } of writers.slice(1))
        store.insert('memberships', { id: accountId, accountId, role: 'author', scriptId, createdAt: this.clock.now })
      return writers
    })
  }

  connect(page: object, { accountId }: Writer, weather: Weather): Line {
    if (!this.#isUp) throw new Error('no server')
    const watch = (frame: string) => {
      if (frame.includes('remote-ops-message') && !mayOpenDraft(this.store, accountId, this.draftId))
        this.faults.push('somebody without a right hears what is written')
    }
    const line = new Line(this.clock, page, this.#life, weather, watch)
    this.#lines.push(line)
    const request = { headers: { host: '127.0.0.1' }, socket: { remoteAddress: '127.0.0.1' } }
    const surroundings = { services: this.services, calls, entrance: {}, underWay: new Set<Promise<void>>() }
    this.clock.after(
      0,
      () => {
        serve(surroundings, line.server as unknown as WebSocket, request as unknown as IncomingMessage)
        line.open()
      },
      this.#life,
    )
    return line
  }

  /** What pages ask by themselves, and not over their socket. */
  async answer({ token }: Writer, path: string, text: string): Promise<{ status: number; text: string }> {
    const { services } = this
    const context = new Context(services, services.sessions.visitor(token), { address: '', url: 'http://127.0.0.1' })
    try {
      const { request, query } = decode(text) as { request?: [string, object?]; query?: unknown }
      if (path !== '/data') throw new Refusal('not-found')
      const answer = query ? calls.read(context, query) : calls.perform(context, request?.[0], request?.[1] ?? {})
      return { status: 200, text: encode(await answer) }
    } catch (error) {
      const { status, body }: { status: number; body: ErrorBody } =
        error instanceof Refusal ? error : { status: 500, body: { code: 'fault' } }
      return { status, text: encode(body) }
    }
  }

  get document(): Document {
    return this.services.drafts.document(this.draftId)
  }
}
