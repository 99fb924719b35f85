import { closeSync, fdatasync, openSync } from 'node:fs'
import { promisify } from 'node:util'
import Database from 'better-sqlite3'
import { decode, encode, type Version } from '#protocol'
import { syncFiles } from '../kept-files'
import { logger } from '../log'
import { type Condition, transitColumns } from './columns'
import type { Tables } from './rows'
import { SharedTrips } from './shared-trips'
import { wasGiven } from './version-numbers'

const log = logger('store')

type TableName = keyof Tables
type Value = string | number | undefined

const stored = (table: TableName, column: string, value: unknown) =>
  value === undefined ? null : transitColumns[table].has(column) ? encode(value) : value

function fromRow<T extends TableName>(table: T, row: unknown): Tables[T] {
  const record = row as Record<string, unknown>
  const transit = transitColumns[table]
  for (const column in record) {
    if (record[column] === null) delete record[column]
    else if (transit.has(column)) record[column] = decode(record[column] as string)
  }
  return record as unknown as Tables[T]
}

/**
 * The one SQLite file, a table at a time. Conditions are written here in the program, values always travel beside
 * them. What was written outlives this process at once, and a power failure when `onDisk` has settled: nobody may be
 * told of it before.
 */
export class Store {
  private readonly statements = new Map<string, Database.Statement>()
  private log?: number
  private readonly files = new Set<string>()
  private readonly disk = new SharedTrips(async () => {
    const files = [...this.files]
    this.files.clear()
    await syncFiles(files)
    await this.reachDisk()
  })

  constructor(
    private readonly database: Database.Database,
    private readonly lock: Database.Database,
    private readonly reachDisk = async () => {
      this.log ??= openSync(`${database.name}-wal`, 'r+')
      await promisify(fdatasync)(this.log)
    },
  ) {
    // A process that was killed may have left what isn't on the disk yet, and pages are told of it as of all else.
    if (!database.readonly) this.disk.load()
  }

  /** Where workers find it. */
  get file(): string {
    return this.database.name
  }

  private prepared(sql: string): Database.Statement {
    let statement = this.statements.get(sql)
    if (!statement) this.statements.set(sql, (statement = this.database.prepare(sql)))
    return statement
  }

  find<T extends TableName>(table: T, id: string): Tables[T] | undefined {
    const row = this.prepared(`SELECT * FROM ${table} WHERE id = ?`).get(id)
    return row === undefined ? undefined : fromRow(table, row)
  }

  first<T extends TableName, const S extends string>(
    table: T,
    condition: Condition<T, S>,
    ...values: Value[]
  ): Tables[T] | undefined {
    const row = this.prepared(`SELECT * FROM ${table} WHERE ${condition}`).get(...values)
    return row === undefined ? undefined : fromRow(table, row)
  }

  list<T extends TableName, const S extends string>(
    table: T,
    condition: Condition<T, S>,
    ...values: Value[]
  ): Tables[T][] {
    return this.prepared(`SELECT * FROM ${table} WHERE ${condition}`)
      .all(...values)
      .map((row) => fromRow(table, row))
  }

  /** One column of all rows, without reading the rest of them. */
  column<T extends TableName, C extends keyof Tables[T] & string, const S extends string>(
    table: T,
    column: C,
    condition: Condition<T, S>,
    ...values: Value[]
  ): Tables[T][C][] {
    return this.prepared(`SELECT ${column} FROM ${table} WHERE ${condition}`)
      .all(...values)
      .map((row) => fromRow(table, row)[column])
  }

  /** How many rows there are. */
  count<T extends TableName, const S extends string>(table: T, condition: Condition<T, S>, ...values: Value[]): number {
    return this.prepared(`SELECT count(*) FROM ${table} WHERE ${condition}`)
      .pluck()
      .get(...values) as number
  }

  /** The bytes that a column takes in those rows where it is longer than this, without reading them. */
  bytesOfLong<T extends TableName, const S extends string>(
    table: T,
    column: keyof Tables[T] & string,
    longerThan: number,
    condition: Condition<T, S>,
    ...values: Value[]
  ): number {
    const long = `SELECT total(octet_length(${column})) FROM ${table} WHERE octet_length(${column}) > ? AND ${condition}`
    return this.prepared(long)
      .pluck()
      .get(longerThan, ...values) as number
  }

  /** Columns as they are stored, for workers to read them. */
  stored<T extends TableName, C extends keyof Tables[T] & string, const S extends string>(
    table: T,
    columns: readonly C[],
    condition: Condition<T, S>,
    ...values: Value[]
  ): { [K in C]: Tables[T][K] extends string | number ? Tables[T][K] : string }[] {
    return this.prepared(`SELECT ${columns.join(', ')} FROM ${table} WHERE ${condition}`).all(...values) as never
  }

  /** A long column of one row as it is stored, to be read in pieces. */
  bytes<T extends TableName, const S extends string>(
    table: T,
    column: keyof Tables[T] & string,
    condition: Condition<T, S>,
    ...values: Value[]
  ): Buffer | undefined {
    return this.prepared(`SELECT CAST(${column} AS BLOB) FROM ${table} WHERE ${condition}`)
      .pluck()
      .get(...values) as Buffer | undefined
  }

