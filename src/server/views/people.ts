import type { Account, Id, PublicAccount, SignIn } from '#protocol'
import type { AccountRow } from '../store/rows'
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

/** The works that an account has any share in, also through a membership that is over. */
const sharedWork = `
  accountId = ? AND EXISTS (
    SELECT 1 FROM memberships AS other
    WHERE other.accountId = ? AND other.removedAt IS NULL AND memberships.removedAt IS NULL AND (
      other.projectId = memberships.projectId OR other.scriptId = memberships.scriptId OR
      other.draftId = memberships.draftId))`

/** Anybody's name and picture; the e-mail address only for people who share a work. */
export function publicAccount({ store, accountId }: Viewer, id: Id): PublicAccount | undefined {
  const account = store.find('accounts', id)
  if (!account) return undefined
  const { name, image, email } = account
  const known = id === accountId || store.column('memberships', 'id', sharedWork, id, accountId).length > 0
  return { id, name, image, ...(known && { email }) }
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
