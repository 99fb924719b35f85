import { openDB } from 'idb'
import type { Id, Time } from '#domain/ids'
import type { Path } from '#domain/paths'
import { logger, type Topic } from '#page/core'
import { decode, encode } from '#protocol'
import { LastWords, type Leftover } from './last-words'
import {
  addStep,
  type Connection,
  dropRestingRecords,
  dropRestingWork,
  dropWork,
  type FoundWork,
  isResting,
  type NextStep,
  printKey,
  readAllWork,
  readCopy,
  readKey,
  readWork,
  type StoredWork,
  type Stores,
  type Write,
  writeWork,
} from './work-store'

const log = logger('local-db')

export type { FoundWork, StoredWork } from './work-store'
export type CacheEntries = readonly (readonly [path: Path, value: unknown])[]

type StoreName = 'ops-buffers' | 'state-cache' | 'wip'

/** What the local database can be asked for: parameters and answer. */
export interface LocalDbQueries {
  /** Replaces the topic's record; the steps that came after the old one go with it. */
  'db/init-wip': { params: StoredWork; value: undefined }
  /** Succeeds when all earlier steps of the same record are stored, too: one behind a gap is worth nothing. */
  'db/add-wip': { params: NextStep; value: undefined }
  /** Their words go another way, so nobody may go on from these records, even if the disk can't let them go. */
  'db/void-wips': { params: { writeIds: readonly Id[] }; value: undefined }
  /** `keepUnsent`: only a record that the server has every word of goes. */
  'db/reset-wip': { params: { topic: Topic; keepUnsent?: true }; value: undefined }
  'db/read-wip': { params: { topic: Topic }; value: FoundWork | undefined }
  /** Of all drafts in which something is unsent. */
  'db/read-all-wips': { params: object; value: readonly FoundWork[] }
  /** Nothing as value removes the entry. */
  'db/set-cache': { params: { entries: CacheEntries }; value: undefined }
  'db/read-cache': { params: { path: Path }; value: unknown }
  /** All that is kept of these branches of the state. */
  'db/hydrate-cache': { params: { branches: readonly string[] }; value: CacheEntries }
  /** The keys of a store. */
  'db/list': { params: { store: StoreName }; value: readonly (Path | number)[] }
  /** `verify` takes everything back unless the stores are empty afterwards. */
  'db/clear': { params: { keepWip?: boolean; verify?: boolean }; value: undefined }
}

export type LocalDbQuery = {
  [Kind in keyof LocalDbQueries]: readonly [kind: Kind, params: LocalDbQueries[Kind]['params']]
}[keyof LocalDbQueries]

/** Async also where a browser refuses its database by throwing. */
const connect = async (name: string, terminated: () => void): Promise<Connection> =>
  openDB<Stores>(name, 2, {
    upgrade(db, oldVersion) {
      if (oldVersion < 1) {
        db.createObjectStore('ops-buffers', { keyPath: 'id', autoIncrement: true }).createIndex('topic', 'topic')
        db.createObjectStore('state-cache')
      }
      if (oldVersion < 2) db.createObjectStore('wip')
    },
    blocking: (_current, _blocked, event) => (event.target as IDBDatabase).close(),
    terminated,
  })

/** Everything that can fail for its content is made into text before the database is touched. */
type Run = (db: Connection, lastWords: LastWords) => Promise<unknown>

type OtherKind = Exclude<keyof LocalDbQueries, 'db/init-wip' | 'db/add-wip' | 'db/set-cache'>

const queries: { [Kind in OtherKind]: (params: LocalDbQueries[Kind]['params']) => Run } = {
  'db/void-wips':
    ({ writeIds }) =>
    async (_db, lastWords) =>
      lastWords.makeVoid(writeIds),
  'db/reset-wip': ({ topic, keepUnsent }) => (keepUnsent ? dropRestingWork(topic) : dropWork(topic)),
  'db/read-wip': ({ topic }) => readWork(topic),
  'db/read-all-wips': () => readAllWork,
  'db/read-cache':
    ({ path }) =>
    async (db) => {
      const text = await db.get('state-cache', printKey(path))
      return text === undefined ? undefined : decode(text)
    },
  'db/hydrate-cache':
    ({ branches }) =>
    async (db) => {
      const { store } = db.transaction('state-cache')
      const found = branches.map(async (branch) => {
        const start = `${printKey([branch]).slice(0, -1)},`
        const range = IDBKeyRange.bound(start, `${start}\uffff`)
        const [keys, texts] = await Promise.all([store.getAllKeys(range), store.getAll(range)])
        return keys.map((key, index) => [readKey(key), decode(texts[index]!)])
      })
      return (await Promise.all(found)).flat()
    },
  'db/list':
    ({ store }) =>
    async (db) =>
      (await db.getAllKeys(store)).map((key) => (typeof key === 'string' ? readKey(key) : key)),
  'db/clear':
    ({ keepWip, verify }) =>
    async (db, lastWords) => {
      if (keepWip) await dropRestingRecords(db, lastWords)
      else lastWords.forget('')
      const names: StoreName[] = keepWip ? ['state-cache'] : ['state-cache', 'wip', 'ops-buffers']
      const transaction = db.transaction(names, 'readwrite')
      const left = await Promise.all(
        names.map(async (name) => {
          await transaction.objectStore(name).clear()
          return verify ? transaction.objectStore(name).count() : 0
        }),
      )
      if (left.some((count) => count > 0)) transaction.abort()
      await transaction.done
    },
}

