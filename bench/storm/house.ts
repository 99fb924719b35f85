import type { IncomingMessage } from 'node:http'
import Database from 'better-sqlite3'
import type { WebSocket } from 'ws'
import type { Document } from '#domain/document'
import { type MergeDecision, type MergeResolution, type MergeVersions, threeWayMergeOps } from '#domain/merge'
import { type Batches, type ParagraphOp, transformBatches } from '#domain/operations'
import { decode, encode, type Id, type Version } from '#protocol'
import { keepForRecovery } from '#server/accounts/recoveries'
import { Sessions } from '#server/accounts/sessions'
import { CallTable } from '#server/call'
import { copyCalls } from '#server/calls/copies'
import { mergeCalls } from '#server/calls/merging'
import { sharingCalls } from '#server/calls/sharing'
import { syncCalls, syncQueries } from '#server/calls/sync'
import { Context, type Services } from '#server/context'
import { Refusal } from '#server/refusal'
import { Farewells } from '#server/scripts/farewells'
import { createScript } from '#server/scripts/scripts'
import { filed } from '#server/scripts/snapshots'
import { Connections } from '#server/socket/connections'
import { serve } from '#server/socket/server'
import { migrate } from '#server/store/opening'
import { Store } from '#server/store/store'
import { beginNumbers } from '#server/store/version-numbers'
import { DraftLogs } from '#server/sync/draft-logs'
import { documentAt, documentIn, type StoredVersion } from '#server/sync/stored-version'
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
const calls = new CallTable([...syncCalls, ...sharingCalls, ...copyCalls, ...mergeCalls], syncQueries)

/** Made once: each case begins with these tables, and leaves nothing in them. */
let tables: Database.Database | undefined
function emptyTables(): Database.Database {
  if (!tables) {
    tables = new Database(':memory:')
    tables.pragma('foreign_keys = ON')
    migrate(tables, '')
    const [prepare, known] = [tables.prepare.bind(tables), new Map<string, Database.Statement>()]
    tables.prepare = ((sql: string) => {
      if (!known.has(sql)) known.set(sql, prepare(sql))
      return known.get(sql)!
    }) as typeof tables.prepare
  }
  return tables
}

interface MergeJob extends Pick<MergeVersions, 'mainChanges' | 'copyChanges'> {
  base: StoredVersion
  main: StoredVersion
  copy: StoredVersion
  decisions: readonly MergeDecision[]
  resolution: MergeResolution
}

/** What worker processes do for the server, which read in its file. */
const jobs: Readonly<Record<string, (params: never, read: (version: StoredVersion) => Document) => unknown>> = {
  follow: ({ since, ops }: { since: readonly string[]; ops: Batches }) =>
    transformBatches(
      since.flatMap((text) => decode(text) as Batches),
      ops,
    ),
  'file-copy': ({ version }: { version: StoredVersion }, read) => ({ first: filed(edition, read(version)) }),
  merge: ({ base, main, copy, decisions, resolution, ...changes }: MergeJob, read) => {
    const documents = { base: read(base), main: read(main), copy: read(copy) }
    return threeWayMergeOps({ ...documents, ...changes }, decisions, resolution)
  },
}

const timeOnDisk = 3

/** The server with its disk. It can be killed at any moment, and goes on from what it had stored. */
export class House {
  store!: Store
  draftId = ''
  services!: Services
  readonly #database = emptyTables()
  /** What was written up to here outlives a power failure. */
  #onDisk = 0
  #writes = 0
  #lines: Line[] = []
  #life = {}
  #isUp = false
  /** That workers are at. */
  #jobs = 0
  /** Whoever waits for an answer hears that there won't be one. */
  #waiting: (() => void)[] = []
  /** What it did that it never should. */
  readonly faults: string[] = []

  /** Who may no longer read, and the draft's last version that they may have heard of. */
  readonly out = new Map<Id, Version>()

