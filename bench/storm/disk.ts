import 'fake-indexeddb/auto'
import type { Clock } from './clock'

/** As much of the database's inside as it takes to pull the plug. */
interface Inside {
  _databases: Map<string, RawDatabase>
  _connectionQueues: Map<string, unknown>
}
interface RawDatabase {
  version: number
  transactions: Transaction[]
  connections: IDBDatabase[]
  processTransactions: () => void
}
interface Transaction {
  mode: IDBTransactionMode
  _state: 'active' | 'inactive' | 'committing' | 'finished'
  _rollbackLog: (() => void)[]
  _requests: { operation: () => void; request: IDBRequest }[]
}

const inside = () => indexedDB as unknown as Inside

/** Whoever opens a database that is there waits for nobody: what follows belongs to the one who asked. */
class NoQueue extends Map<string, unknown> {
  override get = () => undefined
}

let clock: Clock
export const emptyDisks = (own: Clock): void => {
  clock = own
  globalThis.indexedDB = new IDBFactory()
  inside()._connectionQueues = new NoQueue()
}

/** Whose transactions and connections they are: windows of one browser share a database. */
const owners = new WeakMap<object, object | undefined>()
const { transaction: begin } = IDBDatabase.prototype
IDBDatabase.prototype.transaction = function (...params) {
  const transaction = begin.apply(this, params)
  owners.set(transaction, clock.owner)
  owners.set(this, clock.owner)
  return transaction
}
const inner = IDBTransaction.prototype as unknown as { _start: () => void }
const { _start: start } = inner
inner._start = function () {
  // One window's transaction begins when another's has ended.
  clock.owner = owners.get(this) ?? clock.owner
  start.call(this)
}

/** A second window only comes when there is something to share: a browser lets it wait until the first has made that. */
export function isThere(name: string): boolean {
  const { version = 0, transactions = [] } = inside()._databases.get(name) ?? {}
  return version > 1 && transactions.every(({ mode, _state }) => mode !== 'versionchange' || _state === 'finished')
}

/**
 * The page that used a database is gone. What it had handed over whole may still arrive, up to one of them; nothing of the
 * others does.
 */
export function pullPlug(name: string, page: object, arrives: () => boolean): void {
  const { _databases: databases } = inside()
  const database = databases.get(name)
  if (!database) return
  const isOwn = (one: object) => (owners.get(one) ?? page) === page
  const unfinished = database.transactions.filter((one) => one._state !== 'finished' && isOwn(one))
  database.transactions = database.transactions.filter((one) => !isOwn(one))
  database.connections = database.connections.filter((one) => !isOwn(one))
  if (unfinished.some(({ mode }) => mode === 'versionchange')) {
    databases.delete(name)
    return
  }
  let isLost = false
  for (const transaction of unfinished) {
    isLost ||= transaction._state !== 'committing' || !arrives()
    if (isLost) for (const undo of transaction._rollbackLog.reverse()) undo()
    else for (const { operation, request } of transaction._requests) if (request.readyState !== 'done') operation()
    transaction._state = 'finished'
  }
  database.processTransactions()
}

/** The browser takes the database away from a window that goes on. */
export function takeAway(name: string, page: object): boolean {
  const connections =
    inside()
      ._databases.get(name)
      ?.connections.filter((one) => owners.get(one) === page) ?? []
  for (const connection of connections) {
    connection.close()
    connection.dispatchEvent(new IDBVersionChangeEvent('close'))
  }
  return connections.length > 0
}

/** Says of each write whether the disk refuses it. */
let refuses = () => false
export const askDisk = (answer: () => boolean): void => {
  refuses = answer
}

for (const name of ['put', 'add'] as const) {
  const write = IDBObjectStore.prototype[name]
  IDBObjectStore.prototype[name] = function (...params) {
    if (refuses()) throw new DOMException('The disk is full.', 'QuotaExceededError')
    return write.apply(this, params)
  }
}
