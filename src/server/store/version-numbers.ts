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
  const last = lastNumber(database)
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

const lastNumber = (database: Database.Database): Version =>
  (database.prepare("SELECT seq FROM sqlite_sequence WHERE name = 'latestChanges'").pluck().get() as Version) ?? 0

/** Whether this version was made with this data, and not with newer data that has been lost. */
export function wasGiven(database: Database.Database, version: Version): boolean {
  const skipped = database.prepare('SELECT 1 FROM skippedVersions WHERE after < ? AND upTo >= ?')
  return version <= lastNumber(database) && skipped.get(version, version) === undefined
}
