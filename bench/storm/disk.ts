import 'fake-indexeddb/auto'

/** As much of the database's inside as it takes to pull the plug. */
interface Inside {
  _databases: Map<string, { transactions: Transaction[]; connections: unknown[] }>
  _connectionQueues: Map<string, unknown>
}
interface Transaction {
  mode: IDBTransactionMode
  _state: 'active' | 'inactive' | 'committing' | 'finished'
  _rollbackLog: (() => void)[]
  _requests: { operation: () => void; request: IDBRequest }[]
}

export const emptyDisks = (): void => {
  globalThis.indexedDB = new IDBFactory()
}

/**
 * The page that used a database is gone. What it had handed over whole may still arrive, up to one of them; nothing of the
 * others does.
 */
export function pullPlug(name: string, arrives: () => boolean): void {
  const { _databases: databases, _connectionQueues: queues } = indexedDB as unknown as Inside
  queues.delete(name)
  const database = databases.get(name)
  if (!database) return
  const unfinished = database.transactions.filter(({ _state }) => _state !== 'finished')
  database.transactions = []
  database.connections = []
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