  constructor(
    private readonly clock: Clock,
    /** How much it remembers of what was changed last; the rest it reads from its disk. */
    private readonly memory: number,
    private readonly jobTime: () => number,
  ) {
    this.#database.exec('BEGIN')
    this.start()
  }

  start(): void {
    if (this.#isUp) return
    this.#isUp = true
    const life = {}
    this.#life = life
    const { clock } = this
    const reachDisk = () => {
      const write = this.#mark()
      return new Promise<void>((resolve) => {
        clock.after(
          timeOnDisk,
          () => {
            this.#onDisk = write
            resolve()
          },
          life,
        )
      })
    }
    const store = new Store(this.#database, this.#database, reachDisk)
    this.store = store
    beginNumbers(this.#database)
    const connections = new Connections()
    const read = (version: StoredVersion) =>
      'file' in version ? documentAt(store, version.draftId, version.version) : documentIn(version)
    const workers = {
      run: (_asker: string, name: string, params: never) =>
        new Promise((resolve) => {
          const job = jobs[name]
          if (!job) throw new Error(`no job ${name}`)
          this.#jobs++
          const end = () => {
            this.#jobs--
            resolve(job(params, read))
          }
          clock.after(this.jobTime(), end, life)
        }),
    }
    const shared = {
      edition,
      store,
      drafts: new DraftLogs(store, this.memory),
      topics: new Topics(connections),
      workers: workers as unknown as Services['workers'],
    } as const
    const own: Partial<Services> = {
      ...shared,
      linkUrl: 'http://127.0.0.1',
      connections,
      sessions: new Sessions(store),
      pictures: { dataFolder: '/nowhere' } as Services['pictures'],
      mailer: { send: () => undefined } as unknown as Services['mailer'],
      freeSpace: { askForMessage: async () => undefined } as unknown as Services['freeSpace'],
      recoveryRoom: Number.POSITIVE_INFINITY,
      farewells: new Farewells(shared),
    }
    this.services = own as Services
  }

  /** Everything that it had only in its memory is gone. Pages are told that their lines have ended, unless the machine is dead. */
  kill(isTold = true): void {
    this.#isUp = false
    this.#jobs = 0
    this.clock.end(this.#life)
    for (const line of this.#lines) line.cut({ page: isTold, server: false })
    for (const giveUp of this.#waiting.splice(0)) giveUp()
  }

  #mark(): number {
    this.#database.exec(`SAVEPOINT write${++this.#writes}`)
    return this.#writes
  }

  /** The server's machine goes off: what was on its way to the disk is gone, too. */
  loseDisk(): void {
    this.kill(false)
    this.#database.exec(`ROLLBACK TO write${this.#onDisk}`)
    for (const accountId of this.out.keys())
      if (this.store.first('memberships', 'accountId = ? AND removedAt IS NULL', accountId)) this.out.delete(accountId)
  }

  /** Something is still on its way from a page or to one, or in the making. */
  get isBusy(): boolean {
    return this.#jobs > 0 || this.#lines.some((line) => line.isBusy)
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
    const settled = store.atomically(() => {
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
    this.#onDisk = this.#mark()
    return settled
  }

  connect(page: object, { accountId }: Writer, weather: Weather): Line {
    if (!this.#isUp) throw new Error('no server')
    const watch = (frame: string) => {
      const last = this.out.get(accountId)
      if (last === undefined || !frame.includes('remote-ops-message')) return
      const { push } = decode(frame) as { push: [string, { newBaseId: Version }] }
      if (push[1].newBaseId > last) this.faults.push(`${accountId} has lost the right and hears what is written`)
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

  #contextOf({ token }: Writer): Context {
    const { services } = this
    return new Context(services, services.sessions.visitor(token), { address: '', url: 'http://127.0.0.1' })
  }

  /** The first one takes the right from another. */
  async revoke(owner: Writer, { accountId }: Writer): Promise<void> {
    await this.clock.act(this.#life, () => {
      void calls.perform(this.#contextOf(owner), 'revoke-membership', { membershipId: accountId })
      this.out.set(accountId, this.services.drafts.version(this.draftId))
    })
  }

  /** A copy of the script, for everybody. */
  async copy(writer: Writer): Promise<void> {
    const people = { invitees: [], everyone: true, leaveMyselfOut: false }
    const asked = { name: 'Try', includeComments: false, markChanges: false, boardView: false, ...people }
    await this.#perform(writer, 'create-branch-copy', { ...asked, draftId: this.draftId })
  }

  /** The latest copy that hasn't come home. */
  get copyId(): Id | undefined {
    return this.store.first('drafts', 'branchVersion IS NOT NULL AND mergedAt IS NULL ORDER BY createdAt DESC')?.id
  }

  async writeInCopy(writer: Writer, copyId: Id, edit: (document: Document) => readonly ParagraphOp[]): Promise<void> {
    const { drafts } = this.services
    const ops = edit(drafts.document(copyId))
    const topic = ['drafts', copyId]
    if (ops.length > 0) await this.#perform(writer, 'apply-ops', { topic, ops, baseId: drafts.version(copyId) })
  }

  /** It comes home while others write on. */
  async merge(writer: Writer, copyId: Id, resolution: MergeResolution): Promise<void> {
    const { drafts } = this.services
    const versions = { mainChangeId: drafts.version(this.draftId), copyChangeId: drafts.version(copyId) }
    const topic = ['drafts', this.draftId]
    await this.#perform(writer, 'merge-apply', { topic, mergeId: copyId, ...versions, resolution })
  }

  /** Whoever lost the right, or came after another one, is refused. */
  #perform(writer: Writer, name: string, params: object): Promise<void> {
    return this.clock.act(this.#life, () => {
      const refused = (error: unknown) => {
        if (!(error instanceof Refusal))
          this.faults.push(`${name} fails: ${error instanceof Error ? error.stack : error}`)
      }
      void (async () => calls.perform(this.#contextOf(writer), name, params))().catch(refused)
    })
  }

  /** What pages ask by themselves, and not over their socket. What follows from the answer happens on the page. */
  ask(page: object, writer: Writer, path: string, text: string): Promise<Response> {
    return new Promise((resolve, reject) => {
      const hear = (say: () => void) => this.clock.after(5, say, page)
      this.#waiting.push(() => hear(() => reject(new TypeError('no answer'))))
      void this.clock.after(
        5,
        () => this.#answer(writer, path, text).then((answer) => hear(() => resolve(answer))),
        this.#life,
      )
    })
  }

  async #answer(writer: Writer, path: string, text: string): Promise<Response> {
    const answer = (body: object, status = 200) => new Response(encode(body), { status })
    try {
      const asked = decode(text) as { request?: [string, object?]; query?: unknown; reason: string; wips: object[] }
      const context = this.#contextOf(writer)
      if (path === '/wips') {
        const kept = asked.wips.map((wip) =>
          keepForRecovery(this.services, writer.accountId, asked.reason, Buffer.from(encode(wip))),
        )
        await this.store.onDisk()
        return answer({ references: Object.fromEntries(kept.map((reference) => [reference, reference])) })
      }
      if (path !== '/data') throw new Refusal('not-found')
      if (asked.query) return answer(await calls.read(context, asked.query))
      return answer(await calls.perform(context, asked.request?.[0], asked.request?.[1] ?? {}))
    } catch (error) {
      return error instanceof Refusal ? answer(error.body, error.status) : answer({ code: 'fault' }, 500)
    }
  }

  /** Everything that pages could not bring into the draft, and handed over as it was. */
  get recoveries(): string {
    return this.store
      .stored('recoveries', ['data'], '1')
      .map(({ data }) => data)
      .join()
  }

  get document(): Document {
    return this.services.drafts.document(this.draftId)
  }
}
