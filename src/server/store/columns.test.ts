/*
 * Runs the migrations on an empty in-memory database and compares the columns that SQLite reports
 * with the names in `columns`, so that the two can't drift apart.
 */
import Database from 'better-sqlite3'
import { expect, test } from 'vitest'
import { columns } from './columns'
import { migrate } from './opening'

test('each table has a column for each field of its rows, and none besides', () => {
  const database = new Database(':memory:')
  migrate(database, '')
  // Asking for `STRICT` leaves out SQLite's own tables, such as `sqlite_sequence`, which comes
  // with AUTOINCREMENT.
  const tables = database.prepare("SELECT name FROM sqlite_schema WHERE type = 'table' AND sql LIKE '%STRICT%'").pluck()
  const names = database.prepare('SELECT name FROM pragma_table_info(?) ORDER BY name').pluck()
  const inDatabase = Object.fromEntries((tables.all() as string[]).map((table) => [table, names.all(table)]))
  const ofRows = Object.entries(columns).map(([table, text]) => [table, text.replaceAll('*', '').split(' ').sort()])
  expect(inDatabase).toEqual(Object.fromEntries(ofRows))
})
