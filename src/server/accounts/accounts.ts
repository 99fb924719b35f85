import { newId } from '#domain/ids'
import { isMailAddress } from '#domain/mail-address'
import { administersOrganization } from '../access'
import { invalid, Refusal } from '../refusal'
import type { AccountRow } from '../store/rows'
import type { Store } from '../store/store'

export const accountByEmail = (store: Store, email: string): AccountRow | undefined =>
  store.first('accounts', 'email = ?', email.trim())

/** The address, if it can be one and nobody has it yet. */
export function newAddress(store: Store, email: string): string {
  const address = email.trim()
  if (!isMailAddress(address)) throw invalid('Please enter a valid email address.')
  if (accountByEmail(store, address)) {
    throw new Refusal('email-taken', 'There is an account with this email address already. Please sign in.')
  }
  return address
}

/** "mara.lind@example.com" is called Mara Lind until she says otherwise. */
const nameFromEmail = (email: string): string =>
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

/** The address is the account's own now: it administers what it was named for. Teams are joined by their invitation. */
function takeOffices(store: Store, { id: accountId, email }: Pick<AccountRow, 'id' | 'email'>): void {
  for (const { id, organizationId } of store.list('organizationAdmins', 'email = ? AND accountId IS NULL', email)) {
    if (administersOrganization(store, accountId, organizationId)) store.remove('organizationAdmins', 'id = ?', id)
    else store.update('organizationAdmins', id, { accountId })
  }
}

export function confirmAddress(store: Store, account: AccountRow): void {
  const { id, confirmedAt = Date.now() } = account
  store.update('accounts', id, { confirmedAt })
  takeOffices(store, account)
}
