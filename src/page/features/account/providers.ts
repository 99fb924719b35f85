/*
 * Signs people in through outside providers, and connects providers to an account or disconnects
 * them. `oauth-sign-in` leaves the page for an address on the API server; on the way back
 * `enterSignedIn` fetches the current account, and `browser-signed-in` passes it to
 * `signInEffects` or falls back to the login page. Connecting takes two steps: the server is asked
 * for an address, then `provider-page-ready` opens it in the same window.
 */
import { defineEvents, defineSubscriptions, event, formState, type TopicEffects } from '#page/core'
import { remoteQuery, type SignInProvider } from '#protocol'
import { signInEffects } from './sign-in'

export const providerNames: Record<SignInProvider, string> = { google: 'Google', apple: 'Apple' }

/**
 * These paths are appended to `apiUrl`, or stand alone on the page's own origin if none is
 * configured. The `Record` type demands an entry for each provider.
 */
const addresses: Record<SignInProvider, string> = { google: '/auth/google-signin', apple: '/auth/apple' }

export const subscriptions = defineSubscriptions({
  'sign-in-providers': () => remoteQuery('sign-in-providers'),
})

/** Whoever comes back from a provider is signed in by a cookie; the page still has to learn as whom. */
export const enterSignedIn: TopicEffects = (_context, topic) => ({
  navigate: { path: '/oauth/signed-in', topic },
  remoteFetches: [
    {
      ...remoteQuery('current-account'),
      force: true,
      noOfflineCache: true,
      onSuccess: event('browser-signed-in'),
      onFailure: event('switch-topic', { topic: ['login'] }),
    },
  ],
})

export const events = defineEvents({
  'oauth-sign-in': ({ db }, { provider }) => {
    const { startQueryParams = {} } = db.sessionState
    const told = {
      via: startQueryParams['via'] ?? startQueryParams['utm_source'],
      // Whoever makes an account by a team's invitation has one of the team's.
      invitation: formState(db, 'signup').invitationToken,
    }
    // Absent and empty values are dropped here, since `URLSearchParams` would write an undefined
    // one as the text "undefined".
    const query = new URLSearchParams(Object.entries(told).filter((entry): entry is [string, string] => !!entry[1]))
    return {
      // The page is another one when they come back.
      storage: db.continueAt === undefined ? undefined : { current: { 'continue-at': db.continueAt } },
      openWindow: { url: `${db.env.clientConfig?.apiUrl ?? ''}${addresses[provider]}?${query}`, target: '_self' },
    }
  },
  'browser-signed-in': ({ db }) =>
    db.currentAccount && db.csrfToken !== undefined
      ? signInEffects(db, { account: db.currentAccount, csrfToken: db.csrfToken })
      : { dispatch: [event('switch-topic', { topic: ['login'] })] },

  'connect-provider': (_context, { provider }) => ({
    backendRequests: [
      {
        request: ['connect-provider', { provider }],
        requestKey: `provider ${provider}`,
        notifyError: true,
        onSuccess: event('provider-page-ready', {}),
      },
    ],
  }),
  'provider-page-ready': (_context, { response }) => response && { openWindow: { url: response.url, target: '_self' } },
  'disconnect-provider': (_context, { provider }) => ({
    backendRequests: [
      {
        request: ['disconnect-provider', { provider }],
        requestKey: `provider ${provider}`,
        notifyError: true,
      },
    ],
  }),
})
