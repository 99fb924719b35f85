/*
 * Connects an account to an outside sign-in provider and disconnects it again, and tells which
 * providers and client sites this server knows. Connecting only prepares the way: the call keeps a
 * one-time token for the account and answers with the address to go on to.
 */
import type { SignInProvider } from '#protocol'
import { oneOf, record, text, tuple } from '#protocol/shape'
import { confirmed, signedIn, unlocked } from '../access'
import { keepToken } from '../accounts/one-time-tokens'
import { newToken } from '../accounts/tokens'
import { call, query } from '../call'
import { invalid, notFound } from '../refusal'

/**
 * Both calls take only these two names, so the provider can go into a path as it is.
 */
const provider = record({ provider: oneOf<SignInProvider>('google', 'apple') })

export const providerCalls = [
  call('connect-provider', {
    params: provider,
    right: confirmed,
    run({ store, from }, { provider }, { id }) {
      const token = newToken()
      // Kept under the account's id before the address is handed out, so the token can be matched
      // to the account when it comes back.
      keepToken(store, 'connect', id, token)
      return { url: `${from.url}/auth/connect/${provider}?token=${token}` }
    },
  }),
  call('disconnect-provider', {
    params: provider,
    right: unlocked,
    run(context, { provider }, { id, passwordHash }) {
      // Without a password, the account might lose its last way to sign in.
      if (!passwordHash) throw invalid('Set a password before disconnecting.')
      context.store.remove('identities', 'accountId = ? AND provider = ?', id, provider)
      context.changed([id], ['deskData'])
    },
  }),
]

export const providerQueries = [
  query('sign-in-providers', tuple(), ({ services: { providers, mailer } }) => ({
    list: providers.names,
    sendsMail: !mailer.isOutbox,
  })),
  query('oauth-clients', tuple(text), (context, siteId) => {
    signedIn(context)
    const site = context.services.sites.find(({ id }) => id === siteId)
    if (!site) throw notFound()
    return { name: site.name }
  }),
]
