/*
 * Tries each step that changes stored data on a database as it was just before that step. `fill`
 * puts made-up rows into the tables of that time, `openStore` then runs the step and those after
 * it, and the store's answers are compared with the rows from before, apart from what `updates`
 * says has changed. Another test makes sure that `updates` leaves out no such step. Each case has
 * a directory of its own in one temporary folder, which goes at the end.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterAll, expect, test } from 'vitest'
import { encode } from '#protocol'
import { documentAt } from '../sync/stored-version'
import { transitColumns } from './columns'
import { migrations } from './migrations'
import { migrate, openStore } from './opening'
import type { Tables } from './rows'

const folder = mkdtempSync(join(tmpdir(), 'velmora-migrations-'))
afterAll(() => rmSync(folder, { recursive: true }))

type Row = Record<string, unknown>
type Rows = Readonly<Record<string, readonly Row[]>>

interface Column {
  name: string
  type: 'TEXT' | 'INTEGER' | 'BLOB'
}

/**
 * `tagOrder` can be given on its own, so that an expected value can hold a matcher in place of
 * exact ids.
 */
const info = (tags: object, tagOrder: unknown = Object.keys(tags)) => ({
  settings: { departments: ['Sound'], production: { tags, tagOrder } },
})
/**
 * It has a category and no language, so both steps that rewrite `info` have to leave it as it is.
 */
const boats = info({ boats: { label: 'Boats' } })
const inFrench = (label: string) => {
  const { settings } = info({ cast: { id: 'cast', label, kind: 'tag/cast' } })
  return { settings: { ...settings, production: { ...settings.production, language: 'fr' } } }
}
/** What steps read of every project and account. */
const usual: Rows = { projects: [{ ownerId: 'other', info: boats }], accounts: [{}, { id: 'other', email: 'other' }] }

/** They are called the same in every table, also in those of that time. */
const inTransit = new Set(Object.values(transitColumns).flatMap((columns) => [...columns]))

/**
 * Text says the name of its own column, so a value that ends up in a wrong column is noticed.
 */
function madeUp({ name, type }: Column): unknown {
  if (type !== 'TEXT') return type === 'INTEGER' ? 1 : Buffer.from(name)
  return inTransit.has(name) ? { said: name } : name
}

/** A row in each table of that time, which has the table's name as its id, and belongs to the rows of others. */
function fill(database: Database.Database, given: Rows): Rows {
  const tables = database.prepare("SELECT name FROM sqlite_schema WHERE type = 'table' AND sql LIKE '%STRICT%'").pluck()
  const filled = (tables.all() as string[]).map((table) => {
    const columns = database.pragma(`table_info(${table})`) as Column[]
    const links = database.pragma(`foreign_key_list(${table})`) as { from: string; table: string }[]
    // Later spreads win: made-up values, then the id, then the links. The id of `statusHistory` is
    // a number and stays 1, while that of `heads` refers to a draft and so becomes 'drafts'.
    const row: Row = {
      ...Object.fromEntries(columns.map((column) => [column.name, madeUp(column)])),
      ...(columns[0]!.name === 'id' && columns[0]!.type === 'TEXT' && { id: table }),
      ...Object.fromEntries(links.map((link) => [link.from, link.table])),
    }
    const names = columns.map(({ name }) => name)
    const insert = database.prepare(`INSERT INTO ${table} (${names}) VALUES (${names.map(() => '?')})`)
    // A table that isn't mentioned gets one row; fields that are given win over links, too.
    const rows = (given[table] ?? [{}]).map((fields) => ({ ...row, ...fields }) as Row)
    // Encodes only on the way in: the rows returned keep their objects, to be compared with what
    // the store has decoded.
    for (const each of rows) insert.run(names.map((name) => (inTransit.has(name) ? encode(each[name]) : each[name])))
    return [table, rows] as const
  })
  return Object.fromEntries(filled)
}

/**
 * Totals of 1000, 1200 and 1500 for one account and script become 200 and 300 words, and the row
 * with 1000 goes.
 */
const month = (id: string, day: string, total: number) => ({ id, day, total })
const handedIn = (id: string, scriptId: string, projectId = 'projects') => ({ id, scriptId, projectId })
/**
 * The assignment belongs to 'accounts', and so do the script 'scripts' and the project 'given';
 * either is enough for `wasTheirs` to be 1. In `own`, both script and project belong to 'other',
 * which gives 0.
 */
