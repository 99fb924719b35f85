import type { DBSchema, IDBPDatabase } from 'idb'
import type { Document } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import type { Batches, ParagraphOp } from '#domain/operations'
import type { Path } from '#domain/paths'
import { logger, type Topic } from '#page/core'
import { type Draft, decode, encode, type LocalWork, type SyncSession } from '#protocol'
import type { LastWords, Leftover } from './last-words'

const log = logger('local-db')

/** All that it takes to go on with a draft's unsent work after the page is gone. */
export interface StoredWork {
  topic: Topic
  /** Whose work it is: several accounts may use one browser. */
  accountId?: Id
  email?: string
  writeId: Id
  writes: LocalWork['writes']
  appVersion: string
  syncSession: SyncSession
  /** As it stood when the record was written. */
  draft: Partial<Draft> & { document?: Document }
}

/** Why a record is written of a document in which nothing is unsent, and perhaps nothing will be. */
export const atRest = 'at-rest'

/** What happened after the record with this `writeId` was written. */
export interface NextStep {
  topic: Topic
  writeId: Id
  ops: readonly ParagraphOp[]
  /** Where the session stands since the server sent `ops`. Without it they are the writer's own, and wait to be sent. */
  session?: SyncSession
}

/** A record with the steps that were stored after it; without a record only these are there. */
export interface FoundWork extends Partial<StoredWork> {
  topic: Topic
  /** What has changed in the record's document since; the session knows of it already. */
  buffered: Batches
  /** When the page began with it that wrote last. */
  since?: Time
  /** What stands there instead of a record and steps that can be read. */
  unreadable?: readonly string[]
}

/** One step. Its place counts those of its record, also over pages that go on from it one after the other. */
interface StoredStep {
  id?: number
  topic: string
  writeId: Id
  place: number
  /** When its page began with the record. */
  since?: Time
  ops: string
  session?: string
}

export interface Stores extends DBSchema {
  'ops-buffers': { key: number; value: StoredStep; indexes: { topic: string } }
  'state-cache': { key: string; value: string }
  wip: { key: string; value: string }
}
export type Connection = IDBPDatabase<Stores>

export const printKey = (path: Path): string => JSON.stringify(path)
export const readKey = (key: string) => JSON.parse(key) as Path

/** Handed over whole, the write takes place even if the page is gone in the next moment. */
async function putRecord(db: Connection, key: string, record: string) {
  const transaction = db.transaction('wip', 'readwrite')
  const put = transaction.store.put(record, key)
  transaction.commit()
  await Promise.all([put, transaction.done])
}

/** Whether there is a record before the step. Another window may have dropped it, and then the step is worth nothing. */
async function putStep(db: Connection, step: StoredStep): Promise<boolean> {
  const transaction = db.transaction(['wip', 'ops-buffers'], 'readwrite')
  const added = transaction.objectStore('ops-buffers').add(step)
  const record = transaction.objectStore('wip').getKey(step.topic)
  transaction.commit()
  const [key] = await Promise.all([record, added, transaction.done])
  return key !== undefined
}

async function dropSteps(db: Connection, key: string, isOld: (step: StoredStep) => boolean) {
  const { store, done } = db.transaction('ops-buffers', 'readwrite')
  const old = (await store.index('topic').getAll(key)).filter(isOld)
  await Promise.all([...old.map(({ id }) => store.delete(id!)), done])
}

/** Something that is written, and the copy that stands in for it until the database has it. */
export interface Write {
  copy: Leftover
  put: (db: Connection, lastWords: LastWords) => Promise<unknown>
}

/** Why a record is written of a document that the page leaves in the same moment: nobody writes it again, or sends it. */
const farewells: ReadonlySet<string | undefined> = new Set(['on-exit', 'crash', 'left-after-error'])

/** Nobody misses it until something is typed behind it. */
export const isResting = (work: StoredWork): boolean =>
  !holdsWork({ ...work, buffered: [] }) && work.writes.at(-1)?.reason === atRest

/** Puts a record in the place of the topic's old one; the old one's steps go with it. */
export function writeWork(work: StoredWork): Write {
  const [key, record] = [printKey(work.topic), encode(work)]
  const replaced = new Set(work.writes.map(({ writeId }) => writeId).filter((writeId) => writeId !== work.writeId))
  return {
    copy: { id: key, text: record, outlivesFailure: farewells.has(work.writes.at(-1)?.reason) },
    async put(db, lastWords) {
      await putRecord(db, key, record)
      for (const writeId of replaced) lastWords.forget(`${key} ${writeId} `)
      // Until then they do no harm: each names the record that it belongs to. By then there may be newer ones, too.
      dropSteps(db, key, ({ writeId }) => replaced.has(writeId)).catch(() => log.info('old steps stay'))
    },
  }
}

const stepId = ({ topic, writeId, place, since }: StoredStep) => `${topic} ${writeId} ${place} ${since ?? ''}`

/** While the database is away, another window may take the draft over, and goes on from the record with all its steps. */
export function addStep({ topic, writeId, ops, session }: NextStep, at: Pick<StoredStep, 'place' | 'since'>): Write {
  const step: StoredStep = { topic: printKey(topic), writeId, ...at, ops: encode(ops) }
  if (session) step.session = encode(session)
  return {
    copy: { id: stepId(step), text: JSON.stringify(step), outlivesFailure: true },
    put: (db) => putStep(db, step),
  }
}

/** Brings into the database what closing pages could not be sure of: records under their topic, then steps. */
async function takeLastWords(db: Connection, lastWords: LastWords, start = '') {
  for (const { id, text } of lastWords.left(start).sort((one, other) => one.id.length - other.id.length)) {
    if (id.endsWith(']')) await putRecord(db, id, text)
    else {
      const step: StoredStep = JSON.parse(text)
      const stored = await db.getAllFromIndex('ops-buffers', 'topic', step.topic)
      if (!stored.some((other) => stepId(other) === id)) await putStep(db, step)
    }
    lastWords.forget(id)
  }
}

