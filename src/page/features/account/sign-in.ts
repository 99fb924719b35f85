import { type AppDb, type EffectsMap, event, mergeEffects, set, type Topic } from '#page/core'
import type { Account } from '#protocol'
import { continueTarget } from './continue-target'
import { setSession } from './session-state'
import type { AfterSignIn, NewSession } from './types'
import { noteUsedClient } from './used-clients'

/** A new account answers some questions before it sees its desk. */
const firstScreen = ({ complete, onboarded }: Account, wanted: Topic): Topic =>
  complete && onboarded ? wanted : ['welcome']

/** Where the page speaks another language than whoever came, it begins anew, where they were going. */
const inOwnLanguage = ({ env }: AppDb, { guest, language }: Account): string | undefined =>
  !env.native && !guest && language !== undefined && language !== (env.locale ?? 'en') ? '/' : undefined

/**
 * What every way of signing in ends with: the account in the state, its session in the browser's storage, and the
 * screen that the visitor came for.
 */
export function signInEffects(
  db: AppDb,
  { account, token, csrfToken }: NewSession,
  { topic = ['desk'], onSuccess }: AfterSignIn = {},
): EffectsMap {
  const keptToken = db.env.native ? token : undefined
  const wanted = continueTarget(db)
  const next = firstScreen(account, topic)
  // A new account gets there once it has a name and a password.
  const target = (account.complete ? wanted : undefined) ?? inOwnLanguage(db, account)
  return mergeEffects(
    {
      storage: {
        current: {
          'current-account': account,
          'auth-token': keptToken,
          'account-deleted': undefined,
          'has-logged-in': true,
          'continue-at': account.complete ? undefined : wanted,
          ...(target !== undefined && { 'last-topic': target === wanted ? ['desk'] : topic }),
        },
      },
      dbUpdates: [
        set(['currentAccount'], account),
        set(['authToken'], keptToken),
        set(['csrfToken'], csrfToken),
        set(['continueAt'], account.complete ? undefined : wanted),
        ...setSession({ signInCount: (db.sessionState.signInCount ?? 0) + 1, reauthPending: false }),
      ],
    },
    { channel: 'connect' },
    // What the one before could read is not for everybody.
    db.currentAccount && db.currentAccount.id !== account.id && db.currentAccount.email !== account.email
      ? { localDb: [{ query: ['db/clear', { keepWip: true }] }] }
      : undefined,
    noteUsedClient(db, account),
    target === undefined
      ? { dispatch: [event('switch-topic', { topic: next, force: true, onSuccess })] }
      : { openWindow: { url: target, target: '_self' } },
  )
}

/** A guest has no account: the token of the invitation lets the same browser open that draft again. */
export function guestSignInEffects(db: AppDb, answer: NewSession, guestToken: string, topic: Topic): EffectsMap {
  const [, draftId = ''] = topic
  const tokens = { ...db.env.guestTokens, [draftId]: guestToken }
  return mergeEffects(signInEffects(db, answer, { topic }), {
    storage: { local: { 'guest-tokens': tokens } },
    dbUpdates: [set(['env', 'guestTokens'], tokens)],
  })
}
