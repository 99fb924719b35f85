import { type DBSchema, type IDBPDatabase, openDB } from 'idb'
import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { Batches, ParagraphOp } from '#domain/operations'
import type { Path } from '#domain/paths'
import { logger, type Topic } from '#page/core'
import { type Draft, decode, encode, type LocalWork, type SyncSession } from '#protocol'
import { LastWords } from './last-words'

const log = logger('local-db')

/** All that it takes to go on with a draft's unsent work after the page is gone. */
export interface StoredWork {
  topic: Topic
  /** Whose work it is: several accounts may use one browser. */
  accountId?: Id
  writeId: Id
  writes: LocalWork['writes']
  appVersion: string
  syncSession: SyncSession
  /** As it stood when the record was written. */
  draft: Partial<Draft> & { document?: Document }
}

/** A record with the batches that were stored after it; without a record only these are there. */
export interface FoundWork extends Partial<StoredWork> {
  topic: Topic
  /** Also at the end of the session's `pending`. */
  buffered: Batches
  /** What stands there instead of a record and batches that can be read. */
  unreadable?: readonly string[]
}

export type CacheEntries = readonly (readonly [path: Path, value: unknown])[]

type StoreName = 'ops-buffers' | 'state-cache' | 'wip'

/** What the local database can be asked for: parameters and answer. */
export interface LocalDbQueries {
  /** Replaces the topic's record; the batches that came after the old one go with it. */
  'db/init-wip': { params: StoredWork; value: undefined }
  /** Adds operations that were made after the record with this `writeId`. */
  'db/add-wip': { params: { topic: Topic; writeId: Id; ops: readonly ParagraphOp[] }; value: undefined }
  'db/reset-wip': { params: { topic: Topic }; value: undefined }
  'db/read-wip': { params: { topic: Topic }; value: FoundWork | undefined }
  /** Of all drafts in which something is unsent. */
  'db/read-all-wips': { params: object; value: readonly FoundWork[] }
  /** Nothing as value removes the entry. */
  'db/set-cache': { params: { entries: CacheEntries }; value: undefined }
  'db/read-cache': { params: { path: Path }; value: unknown }
  'db/hydrate-cache': { params: object; value: CacheEntries }
  /** The keys of a store. */
  'db/list': { params: { store: StoreName }; value: readonly (Path | number)[] }
  /** `verify` takes everything back unless the stores are empty afterwards. */
  'db/clear': { params: { keepWip?: boolean; verify?: boolean }; value: undefined }
}

export type LocalDbQuery = {
  [Kind in keyof LocalDbQueries]: readonly [kind: Kind, params: LocalDbQueries[Kind]['params']]
}[keyof LocalDbQueries]

interface Stores extends DBSchema {
  'ops-buffers': {
    key: number
    value: { id?: number; topic: string; writeId: Id; place: number; ops: string }
    indexes: { topic: string }
  }
  'state-cache': { key: string; value: string }
  wip: { key: string; value: string }
}
type Connection = IDBPDatabase<Stores>

const printKey = (path: Path): string => JSON.stringify(path)
const readKey = (key: string) => JSON.parse(key) as Path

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

type StoredBatch = Stores['ops-buffers']['value']

/** Handed over whole, the write takes place even if the page is gone in the next moment. */
async function putWork(db: Connection, key: string, record: string) {
  const transaction = db.transaction('wip', 'readwrite')
  const put = transaction.store.put(record, key)
  transaction.commit()
  await Promise.all([put, transaction.done])
}

async function addBatch(db: Connection, batch: StoredBatch) {
  const transaction = db.transaction('ops-buffers', 'readwrite')
  const added = transaction.store.add(batch)
  transaction.commit()
  await Promise.all([added, transaction.done])
}

const batchId = ({ topic, writeId, place }: StoredBatch) => `${topic} ${writeId} ${place}`

