import { randomInt } from 'node:crypto'
import type Database from 'better-sqlite3'
import type { Version } from '#protocol'

const beginning = Date.UTC(2026)
/** More than any server writes in a millisecond. */
const perMillisecond = 1000

/**
 * Versions are numbered through all drafts, and no number is ever given twice, also where an older copy of the data took
 * the place of this one: each start goes on from a number that belongs to its moment. So whatever a browser holds of the
 * time that was lost with the newer data tells so by its number, however the copy was made.
 */
export function beginNumbers(database: Database.Database): void {
  const last = lastNumber((sql) => database.prepare(sql))
  const ofNow = (Date.now() - beginning) * perMillisecond
  // Without a clock that goes on, chance keeps the numbers apart.
  const next = ofNow > last ? ofNow : last + randomInt(2 ** 32)
  database.transaction(() => {
    const { changes } = database.prepare('UPDATE skippedVersions SET upTo = ? WHERE upTo = ?').run(next, last)
    if (changes === 0) database.prepare('INSERT INTO skippedVersions VALUES (?, ?)').run(last, next)
    database.prepare("DELETE FROM sqlite_sequence WHERE name = 'latestChanges'").run()
    database.prepare("INSERT INTO sqlite_sequence VALUES ('latestChanges', ?)").run(next)
  })()
}

type Prepare = (sql: string) => Database.Statement

const lastNumber = (prepare: Prepare): Version =>
  (prepare("SELECT seq FROM sqlite_sequence WHERE name = 'latestChanges'").pluck().get() as Version) ?? 0

/** Whether this version was made with this data, and not with newer data that has been lost. */
export function wasGiven(prepare: Prepare, version: Version): boolean {
  const skipped = prepare('SELECT 1 FROM skippedVersions WHERE after < ? AND upTo >= ?')
  return version <= lastNumber(prepare) && skipped.get(version, version) === undefined
}