/**
 * The steps that belong to a record, as far as none is missing: what follows a gap was made on another text. So was what a
 * window still wrote, once it woke, after another one had gone on from there.
 */
function stepsOf(writeId: Id | undefined, steps: readonly StoredStep[]): StoredStep[] {
  const own = steps.filter((step) => writeId === undefined || step.writeId === writeId)
  own.sort((one, other) => one.place - other.place || (other.since ?? 0) - (one.since ?? 0))
  if (writeId === undefined) return own
  const found: StoredStep[] = []
  for (const step of own)
    if (step.place === found.length && (step.since ?? 0) >= (found.at(-1)?.since ?? 0)) found.push(step)
  return found
}

function joined(topic: Topic, record: string | undefined, steps: readonly StoredStep[]): FoundWork | undefined {
  if (record === undefined && steps.length === 0) return undefined
  try {
    const work = record === undefined ? undefined : (decode(record) as StoredWork)
    let syncSession: SyncSession = { ...work?.syncSession, pending: work?.syncSession?.pending ?? [] }
    const own = stepsOf(work?.writeId, steps)
    const buffered = own.map(({ ops: text, session }) => {
      const ops = decode(text) as readonly ParagraphOp[]
      syncSession = session
        ? (decode(session) as SyncSession)
        : { ...syncSession, pending: [...syncSession.pending, ops] }
      return ops
    })
    const found = { ...work, topic, buffered, syncSession, since: own.at(-1)?.since }
    // Steps may outlast their record. Without unsent words in them they tell nobody anything.
    return record === undefined && !holdsWork(found) ? undefined : found
  } catch (error) {
    log.error("stored work can't be read", error)
    return { topic, buffered: [], unreadable: [record ?? '', ...steps.map(({ ops }) => ops)] }
  }
}

/** A record may outlast the work in it, or be there before any. */
export const holdsWork = ({ syncSession, unreadable }: FoundWork) =>
  unreadable !== undefined || syncSession?.inFlight !== undefined || (syncSession?.pending.length ?? 0) > 0

/** Nothing when the words in it went another way, although the disk couldn't let it go. */
const unlessVoid = (work: FoundWork | undefined, lastWords: LastWords) =>
  work?.writeId !== undefined && lastWords.isVoid(work.writeId) ? undefined : work

export const readWork = (topic: Topic) => async (db: Connection, lastWords: LastWords) => {
  const key = printKey(topic)
  await takeLastWords(db, lastWords, key)
  const transaction = db.transaction(['wip', 'ops-buffers'])
  const [record, steps] = await Promise.all([
    transaction.objectStore('wip').get(key),
    transaction.objectStore('ops-buffers').index('topic').getAll(key),
  ])
  const work = unlessVoid(joined(topic, record, steps), lastWords)
  // What follows now takes the places of whatever stood behind a gap.
  if (work?.writeId !== undefined && work.buffered.length < steps.length)
    await dropSteps(db, key, ({ writeId, place }) => writeId !== work.writeId || place >= work.buffered.length)
  return work
}

/** What closing pages couldn't store, while the database can't take it either. */
export function readCopy(topic: Topic, lastWords: LastWords): FoundWork | undefined {
  const key = printKey(topic)
  const left = lastWords.left(key)
  const record = left.find(({ id }) => id === key)
  const steps = left.flatMap((copy) => (copy === record ? [] : [JSON.parse(copy.text) as StoredStep]))
  return record && unlessVoid(joined(topic, record.text, steps), lastWords)
}

export const readAllWork = async (db: Connection, lastWords: LastWords): Promise<FoundWork[]> => {
  await takeLastWords(db, lastWords)
  const transaction = db.transaction(['wip', 'ops-buffers'])
  const [keys, records, steps] = await Promise.all([
    transaction.objectStore('wip').getAllKeys(),
    transaction.objectStore('wip').getAll(),
    transaction.objectStore('ops-buffers').getAll(),
  ])
  const topics = new Set([...keys, ...steps.map(({ topic }) => topic)])
  const found = [...topics].flatMap((key) => {
    const own = steps.filter(({ topic }) => topic === key)
    return unlessVoid(joined(readKey(key) as unknown as Topic, records[keys.indexOf(key)], own), lastWords) ?? []
  })
  return found.filter(holdsWork)
}

export const dropWork = (topic: Topic) => async (db: Connection, lastWords: LastWords) => {
  const key = printKey(topic)
  lastWords.forget(key)
  const transaction = db.transaction(['wip', 'ops-buffers'], 'readwrite')
  const buffers = transaction.objectStore('ops-buffers')
  const old = await buffers.index('topic').getAllKeys(key)
  await Promise.all([
    ...old.map((id) => buffers.delete(id)),
    transaction.objectStore('wip').delete(key),
    transaction.done,
  ])
}

/** … unless something in it is unsent. */
export const dropRestingWork = (topic: Topic) => async (db: Connection, lastWords: LastWords) => {
  const work = await readWork(topic)(db, lastWords)
  if (work && !holdsWork(work)) await dropWork(topic)(db, lastWords)
}

/** Drops the records in which nothing is unsent. */
export async function dropRestingRecords(db: Connection, lastWords: LastWords) {
  const unsent = new Set((await readAllWork(db, lastWords)).map(({ topic }) => printKey(topic)))
  const keys = await db.getAllKeys('wip')
  const resting = keys.filter((key) => !unsent.has(key))
  await Promise.all(resting.map((key) => dropWork(readKey(key) as unknown as Topic)(db, lastWords)))
}
