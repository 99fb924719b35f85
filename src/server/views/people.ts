import type { Account, Id, PublicAccount, SignIn } from '#protocol'
import type { AccountRow } from '../store/rows'
import { areColleagues } from './shares'
import type { Viewer } from './viewer'

export function accountView({ store, accountId }: Pick<Viewer, 'store' | 'accountId'>): Account | undefined {
  const account = store.find('accounts', accountId)
  return account && ownAccount(account)
}

export function ownAccount({ id, createdAt, name, email, image, passwordHash, settings, info }: AccountRow): Account {
  return {
    id,
    createdAt,
    name,
    email,
    image,
    language: 'en',
    complete: true,
    onboarded: true,
    hasPassword: passwordHash !== undefined,
    twoFactor: false,
    teams: [],
    features: new Set(),
    ...info,
    userSettings: settings,
  }
}

/** Anybody's name and picture; the e-mail address only for people who share a work. */
export function publicAccount({ store, accountId }: Viewer, id: Id): PublicAccount | undefined {
  const account = store.find('accounts', id)
  if (!account) return undefined
  const { name, image, email } = account
  return { id, name, image, ...(areColleagues(store, accountId, id) && { email }) }
}

export function signInView({ store, accountId, sessionId }: Viewer): SignIn {
  const account = store.find('accounts', accountId)
  const session = sessionId === undefined ? undefined : store.find('sessions', sessionId)
  const hasPassword = account?.passwordHash !== undefined
  return {
    expiresAt: session?.expiresAt ?? 0,
    twoFactor: false,
    methods: hasPassword ? ['password'] : [],
    hasPassword,
    google: false,
    apple: false,
    unlockedUntil: session?.unlockedUntil,
  }
}
