import type { Id, Time } from '#protocol'
import type { Context } from '../context'
import { dropWaitingMails } from '../mail/invitations'
import { Refusal } from '../refusal'
import type { AccountRow } from '../store/rows'
import { forgetLoginTokens, forgetTokens } from './one-time-tokens'
import { passwordMatches } from './tokens'
import { ofMany, ofNetwork } from './tries'

/**
 * By what wrong passwords are counted: together with those who guess in the same network, and with all who guess at the
 * account. A browser that was signed in to it before counts for itself, so that nobody else can shut its owner out.
 */
function keysOf(
  { services, visitor, from, network }: Context,
  name: string,
  account: AccountRow | undefined,
): string[] {
  const ofAccount = `account ${account?.id ?? name.trim().toLowerCase()}`
  const known = [visitor, services.sessions.visitor(from.lastSession)].find(
    ({ session, expiredFor }) => account && (session?.accountId ?? expiredFor) === account.id,
  )
  if (known) return [`${ofAccount} by ${known.csrfToken}`]
  return [`${ofAccount} from ${network}`, ofMany(ofAccount), ofNetwork(network, 'password')]
}

/** Whether this is the account's password. Failures are counted; without an account it takes as long and always fails. */
export async function provesPassword(
  context: Context,
  name: string,
  account: AccountRow | undefined,
  password: string,
): Promise<boolean> {
  const { tries } = context.services
  const keys = keysOf(context, name, account)
  const mayTry = () => tries.ask(...keys)
  mayTry()
  // Asked again for those who guess a thousand times at once: all of them began before the first one had failed.
  const matches = await passwordMatches(password, account?.passwordHash, mayTry)
  mayTry()
  if (matches) tries.forget(keys[0]!)
  else tries.count(...keys)
  return matches
}

/** Everybody who is in the account is out of it, but for one session. */
export function endSessions(context: Context, accountId: Id, staying?: Id): void {
  const { sessions, connections } = context.services
  forgetLoginTokens(context.store, accountId)
  for (const { id } of sessions.ofAccount(accountId)) {
    if (id === staying) continue
    sessions.end(id)
    context.afterwards(() => connections.closeSession(id))
  }
}

/**
 * Somebody proved to have the address of an account that others may have begun with it. Nothing of theirs stays: no
 * session, no provider that lets them in, and no email in the owner's name.
 */
export function takeOver(context: Context, account: AccountRow): void {
  context.store.remove('identities', 'accountId = ?', account.id)
  dropWaitingMails(context, account)
  endSessions(context, account.id)
}

/** Whoever only typed an address, and nothing else, can begin anew; so can the person whose address it is. */
export function forgetUnfinished(context: Context, account: AccountRow | undefined): void {
  const { store } = context
  if (!account?.info.isNew || account.confirmedAt || store.first('memberships', 'accountId = ?', account.id)) return
  endSessions(context, account.id)
  store.remove('accounts', 'id = ?', account.id)
}

/** Sets a password. Whatever was opened with the old one is over: tokens on their way, and all sessions but one. */
export function changePassword(context: Context, accountId: Id, passwordHash: string, staying?: Id): void {
  context.store.update('accounts', accountId, { passwordHash })
  forgetTokens(context.store, accountId)
  endSessions(context, accountId, staying)
}

/**
 * Gives whoever asks a new session. Its token goes into the cookie; only native shells also get to read it. The session
 * that the request came with is over, its sockets stay until the page has connected again.
 */
export function startSession(
  context: Context,
  accountId: Id,
  days: number,
  unlockedUntil?: Time,
): { token?: string; csrfToken: string } {
  const { services, visitor, from } = context
  if (from.connection) throw new Refusal('bad-request', "A new session can't be asked for over the socket.")
  const { token, csrfToken } = services.sessions.open(accountId, days, unlockedUntil)
  if (visitor.session) services.sessions.end(visitor.session.id)
  context.newSession = { token, days, isAccounts: true }
  return { csrfToken, ...(from.isShell && { token }) }
}
