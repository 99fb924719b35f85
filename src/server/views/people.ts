/*
 * Shows accounts in three ways: to their owner, to others, and as the means of signing in. Secrets
 * such as the password's hash leave here only as a yes or no. What others get depends on the
 * shares both sides have and on whether either is a guest.
 */
import { assistantAccountId, assistantName } from '#domain/ids'
import type { Account, Id, PublicAccount, SignIn } from '#protocol'
import type { AccountRow } from '../store/rows'
import type { Store } from '../store/store'
import { areColleagues } from './shares'
import { teamsOfAccount } from './teams'
import type { Viewer } from './viewer'

export function accountView({ store, accountId }: Pick<Viewer, 'store' | 'accountId'>): Account | undefined {
  const account = store.find('accounts', accountId)
  return account && ownAccount(store, account)
}

export function ownAccount(store: Store, row: AccountRow): Account {
  const { id, createdAt, name, email, image, passwordHash, settings } = row
  // `isNew` is taken out so that the spread of `info` below doesn't carry it along; it is told as
  // `complete`, turned round.
  const { isNew, ...info } = row.info
  // The order counts: `info` comes after the defaults and replaces those it names, such as
  // `language`, and `userSettings` comes last.
  return {
    id,
    createdAt,
    name,
    // Nobody reads what is sent to a guest's own.
    email: info.guest ? '' : email,
    image,
    language: 'en',
    complete: !isNew,
    confirmed: row.confirmedAt !== undefined,
    onboarded: true,
    hasPassword: passwordHash !== undefined,
    twoFactor: row.twoFactor !== undefined,
    ...teamsOfAccount(store, row),
    features: new Set(),
    ...info,
    userSettings: settings,
  }
}

/** Anybody's name and picture; the e-mail address only for people with an account who share a work. */
export function publicAccount({ store, accountId }: Viewer, id: Id): PublicAccount | undefined {
  if (id === assistantAccountId) return { id, name: assistantName }
  const account = store.find('accounts', id)
  // An account that isn't found may still be among the former ones.
  if (!account) return store.find('formerAccounts', id)
  const { name, image, email, info } = account
  // One guest on either side is enough to keep the address back.
  const isAmongGuests = info.guest || store.find('accounts', accountId)?.info.guest
  return { id, name, image, ...(!isAmongGuests && areColleagues(store, accountId, id) && { email }) }
}

export function signInView({ store, accountId, sessionId }: Viewer): SignIn {
  const account = store.find('accounts', accountId)
  // Without a session `expiresAt` is 0 and `unlockedUntil` undefined.
  const session = sessionId === undefined ? undefined : store.find('sessions', sessionId)
  const hasPassword = account?.passwordHash !== undefined
  // With a password and Google, `methods` becomes password, google.
  const connected = store.column('identities', 'provider', 'accountId = ? ORDER BY provider', accountId)
  return {
    expiresAt: session?.expiresAt ?? 0,
    twoFactor: account?.twoFactor !== undefined,
    methods: [...(hasPassword ? (['password'] as const) : []), ...connected],
    hasPassword,
    google: connected.includes('google'),
    apple: connected.includes('apple'),
    unlockedUntil: session?.unlockedUntil,
  }
}