const taught = [handedIn('given script', 'scripts'), handedIn('given series', 'own', 'given')]
const own = handedIn('own script', 'own')

/** What a step is about, as it stands there before, and what becomes of it. */
const updates: Record<string, [before: Rows, after?: Rows]> = {
  'whose API key it is': [{}, { apiKeys: [{ makerId: 'other' }] }],
  'documents of snapshots are packed, in a table of their own': [
    { snapshots: [{}, { id: 'later', changeId: 2, document: { said: 'more' } }] },
  ],
  'older changes are packed': [{}],
  'categories for the breakdown of older projects': [
    { projects: [{ info: boats }, { id: 'older', info: info({}) }] },
    { projects: [{ info: boats }, { info: info({}, expect.arrayContaining([expect.any(String)])) }] },
  ],
  'words of each day in the writing month': [
    { monthDays: [month('before', '', 1000), month('second', '2026-11-02', 1500), month('first', '2026-11-01', 1200)] },
    {
      monthDays: [
        { ...month('second', '2026-11-02', 1500), words: 300 },
        { ...month('first', '2026-11-01', 1200), words: 200 },
      ],
    },
  ],
  'works that were handed in': [
    {
      assignments: [{ ownerId: 'accounts' }],
      scripts: [{}, { id: 'own', ownerId: 'other' }],
      projects: [...usual.projects!, { id: 'given', info: boats }],
      submissions: [...taught, own],
    },
    { handedInWorks: [...taught.map((work) => ({ ...work, wasTheirs: 1 })), { ...own, wasTheirs: 0 }] },
  ],
  // Nobody could tell them apart before: what a teacher saw as handed in stays so.
  'works that are begun and not yet handed in': [
    { assignments: [{}], scripts: [{}], submissions: [{ createdAt: 7 }] },
    { submissions: [{ handedInAt: 7 }] },
  ],
  'the usual categories in the language of their project': [
    { projects: [{ info: boats }, { id: 'french', info: inFrench('Cast') }] },
    { projects: [{ info: boats }, { info: inFrench('Rôles') }] },
  ],
}

/**
 * Looks at the start of every line, as a step can have many statements. Adding a column or
 * dropping an index doesn't count, but renaming a table does.
 */
const changesRows = /^\s*(UPDATE|DELETE|INSERT|DROP TABLE|ALTER TABLE \w+ (RENAME|DROP))\b/m

test('every step that changes what is stored is tried here', () => {
  // A function can't be searched for SQL, so it counts as changing.
  const changing = migrations.filter(({ run }) => typeof run !== 'string' || changesRows.test(run))
  // Compares arrays, so the entries of `updates` have to stand in the order of the steps.
  expect(Object.keys(updates)).toEqual(changing.map(({ name }) => name))
})

test.each(Object.entries(updates))('%s: whatever was there says the same afterwards', async (name, [before, after]) => {
  const data = mkdtempSync(join(folder, 'data-'))
  const database = new Database(join(data, 'velmora.sqlite'))
  // Tables are filled one after another, and a row can refer to one that comes later, as accounts
  // do to teams.
  database.pragma('foreign_keys = OFF')
  const step = migrations.findIndex((each) => each.name === name)
  // The slice ends before the step itself, which is left to `openStore`. Later steps run as well,
  // so what is expected is the state after the last of them.
  migrate(database, data, migrations.slice(0, step))
  // `before` replaces all usual rows of a table, not single ones. Changes and snapshots are taken
  // out because they aren't found again as they were: one table has a new name, the other has lost
  // its documents.
  const { changes, snapshots = [], ...rows } = fill(database, { ...usual, ...before })
  database.close()
  const store = openStore(data)
  for (const { document, ...snapshot } of snapshots) {
    expect(store.find('snapshots', snapshot.id as string)).toMatchObject(snapshot)
    // Where a case begins after documents were packed, the rows have no `document` to compare.
    if (document) expect(documentAt(store, 'drafts', snapshot.changeId as number)).toEqual(document)
  }
  // The numbers of versions go on from the last one.
  const renamed = changes && { latestChanges: changes }
  const expected: Rows = { ...rows, ...renamed, skippedVersions: [{ after: 1 }], ...after }
  // Arrays must have equal length here, so a lost or additional row fails, while columns that came
  // later are ignored.
  for (const [table, said] of Object.entries(expected))
    expect(store.list(table as keyof Tables, 'true'), table).toMatchObject(said)
  await store.close()
})
