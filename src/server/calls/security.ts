/*
 * Renews, ends and locks sessions, and lets people set their password, name and language. Slow or
 * failing checks, such as proving or hashing a password, happen in `prepare`, and its result
 * reaches `run` as the last argument, where the changes are stored. Calls with the right
 * `unlocked` ask for more than being signed in, and `reauthenticate` is where a session with
 * `unlockedUntil` can be had.
 */
import { createHash } from 'node:crypto'
import { flag, id, oneOf, optional, record, text, textUpTo } from '#protocol/shape'
import { signedIn, unlocked } from '../access'
import { setUp } from '../accounts/accounts'
import { findToken, forgetLoginTokens, keepToken, spendToken } from '../accounts/one-time-tokens'
import { changePassword, endSessions, provesPassword, startSession } from '../accounts/sign-in'
import { hashPassword, newToken } from '../accounts/tokens'
import { call } from '../call'
import type { Context } from '../context'
import { profileChanged } from '../news'
import { invalid, notFound, Refusal } from '../refusal'
import type { AccountRow } from '../store/rows'
import { proveSecondFactor } from '../two-factor/second-factor'

const minute = 60_000
const validityDays = { '30-days': 30, '3-months': 90, '1-year': 365 } as const

/** A provider vouched for somebody in another window; whoever asked for that, and nobody else, knows the verifier. */
function provesIdentity({ store }: Context, { id }: AccountRow, token: string, verifier: string): boolean {
  // Looks only among tokens that were kept for this purpose.
  const found = findToken(store, 'reauthentication', token)
  if (!found) return false
  // Spent before the comparison, so a token is good for one try even if the account or the
  // verifier turns out wrong.
  spendToken(store, found)
  // `requestId` is compared with the SHA-256 hash of the verifier in base64url. The verifier
  // itself isn't stored with the token, so it has to come from whoever made the request.
  return found.accountId === id && found.data.requestId === createHash('sha256').update(verifier).digest('base64url')
}

export const securityCalls = [
  call('reauthenticate', {
    params: record({
      accountId: id,
      token: optional(text),
      verifier: optional(text),
      password: optional(textUpTo(1000)),
      code: optional(text),
      validity: optional(oneOf('30-days', '3-months', '1-year')),
      unlock: optional(flag),
      sessionDays: optional(oneOf(0, 3650)),
    }),
    // Only the account that the session belongs to, or belonged to, can renew it.
    right({ visitor, store }, { accountId }) {
      // `expiredFor` stands in when the session has run out, so that its owner can still renew it.
      // If neither is there, `owner` is undefined and no account matches.
      const owner = visitor.session?.accountId ?? visitor.expiredFor
      const account = owner === accountId ? store.find('accounts', accountId) : undefined
      if (!account) throw new Refusal('account-needed', 'Your session has expired. Please sign in again.')
      return account
    },
    async prepare(context, { password = '', code, token, verifier = '' }, account) {
      // A token takes precedence, and a password sent along with it isn't looked at.
      const proven = token
        ? provesIdentity(context, account, token, verifier)
        : await provesPassword(context, account.email, account, password)
      // Not 401: the session itself may be all right.
      if (!proven) throw new Refusal('wrong-credentials', 'Could not re-authenticate. Please try again.', {}, 422)
      // The second factor is asked for only beside a password, and only once that has proved
      // right. A token from a provider does without it.
      if (!token) proveSecondFactor(context, account, code)
    },
    run(context, { validity, unlock, sessionDays }, account) {
      // A `sessionDays` of 0 comes first, then the chosen validity, so '3-months' gives 90.
      // Without either, the new session gets as many days as the present one, or 3650 if there is
      // none.
      const days = sessionDays === 0 ? 0 : validity ? validityDays[validity] : (context.visitor.session?.days ?? 3650)
      // With `unlock` the session starts out unlocked for 15 * 60,000 = 900,000 milliseconds.
      return startSession(context, account.id, days, unlock ? Date.now() + 15 * minute : undefined)
    },
  }),
  call('end-session', {
    params: record({ sessionId: id }),
    right: unlocked,
    run(context, { sessionId }, account) {
      const { store, services } = context
      // A session of somebody else gets the same answer as one that doesn't exist.
      if (store.find('sessions', sessionId)?.accountId !== account.id) throw notFound()
      services.sessions.end(sessionId)
      // Login tokens of the account go too, or one handed out earlier could still open a new
      // session.
      forgetLoginTokens(store, account.id)
      // Put off with `afterwards`, so the connection isn't closed while the call is still at work.
      context.afterwards(() => services.connections.closeSession(sessionId))
    },
  }),
  call('lock-settings', {
    params: record({}),
    right: signedIn,
    run({ store, visitor }) {
      if (visitor.session) store.update('sessions', visitor.session.id, { unlockedUntil: undefined })
    },
  }),
  call('set-password', {
    params: record({ password: textUpTo(1000) }),
    right: unlocked,
    async prepare(_context, { password }) {
      // Checked before the costly hashing begins.
      if (password.length < 8) throw invalid('Passwords have at least 8 characters.')
      return hashPassword(password)
    },
    run(context, _params, account, passwordHash) {
      changePassword(context, account.id, passwordHash, context.visitor.session?.id)
      context.include(['currentAccount'])
    },
  }),
  call('set-up-account', {
    params: record({ name: textUpTo(200), password: textUpTo(1000) }),
    right({ account }) {
      // `isNew` marks an account whose setup is still to come. Once that is done, name and
      // password are changed by the calls for unlocked sessions.
      if (!account.info.isNew) throw invalid('This account is set up already.')
      return account
    },
    async prepare(_context, { name, password }) {
      // A name of nothing but spaces counts as empty, and `run` stores it trimmed.
      if (name.trim() === '') throw invalid('Name cannot be empty')
      if (password.length < 8) throw invalid('Password needs 8 characters minimum')
      return hashPassword(password)
    },
    run(context, { name }, account, passwordHash) {
      setUp(context.store, account, { name: name.trim(), passwordHash })
      endSessions(context, account.id, context.visitor.session?.id)
      context.changed([account.id], ['currentAccount'], ['deskData'])
    },
  }),
  call('update-profile', {
    params: record({ name: optional(textUpTo(200)), language: optional(oneOf('en', 'fr')) }),
    right: unlocked,
    run(context, { name, language }, account) {
      // A name that is left out passes, because `undefined` isn't the empty string. One that is
      // given must hold more than spaces.
      if (name?.trim() === '') throw invalid('Name is required!')
      // Writes only what was sent. The language lies in `info`, so the rest of that is spread
      // around it.
      context.store.update('accounts', account.id, {
        ...(name !== undefined && { name: name.trim() }),
        ...(language && { info: { ...account.info, language } }),
      })
      profileChanged(context, account.id)
    },
  }),
  call('create-login-token', {
    params: record({}),
    right: signedIn,
    run({ store }, _params, account) {
      const loginToken = newToken()
      // The token is kept for the account before it goes out in the answer.
      keepToken(store, 'login', account.id, loginToken)
      return { loginToken }
    },
  }),
]