const tries = 5
const firstPause = 8
const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))

/** Some databases neither open nor fail; whoever asks them must not wait for ever. */
const longestOpening = 5_000

function inTime(opening: Promise<Connection>): Promise<Connection> {
  return new Promise((resolve, reject) => {
    const giveUp = () => {
      reject(new Error('db--not-open'))
      opening.then((late) => late.close()).catch(() => undefined)
    }
    const timer = setTimeout(giveUp, longestOpening)
    opening.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}

/** Copies can be fetched again; on a full disk they make room for words that nobody else has. */
async function makeRoom(db: Connection, error: unknown) {
  if (error instanceof DOMException && error.name === 'QuotaExceededError') await db.clear('state-cache')
}

export interface LocalDbListener {
  opened: () => void
  /** The connection is gone, or could not be made. */
  down: (message: string, query?: LocalDbQuery[0]) => void
}

/** What follows a record: the place of its next step, and whether all earlier ones are stored. */
interface Journal {
  place: number
  /** When this page began with it. */
  since: Time
  stored: Promise<unknown>
  recordStored: Promise<unknown>
  /** A record that rests has no copy yet, and isn't stored either. */
  record?: Leftover
}

/** Behind what is stored. */
const begun = (place: number, since: Time): Journal => ({
  place,
  since,
  stored: Promise.resolve(),
  recordStored: Promise.resolve(),
})

/**
 * What must survive a closed or crashed window: unsent work, and copies of what the server sent. One database for all
 * windows of the origin. A query either did what it says or fails.
 */
export class LocalDb {
  #connection: Promise<Connection> | undefined
  readonly #running = new Set<Promise<unknown>>()
  readonly #lastWords: LastWords
  readonly #journals = new Map<Id, Journal>()
  /** The record of each topic that counts; nothing once it was dropped. */
  readonly #current = new Map<string, Id | undefined>()
  /** Of the cache's keys that are being written: what was asked last. */
  readonly #newestEntries = new Map<string, CacheEntries>()

  constructor(
    private readonly listener: LocalDbListener,
    private readonly name = 'VelmoraProDB',
    storage: Storage | undefined = globalThis.localStorage,
  ) {
    this.#lastWords = new LastWords(storage)
  }

  async open(): Promise<void> {
    this.#connection = inTime(connect(this.name, () => this.#lost('The database connection was closed.')))
    try {
      await this.#connection
      this.listener.opened()
    } catch (error) {
      this.#lost(messageOf(error))
    }
  }

  /** Ends when all is stored that was to be stored until now. */
  idle(): Promise<unknown> {
    return Promise.allSettled(this.#running)
  }

  async close(): Promise<void> {
    const connection = this.#connection
    this.#connection = undefined
    await this.idle()
    ;(await connection?.catch(() => undefined))?.close()
  }

  /** Queries take effect in the order in which they are asked; nobody waits for an earlier one to end. */
  run<Kind extends keyof LocalDbQueries>(
    kind: Kind,
    params: LocalDbQueries[Kind]['params'],
  ): Promise<LocalDbQueries[Kind]['value']> {
    const running = this.#perform(kind, params) as Promise<LocalDbQueries[Kind]['value']>
    this.#running.add(running)
    const ended = () => void this.#running.delete(running)
    running.then(ended, ended)
    return running
  }

  async #perform<Kind extends keyof LocalDbQueries>(kind: Kind, params: LocalDbQueries[Kind]['params']) {
    try {
      if (kind === 'db/add-wip') return await this.#addStep(params as NextStep)
      if (kind === 'db/init-wip') return await this.#writeRecord(params as StoredWork)
      if (kind === 'db/set-cache') return await this.#setCache(params as LocalDbQueries['db/set-cache']['params'])
      if (kind === 'db/clear') this.#newestEntries.clear()
      if (kind === 'db/reset-wip') this.#forget(params as LocalDbQueries['db/reset-wip']['params'])
      const ask = queries[kind as OtherKind] as (params: LocalDbQueries[Kind]['params']) => Run
      if (kind === 'db/read-wip') return await this.#read(params as { topic: Topic }, ask(params))
      return await this.#tryOften(ask(params), kind)
    } catch (error) {
      log.warn(`${kind} failed`, error)
      throw error
    }
  }

  /** Between two tries the page may be gone, too. */
  #write({ copy, put }: Write, kind: LocalDbQuery[0]): Promise<unknown> {
    return this.#lastWords.keep(copy, () => this.#tryOften(put, kind))
  }

  #forget({ topic, keepUnsent }: LocalDbQueries['db/reset-wip']['params']): void {
    if (!keepUnsent) this.#current.set(printKey(topic), undefined)
  }

  /** A try that comes late brings nothing back that was replaced or dropped meanwhile. */
  #whileCurrent({ topic, writeId }: Pick<StoredWork, 'topic' | 'writeId'>, { copy, put }: Write): Write {
    const key = printKey(topic)
    const isOld = () => this.#current.has(key) && this.#current.get(key) !== writeId
    return { copy, put: async (db, lastWords) => isOld() || put(db, lastWords) }
  }

  async #writeRecord(work: StoredWork): Promise<void> {
    this.#current.set(printKey(work.topic), work.writeId)
    const write = this.#whileCurrent(work, writeWork(work))
    const rests = isResting(work)
    const stored = rests ? this.#tryOften(write.put, 'db/init-wip') : this.#write(write, 'db/init-wip')
    const journal: Journal = {
      ...begun(0, Date.now()),
      stored,
      recordStored: stored,
      record: rests ? write.copy : undefined,
    }
    this.#journals.set(work.writeId, journal)
    await stored.finally(() => {
      journal.record = undefined
    })
  }

  async #addStep(step: NextStep): Promise<void> {
    const journal = this.#journals.get(step.writeId) ?? begun(0, Date.now())
    const { place, since, stored: earlier, recordStored, record } = journal
    // Should the page go before the record is stored, this would be a step behind nothing.
    if (record) this.#lastWords.keep(record, () => earlier).catch(() => undefined)
    const write = this.#whileCurrent(step, addStep(step, { place, since }))
    // Then the page sends it.
    recordStored.catch(() => this.#lastWords.forget(write.copy.id))
    const added = this.#write(write, 'db/add-wip').then((hasRecord) => {
      if (!hasRecord) throw new Error('db--no-record')
    })
    const stored = Promise.all([earlier, added])
    this.#journals.set(step.writeId, { place: place + 1, since, stored, recordStored })
    await stored
  }

  /** A try that comes late brings no entry back that was replaced or removed meanwhile. */
  async #setCache({ entries }: LocalDbQueries['db/set-cache']['params']): Promise<void> {
    const texts = entries.map(
      ([path, value]) => [printKey(path), value === undefined ? undefined : encode(value)] as const,
    )
    for (const [key] of texts) this.#newestEntries.set(key, entries)
    const newest = () => texts.filter(([key]) => this.#newestEntries.get(key) === entries)
    const write = async (db: Connection) => {
      const { store, done } = db.transaction('state-cache', 'readwrite')
      const written = newest().map(([key, text]) => (text === undefined ? store.delete(key) : store.put(text, key)))
      await Promise.all([...written, done])
    }
    await this.#tryOften(write, 'db/set-cache').finally(() => {
      for (const [key] of newest()) this.#newestEntries.delete(key)
    })
  }

  async #read({ topic }: { topic: Topic }, read: Run): Promise<FoundWork | undefined> {
    const found = this.#tryOften(read, 'db/read-wip') as Promise<FoundWork | undefined>
    const work = await found.catch((error: unknown) => {
      const copy = readCopy(topic, this.#lastWords)
      if (!copy) throw error
      return copy
    })
    this.#current.delete(printKey(topic))
    if (work?.writeId !== undefined)
      // Later also where the machine's clock was put back.
      this.#journals.set(work.writeId, begun(work.buffered.length, Math.max(Date.now(), (work.since ?? 0) + 1)))
    return work
  }

  async #tryOften(run: Run, kind: LocalDbQuery[0]): Promise<unknown> {
    for (let attempt = 1; ; attempt++) {
      if (!this.#connection) throw new Error('db--not-open')
      const connection = await this.#connection
      try {
        return await run(connection, this.#lastWords)
      } catch (error) {
        if (attempt === tries) {
          this.#lost(messageOf(error), kind)
          throw error
        }
        await makeRoom(connection, error).catch(() => undefined)
        await pause(firstPause * 2 ** (attempt - 1))
      }
    }
  }

  #lost(message: string, kind?: LocalDbQuery[0]): void {
    const connection = this.#connection
    if (!connection) return
    this.#connection = undefined
    connection.then((db) => db.close()).catch(() => undefined)
    this.listener.down(message, kind)
  }
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))
