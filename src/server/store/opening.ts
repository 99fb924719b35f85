import {
  accessSync,
  chmodSync,
  closeSync,
  constants,
  existsSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import type { Time } from '#protocol'
import { logger } from '../log'
import { StartError } from '../refusal'
import { migrations, type Step } from './migrations'
import { Store } from './store'
import { beginNumbers } from './version-numbers'

const log = logger('store')

const wayBack = (dataFolder: string) =>
  `To go back to your last backup, move the folder ${dataFolder} away and put the backup in its place.`

const sizeOf = (file: string) => statSync(file, { throwIfNoEntry: false })?.size

/** An empty file, or none where the rest is there, isn't a new server: something has happened to the data. */
function refuseLoss(file: string, dataFolder: string): void {
  const size = sizeOf(file)
  if (size === 0) throw new StartError(`${file} is empty. ${wayBack(dataFolder)} To begin anew, delete the file.`)
  if (size === undefined && sizeOf(`${file}-wal`))
    throw new StartError(`${file} is missing, although there is a part of it. ${wayBack(dataFolder)}`)
}

/** The database belongs to whoever runs the server alone. What SQLite writes beside it gets the same rights. */
function keepPrivate(file: string): void {
  closeSync(openSync(file, 'a', 0o600))
  for (const path of [file, `${file}-wal`, `${file}-shm`]) if (existsSync(path)) chmodSync(path, 0o600)
}

const proven = 1

/**
 * Documents are held in memory, so a second server on the same data would overwrite what the first one accepts. The lock
 * has a file of its own, so that a backup can read the database meanwhile. That file may have been deleted under a server
 * that runs; a new one counts only once the database has shown that nobody else has it open.
 */
function proveAlone(lock: Database.Database, database: Database.Database): void {
  if (lock.pragma('user_version', { simple: true }) === proven) return
  // Only who is alone with it can leave this mode.
  database.pragma('journal_mode = DELETE')
  lock.pragma(`user_version = ${proven}`)
}

const bitByBit = 2

/** Deleted text is overwritten, and its space given back bit by bit. Data from before that was so is written anew once. */
function eraseForGood(database: Database.Database): void {
  if (database.pragma('auto_vacuum', { simple: true }) !== bitByBit) {
    try {
      log.info('the data is written anew once, which may take a while')
      database.exec('VACUUM')
    } catch (error) {
      log.warn('deleted data keeps its space', error)
    }
  }
  database.pragma('secure_delete = ON')
}

const copyName = /^before-step-\d+\.sqlite$/

/** What was deleted since is still in them. */
export function removeCopies(dataFolder: string, olderThan: Time): void {
  const copies = readdirSync(dataFolder).filter((name) => copyName.test(name))
  for (const copy of copies.map((name) => join(dataFolder, name))) if (statSync(copy).mtimeMs < olderThan) rmSync(copy)
}

/** Of the time before a step that can't be undone; one is enough. */
function copyBefore(step: number, database: Database.Database, dataFolder: string): void {
  const copy = join(dataFolder, `before-step-${step}.sqlite`)
  removeCopies(dataFolder, Number.POSITIVE_INFINITY)
  try {
    database.prepare('VACUUM INTO ?').run(copy)
  } catch (error) {
    log.error(`no copy ${copy}`, error)
    throw new StartError(
      `The data has to be written in a new form, and there is no room for a copy of it in ${dataFolder}.`,
    )
  }
  chmodSync(copy, 0o600)
  log.info(`the data as it was before this update is in ${copy}`)
}

export function migrate(database: Database.Database, dataFolder: string, steps: readonly Step[] = migrations): void {
  const done = database.pragma('user_version', { simple: true }) as number
  if (done > steps.length) throw new StartError('The data was written by a newer Velmora. Please update this one.')
  const rest = steps.slice(done)
  if (done > 0 && rest.some(({ run }) => typeof run === 'function')) copyBefore(done + 1, database, dataFolder)
  for (const [index, { name, run }] of rest.entries()) {
    const number = done + index + 1
    log.info(`step ${number}: ${name}`)
    database.transaction(() => {
      if (typeof run === 'function') run(database)
      else database.exec(run)
      database.pragma(`user_version = ${number}`)
    })()
  }
}

const addressFile = (dataFolder: string) => join(dataFolder, 'server.address')

/** So that whoever starts a second server on the same data learns where the first one is. */
export function noteAddress(dataFolder: string, url: string): void {
  try {
    writeFileSync(addressFile(dataFolder), url)
  } catch (error) {
    log.warn('nobody will know where this server runs', error)
  }
}

function addressOfOther(dataFolder: string): string {
  try {
    return ` at ${readFileSync(addressFile(dataFolder), 'utf8')}`
  } catch {
    return ''
  }
}

const fullDisk = new Set(['SQLITE_FULL', 'SQLITE_IOERR_SHMSIZE', 'ENOSPC'])

function explained(error: unknown, file: string, dataFolder: string): unknown {
  const { code = '' } = error as { code?: string }
  if (fullDisk.has(code)) return new StartError(`The disk with the data folder ${dataFolder} is full. Make some room.`)
  if (code.startsWith('SQLITE_BUSY'))
    return new StartError(
      `Another Velmora is running${addressOfOther(dataFolder)} with the data folder ${dataFolder}, or a backup of it is being made.`,
    )
  if (code.startsWith('SQLITE_CORRUPT') || code === 'SQLITE_NOTADB')
    return new StartError(`${file} is damaged or cut off. ${wayBack(dataFolder)}`)
  return error
}

export function openStore(dataFolder: string): Store {
  try {
    mkdirSync(dataFolder, { recursive: true, mode: 0o700 })
    accessSync(dataFolder, constants.W_OK)
  } catch {
    throw new StartError(`Velmora can't write to its data folder ${dataFolder}.`)
  }
  const [file, lockFile] = [join(dataFolder, 'velmora.sqlite'), join(dataFolder, 'server.lock')]
  keepPrivate(lockFile)
  const lock = new Database(lockFile, { timeout: 1000 })
  let database: Database.Database | undefined
  try {
    lock.pragma('locking_mode = EXCLUSIVE')
    lock.exec('BEGIN EXCLUSIVE; COMMIT')
    refuseLoss(file, dataFolder)
    keepPrivate(file)
    database = new Database(file, { timeout: 1000 })
    proveAlone(lock, database)
    database.pragma(`auto_vacuum = ${bitByBit}`)
    database.pragma('journal_mode = WAL')
    // The way to the disk takes longer than all else; `onDisk` goes it for many transactions at once.
    database.pragma('synchronous = NORMAL')
    database.pragma('foreign_keys = ON')
    migrate(database, dataFolder)
    eraseForGood(database)
    beginNumbers(database)
    return new Store(database, lock)
  } catch (error) {
    database?.close()
    lock.close()
    throw explained(error, file, dataFolder)
  }
}
