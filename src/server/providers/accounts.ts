import type { SignInProvider } from '#protocol'
import { accountByEmail, createAccount, setUp } from '../accounts/accounts'
import { takeOver } from '../accounts/sign-in'
import type { Context } from '../context'
import { Refusal } from '../refusal'
import { confirmAddress } from '../sharing/confirmed-addresses'
import type { AccountRow } from '../store/rows'
import type { Identity } from './open-id'
import { providerNames } from './providers'

const identityId = (provider: SignInProvider, { subject }: Identity) => `${provider} ${subject}`

export function accountOfIdentity({ store }: Context, provider: SignInProvider, identity: Identity) {
  const known = store.find('identities', identityId(provider, identity))
  return known && store.find('accounts', known.accountId)
}

/** From now on whoever proves to be this at the provider gets into the account. */
export function connect(context: Context, provider: SignInProvider, identity: Identity, { id }: AccountRow): void {
  const { store } = context
  const owner = accountOfIdentity(context, provider, identity)
  if (owner && owner.id !== id) {
    throw new Refusal('invalid', ['Somebody else here signs in with this %1 account.', providerNames[provider]])
  }
  store.remove('identities', 'accountId = ? AND provider = ?', id, provider)
  store.insert('identities', {
    id: identityId(provider, identity),
    accountId: id,
    provider,
    createdAt: Date.now(),
  })
}

/**
 * The account that somebody gets into, a new one if need be. An account that already has a way in is never opened for the
 * address alone: whoever had that address before would get it.
 */
export function signInWith(context: Context, provider: SignInProvider, identity: Identity): AccountRow {
  const { store, services, network } = context
  const known = accountOfIdentity(context, provider, identity)
  if (known) return known
  const name = providerNames[provider]
  const { email } = identity
  if (!email)
    throw new Refusal('invalid', ['%1 names no confirmed email address of yours. Sign up with one here.', name])
  const other = accountByEmail(store, email)
  if (other && !other.info.isNew) {
    throw new Refusal('email-taken', [
      'You have an account with this email address already. Sign in as you did before, then connect %1 in your settings.',
      name,
    ])
  }
  if (!other) {
    services.signups.ask(network)
    services.signups.count(network)
  }
  const account = other ?? createAccount(store, email)
  if (other) takeOver(context, other)
  setUp(store, account, identity.name ? { name: identity.name } : {})
  confirmAddress(context, account)
  connect(context, provider, identity, account)
  return store.find('accounts', account.id)!
}