  /** The bytes that a column of one row takes, without reading them. */
  size<T extends TableName, const S extends string>(
    table: T,
    column: keyof Tables[T] & string,
    condition: Condition<T, S>,
    ...values: Value[]
  ): number {
    return this.prepared(`SELECT octet_length(${column}) FROM ${table} WHERE ${condition}`)
      .pluck()
      .get(...values) as number
  }

  /** Rows without their largest column, for lists. */
  listWithout<T extends TableName, C extends keyof Tables[T] & string, const S extends string>(
    table: T,
    column: C,
    condition: Condition<T, S>,
    ...values: Value[]
  ): Omit<Tables[T], C>[] {
    const columns = this.database.pragma(`table_info(${table})`) as { name: string }[]
    const others = columns.map(({ name }) => name).filter((name) => name !== column)
    return this.prepared(`SELECT ${others.join(', ')} FROM ${table} WHERE ${condition}`)
      .all(...values)
      .map((row) => fromRow(table, row))
  }

  /** Answers the number of the new row. Long columns may come as the bytes that are stored. */
  insert<T extends TableName, W extends keyof Tables[T] = never>(
    table: T,
    row: Omit<Tables[T], W>,
    written = {} as Record<W, Uint8Array>,
  ): number {
    this.disk.load()
    const columns = Object.keys(row)
    const texts = Object.keys(written)
    const places = [...columns.map(() => '?'), ...texts.map(() => 'CAST(? AS TEXT)')]
    const sql = `INSERT INTO ${table} (${[...columns, ...texts].join(', ')}) VALUES (${places.join(', ')})`
    const values = Object.entries(row).map(([column, value]) => stored(table, column, value))
    return Number(this.prepared(sql).run(...values, ...Object.values(written)).lastInsertRowid)
  }

  /** The given fields replace what is there; `undefined` clears. */
  update<T extends TableName>(table: T, id: string, fields: Partial<Tables[T]>): void {
    this.disk.load()
    const columns = Object.keys(fields)
    if (columns.length === 0) return
    const values = Object.entries(fields).map(([column, value]) => stored(table, column, value))
    this.prepared(`UPDATE ${table} SET ${columns.map((column) => `${column} = ?`).join(', ')} WHERE id = ?`).run(
      ...values,
      id,
    )
  }

  remove<T extends TableName, const S extends string>(table: T, condition: Condition<T, S>, ...values: Value[]): void {
    this.disk.load()
    this.prepared(`DELETE FROM ${table} WHERE ${condition}`).run(...values)
  }

  /** Whether a version that somebody names was made with this data, or with newer data that this took the place of. */
  knowsVersion(version: Version): boolean {
    return wasGiven((sql) => this.prepared(sql), version)
  }

  /** Some of these rows, so that nobody waits for many; whether there were any. */
  removeSome<T extends TableName, const S extends string>(
    table: T,
    most: number,
    condition: Condition<T, S>,
    ...values: Value[]
  ): boolean {
    this.disk.load()
    return this.prepared(`DELETE FROM ${table} WHERE ${condition} LIMIT ${most}`).run(...values).changes > 0
  }

  /** Gives some of the space back that deleted rows have left; whether there was any. */
  shrink(): boolean {
    if (this.database.pragma('freelist_count', { simple: true }) === 0) return false
    this.database.pragma('incremental_vacuum(100)')
    return true
  }

  /** The log keeps what was deleted until it begins anew. Where a worker reads in it, that can wait. */
  emptyLog(): void {
    const patience = this.database.pragma('busy_timeout', { simple: true })
    this.database.pragma('busy_timeout = 0')
    this.database.pragma('wal_checkpoint(TRUNCATE)')
    this.database.pragma(`busy_timeout = ${patience}`)
  }

  /** All of it or nothing. */
  atomically<T>(work: () => T): T {
    return this.database.transaction(work).immediate()
  }

  /** Reads several things as they were at one moment, whatever the server writes meanwhile. */
  atOneMoment<T>(work: () => T): T {
    return this.database.transaction(work)()
  }

  /** Files and folders that what is written tells of: they are on the disk with it. */
  takeAlong(paths: readonly string[]): void {
    this.disk.load()
    for (const path of paths) this.files.add(path)
  }

  /**
   * Settled when all that was written so far is on the disk, in the order of the calls. After it has failed once it always
   * does: the system may have dropped what it could not write, and only a new start shows what is there.
   */
  onDisk(): Promise<void> {
    return this.disk.arrived()
  }

  /** Settled when `onDisk` has failed. */
  get broken(): Promise<unknown> {
    return this.disk.broken
  }

  get isClosed(): boolean {
    return !this.database.open
  }

  async close(): Promise<void> {
    await this.onDisk().catch((error) => log.error('not everything got to the disk', error))
    if (this.log !== undefined) closeSync(this.log)
    this.database.close()
    this.lock.close()
  }
}

/** The file for a worker, which only reads. */
export function openToRead(file: string): Store {
  const database = new Database(file, { readonly: true, timeout: 1000 })
  return new Store(database, database)
}
