/*
 * Finds accounts by email address and creates new ones, named after the part of the address before
 * the @.
 */
import { newId } from '#domain/ids'
import type { AccountRow } from './store/rows'
import type { Store } from './store/store'

export const accountByEmail = (store: Store, email: string): AccountRow | undefined =>
  store.first('accounts', 'email = ?', email.trim())

/** "mara.lind@example.com" is called Mara Lind until she says otherwise. */
const nameFromEmail = (email: string): string =>
  email
    .split('@')[0]!
    .split(/[._+-]+/)
    .filter(Boolean)
    .map((part) => part[0]!.toUpperCase() + part.slice(1))
    .join(' ')

/**
 * The address and the hash are stored just as given: the caller hashes the password, and nothing
 * here checks whether the address is taken.
 */
export function createAccount(store: Store, email: string, passwordHash: string): AccountRow {
  const account: AccountRow = {
    id: newId(),
    email,
    name: nameFromEmail(email),
    passwordHash,
    createdAt: Date.now(),
    settings: {},
    info: {},
  }
  store.insert('accounts', account)
  return account
}