/** Brings into the database what closing pages could not be sure of: records under their topic, then batches. */
async function takeLastWords(db: Connection, lastWords: LastWords, start = '') {
  for (const { id, text } of lastWords.left(start).sort((one, other) => one.id.length - other.id.length)) {
    if (id.endsWith(']')) await putWork(db, id, text)
    else {
      const batch: StoredBatch = JSON.parse(text)
      const stored = await db.getAllFromIndex('ops-buffers', 'topic', batch.topic)
      if (!stored.some((other) => batchId(other) === id)) await addBatch(db, batch)
    }
    lastWords.forget(id)
  }
}

async function dropBatches(db: Connection, key: string, isOld: (batch: StoredBatch) => boolean) {
  const { store, done } = db.transaction('ops-buffers', 'readwrite')
  const old = (await store.index('topic').getAll(key)).filter(isOld)
  await Promise.all([...old.map(({ id }) => store.delete(id!)), done])
}

async function dropWork(db: Connection, key: string) {
  const transaction = db.transaction(['wip', 'ops-buffers'], 'readwrite')
  const buffers = transaction.objectStore('ops-buffers')
  const old = await buffers.index('topic').getAllKeys(key)
  await Promise.all([
    ...old.map((id) => buffers.delete(id)),
    transaction.objectStore('wip').delete(key),
    transaction.done,
  ])
}

/** The batches that belong to a record, as far as none is missing: what follows a gap was made on another text. */
function batchesOf(writeId: Id | undefined, batches: readonly StoredBatch[]): StoredBatch[] {
  const own = batches.filter((batch) => writeId === undefined || batch.writeId === writeId)
  own.sort((one, other) => one.place - other.place)
  const gap = own.findIndex(({ place }, index) => place !== index)
  return gap < 0 || writeId === undefined ? own : own.slice(0, gap)
}

function joined(topic: Topic, record: string | undefined, batches: readonly StoredBatch[]): FoundWork | undefined {
  if (record === undefined && batches.length === 0) return undefined
  try {
    const work = record === undefined ? undefined : (decode(record) as StoredWork)
    const own = batchesOf(work?.writeId, batches)
    const buffered = own.map(({ ops }) => decode(ops) as readonly ParagraphOp[])
    const pending = [...(work?.syncSession?.pending ?? []), ...buffered]
    return { ...work, topic, buffered, syncSession: { ...work?.syncSession, pending } }
  } catch (error) {
    log.error("stored work can't be read", error)
    return { topic, buffered: [], unreadable: [record ?? '', ...batches.map(({ ops }) => ops)] }
  }
}

/** A record may outlast the work in it: a page that lost its line writes one in any case. */
const holdsWork = ({ syncSession, unreadable }: FoundWork) =>
  unreadable !== undefined || syncSession?.inFlight !== undefined || (syncSession?.pending.length ?? 0) > 0

async function readAll(db: Connection): Promise<FoundWork[]> {
  const transaction = db.transaction(['wip', 'ops-buffers'])
  const [keys, records, batches] = await Promise.all([
    transaction.objectStore('wip').getAllKeys(),
    transaction.objectStore('wip').getAll(),
    transaction.objectStore('ops-buffers').getAll(),
  ])
  const topics = new Set([...keys, ...batches.map(({ topic }) => topic)])
  const found = [...topics].flatMap((key) => {
    const own = batches.filter(({ topic }) => topic === key)
    return joined(readKey(key) as unknown as Topic, records[keys.indexOf(key)], own) ?? []
  })
  return found.filter(holdsWork)
}

/** Everything that can fail for its content is made into text before the database is touched. */
type Run = (db: Connection, lastWords: LastWords) => Promise<unknown>

