/*
 * Writes a class straight into the server's database file, without asking the server. One team row
 * marked as a classroom and one member row for each client go in together in a transaction, so a
 * failure leaves nothing behind. The clients must have signed up already, since their account ids
 * lead to the emails.
 */
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { newId } from '#domain/ids'
import { encode, type Id } from '#protocol'
import type { TestClient } from './client'

/** A class as it is when everybody has come: the first is its teacher. */
export function classroomOf(dataFolder: string, [teacher, ...students]: readonly TestClient[], name = 'Writing'): Id {
  const database = new Database(join(dataFolder, 'velmora.sqlite'), { fileMustExist: true, timeout: 10_000 })
  const [id, now] = [newId(), Date.now()]
  const emailOf = database.prepare('SELECT email FROM accounts WHERE id = ?').pluck()
  const columns = '(id, teamId, email, accountId, isAdmin, createdAt)'
  const enrol = database.prepare(`INSERT INTO teamMembers ${columns} VALUES (?, ?, ?, ?, ?, ?)`)
  database.transaction(() => {
    database
      .prepare('INSERT INTO teams (id, name, isGroup, createdAt, settings, templateIds) VALUES (?, ?, 0, ?, ?, ?)')
      .run(id, name, now, encode({ classroom: true }), encode(new Set()))
    // Only the row whose account is the teacher's gets `isAdmin` 1.
    for (const { accountId } of [teacher!, ...students])
      enrol.run(newId(), id, emailOf.get(accountId), accountId, accountId === teacher!.accountId ? 1 : 0, now)
  })()
  database.close()
  return id
}
