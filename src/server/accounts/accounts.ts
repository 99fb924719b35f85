import { newId } from '#domain/ids'
import { isMailAddress, plainMailAddress } from '#domain/mail-address'
import { invalid, Refusal } from '../refusal'
import type { AccountRow } from '../store/rows'
import type { Store } from '../store/store'

export const accountByEmail = (store: Store, email: string): AccountRow | undefined =>
  store.first('accounts', 'email = ?', plainMailAddress(email))

export function soundAddress(email: string): string {
  const address = plainMailAddress(email)
  if (!isMailAddress(address)) throw invalid('Please enter a valid email address.')
  return address
}

/** The address, if it can be one and nobody has it yet. */
export function newAddress(store: Store, email: string): string {
  const address = soundAddress(email)
  if (accountByEmail(store, address)) {
    throw new Refusal('email-taken', 'There is an account with this email address already. Please sign in.')
  }
  return address
}

/** "mara.lind@example.com" is called Mara Lind until she says otherwise. */
export const nameFromEmail = (email: string): string =>
  email
    .split('@')[0]!
    .split(/[._+-]+/)
    .filter(Boolean)
    .map((part) => part[0]!.toUpperCase() + part.slice(1))
    .join(' ')

/** An account that only its first session leads to, until somebody has set it up. */
export function createAccount(store: Store, email: string, name = nameFromEmail(email)): AccountRow {
  const account: AccountRow = {
    id: newId(),
    email,
    name,
    createdAt: Date.now(),
    settings: {},
    info: { isNew: true },
  }
  store.insert('accounts', account)
  return account
}

/** It has a name and a way in. */
export function setUp(
  store: Store,
  { id, info }: AccountRow,
  fields: Partial<AccountRow> = {},
  more: AccountRow['info'] = {},
): void {
  const { isNew: _isOver, ...rest } = info
  store.update('accounts', id, { ...fields, info: { ...rest, ...more } })
}
