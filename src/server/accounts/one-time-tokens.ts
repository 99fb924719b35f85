import type { Id } from '#protocol'
import type { OneTimeTokenRow } from '../store/rows'
import type { Store } from '../store/store'
import { hashToken } from './tokens'

const minute = 60_000

/** What a token or code is good for, and for how long. */
export const lifetimes = {
  login: 2 * minute,
  'site-code': 2 * minute,
  connect: 2 * minute,
  reauthentication: 2 * minute,
  'second-step': 10 * minute,
  'two-factor': 30 * minute,
  'email-code': 10 * minute,
  'password-reset': 60 * minute,
  confirmation: 24 * 60 * minute,
}
export type TokenKind = keyof typeof lifetimes

/** Nobody can have somebody else's mailbox filled. */
const betweenLetters = 5 * minute

/** What went to the account by a letter just now, which still holds. */
export const sentLately = (store: Store, kind: TokenKind, accountId: Id): OneTimeTokenRow | undefined =>
  store.first(
    'oneTimeTokens',
    'kind = ? AND accountId = ? AND expiresAt > ?',
    kind,
    accountId,
    Date.now() + lifetimes[kind] - betweenLetters,
  )

/** Whoever asks for another one may be somebody else: those before it go on holding. */
const lasting: ReadonlySet<TokenKind> = new Set(['login', 'password-reset', 'confirmation'])

/** Remembers a token's hash. Codes are short, so they count only together with their account. */
export function keepToken(store: Store, kind: TokenKind, accountId: Id, token: string, data = {}): void {
  store.remove('oneTimeTokens', 'expiresAt < ?', Date.now())
  if (!lasting.has(kind)) store.remove('oneTimeTokens', 'kind = ? AND accountId = ?', kind, accountId)
  const expiresAt = Date.now() + lifetimes[kind]
  store.insert('oneTimeTokens', { id: hashToken(`${kind} ${token}`), kind, accountId, expiresAt, data })
}

/** Whose token it is, while it holds. */
export function findToken(store: Store, kind: TokenKind, token: string): OneTimeTokenRow | undefined {
  return store.first('oneTimeTokens', 'id = ? AND expiresAt > ?', hashToken(`${kind} ${token}`), Date.now())
}

/** Whoever got into the account before can't come back with a token of then. */
export const forgetTokens = (store: Store, accountId: Id): void =>
  store.remove('oneTimeTokens', 'accountId = ?', accountId)

/** A session that ends may have left some of these, and each opens a new one by itself. */
export const forgetLoginTokens = (store: Store, accountId: Id): void =>
  store.remove('oneTimeTokens', 'kind = ? AND accountId = ?', 'login', accountId)

export const spendToken = (store: Store, { id }: OneTimeTokenRow): void => store.remove('oneTimeTokens', 'id = ?', id)