const operations: { [Kind in keyof LocalDbQueries]: (params: LocalDbQueries[Kind]['params'], place: number) => Run } = {
  'db/init-wip': (work) => {
    const [key, record] = [printKey(work.topic), encode(work)]
    return async (db, lastWords) => {
      await lastWords.keep({ id: key, text: record }, () => putWork(db, key, record))
      // Until then they do no harm: each names the record that it belongs to.
      dropBatches(db, key, ({ writeId }) => writeId !== work.writeId).catch(() => log.info('old batches stay'))
    }
  },
  'db/add-wip': ({ topic, writeId, ops }, place) => {
    const batch = { topic: printKey(topic), writeId, place, ops: encode(ops) }
    const copy = { id: batchId(batch), text: JSON.stringify(batch) }
    return (db, lastWords) => lastWords.keep(copy, () => addBatch(db, batch))
  },
  'db/reset-wip':
    ({ topic }) =>
    (db, lastWords) => {
      lastWords.forget(printKey(topic))
      return dropWork(db, printKey(topic))
    },
  'db/read-wip':
    ({ topic }) =>
    async (db, lastWords) => {
      const key = printKey(topic)
      await takeLastWords(db, lastWords, key)
      const transaction = db.transaction(['wip', 'ops-buffers'])
      const [record, batches] = await Promise.all([
        transaction.objectStore('wip').get(key),
        transaction.objectStore('ops-buffers').index('topic').getAll(key),
      ])
      const work = joined(topic, record, batches)
      // What follows now takes the places of whatever stood behind a gap.
      if (work?.writeId !== undefined && work.buffered.length < batches.length)
        await dropBatches(db, key, ({ writeId, place }) => writeId !== work.writeId || place >= work.buffered.length)
      return work
    },
  'db/read-all-wips': () => async (db, lastWords) => {
    await takeLastWords(db, lastWords)
    return readAll(db)
  },
  'db/set-cache': ({ entries }) => {
    const texts = entries.map(([path, value]) => [printKey(path), value === undefined ? undefined : encode(value)])
    return async (db) => {
      const { store, done } = db.transaction('state-cache', 'readwrite')
      await Promise.all([
        ...texts.map(([key, text]) => (text === undefined ? store.delete(key!) : store.put(text, key))),
        done,
      ])
    }
  },
  'db/read-cache':
    ({ path }) =>
    async (db) => {
      const text = await db.get('state-cache', printKey(path))
      return text === undefined ? undefined : decode(text)
    },
  'db/hydrate-cache': () => async (db) => {
    const { store } = db.transaction('state-cache')
    const [keys, texts] = await Promise.all([store.getAllKeys(), store.getAll()])
    return keys.map((key, index) => [readKey(key), decode(texts[index]!)])
  },
  'db/list':
    ({ store }) =>
    async (db) =>
      (await db.getAllKeys(store)).map((key) => (typeof key === 'string' ? readKey(key) : key)),
  'db/clear':
    ({ keepWip, verify }) =>
    async (db, lastWords) => {
      if (!keepWip) lastWords.forget('')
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

/**
 * What must survive a closed or crashed window: unsent work, and copies of what the server sent. One database for all
 * windows of the origin. A query either did what it says or fails.
 */
export class LocalDb {
  #connection: Promise<Connection> | undefined
  readonly #running = new Set<Promise<unknown>>()
  readonly #lastWords: LastWords
  /** How many batches each record of work has had. */
  readonly #places = new Map<Id, number>()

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
      const place = kind === 'db/add-wip' ? this.#takePlace((params as { writeId: Id }).writeId) : 0
      const value = await this.#tryOften(operations[kind](params, place), kind)
      if (kind === 'db/read-wip') this.#goOnFrom(value as FoundWork | undefined)
      return value
    } catch (error) {
      log.warn(`${kind} failed`, error)
      throw error
    }
  }

  #takePlace(writeId: Id): number {
    const place = this.#places.get(writeId) ?? 0
    this.#places.set(writeId, place + 1)
    return place
  }

  #goOnFrom(work: FoundWork | undefined): void {
    if (work?.writeId !== undefined) this.#places.set(work.writeId, work.buffered.length)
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
