import type { SignInProvider } from '#protocol'
import { id } from '#protocol/shape'
import { findToken, keepToken, spendToken } from '../accounts/one-time-tokens'
import { startSession } from '../accounts/sign-in'
import { newToken } from '../accounts/tokens'
import { carryOut } from '../call'
import type { Context } from '../context'
import { logger } from '../log'
import { accountOfIdentity, connect, signInWith } from '../providers/accounts'
import type { Identity } from '../providers/open-id'
import type { Purpose } from '../providers/providers'
import { checked, Refusal } from '../refusal'
import { signUpForTeam } from '../teams/team-members'
import { proveSecondFactor } from '../two-factor/second-factor'
import { codeField } from './code-field'
import { informationPage } from './information-pages'
import { type Reply, redirect } from './replies'
import type { Route, RouteRequest } from './routes'

const log = logger('providers')
const longestSession = 3650

/** The page finds out there who is signed in. */
const signedIn = () => redirect('/oauth/signed-in')

/** Where a provider sends people back to, as it is registered there. */
const returnUrl = ({ services }: Context, provider: string) => `${services.linkUrl}/auth/callback/${provider}`

async function leave(context: Context, provider: string, purpose: Purpose): Promise<Reply> {
  const { visitor, services } = context
  const token = visitor.token ?? newToken(40)
  if (!visitor.token) context.newSession = { token, days: 0 }
  return redirect(await services.providers.begin(provider, purpose, token, returnUrl(context, provider)))
}

const codeForm = (context: Context, token: string, hint = '') =>
  informationPage(
    context,
    'One more step',
    `<form method="post" action="/auth/code/${token}">${codeField}<p>${hint}</p><button>Continue</button></form>`,
  )

async function enter(
  context: Context,
  provider: SignInProvider,
  identity: Identity,
  invitation: string | undefined,
): Promise<Reply> {
  const { account } = await carryOut(context, () => {
    if (!accountOfIdentity(context, provider, identity)) signUpForTeam(context, identity.email ?? '', invitation)
    return { account: signInWith(context, provider, identity) }
  })
  if (account.twoFactor) {
    const token = newToken()
    keepToken(context.store, 'second-step', account.id, token)
    return codeForm(context, token)
  }
  startSession(context, account.id, longestSession)
  return signedIn()
}

async function connectTo(context: Context, provider: SignInProvider, identity: Identity, accountId: string) {
  const { account } = context
  if (account.id !== accountId) throw new Refusal('forbidden', 'Somebody else is signed in here now.')
  await carryOut(context, () => {
    connect(context, provider, identity, account)
    context.changed([accountId], ['deskData'])
    return {}
  })
  return redirect('/desk?settings=account%2Fsecurity')
}

/** Tells the window that is waiting how it went; it alone knows what the token is bound to. */
function answerWindow(
  context: Context,
  answer: { requestId: string; accountId: string; token?: string; error?: string },
) {
  const message = JSON.stringify({ ...answer, origin: new URL(context.services.linkUrl).origin })
  return informationPage(context, answer.token ? 'Confirmed' : 'Not confirmed', '<p>You can close this window.</p>', {
    script: `new BroadcastChannel('reauthenticate-${answer.requestId}').postMessage(${message}); window.close()`,
  })
}

function confirm(context: Context, asked: { requestId: string; accountId: string }): Reply {
  const token = newToken()
  keepToken(context.store, 'reauthentication', asked.accountId, token, { requestId: asked.requestId })
  return answerWindow(context, { ...asked, token })
}

function vouchFor(
  context: Context,
  provider: SignInProvider,
  identity: Identity | undefined,
  { accountId, requestId }: Extract<Purpose, { kind: 'reauthenticate' }>,
): Reply {
  const asked = { requestId, accountId }
  if (!identity) return answerWindow(context, { ...asked, error: 'cancelled' })
  if (accountOfIdentity(context, provider, identity)?.id !== accountId)
    return answerWindow(context, { ...asked, error: 'other-account' })
  // A provider stands for the password, not for the code that is asked for beside it.
  if (!context.store.find('accounts', accountId)?.twoFactor) return confirm(context, asked)
  const token = newToken()
  keepToken(context.store, 'second-step', accountId, token, { requestId })
  return codeForm(context, token)
}

async function comeBack({ context, parts: [asked = ''], query }: RouteRequest): Promise<Reply> {
  const came = { state: query.get('state') ?? undefined, code: query.get('code') ?? undefined }
  const { token = '' } = context.visitor
  const { provider, purpose, identity } = await context.services.providers.finish(
    asked,
    came,
    token,
    returnUrl(context, asked),
  )
  if (purpose.kind === 'reauthenticate') return vouchFor(context, provider, identity, purpose)
  if (!identity) return redirect(purpose.kind === 'connect' ? '/desk?settings=account%2Fsecurity' : '/login')
  if (purpose.kind === 'connect') return connectTo(context, provider, identity, purpose.accountId)
  return enter(context, provider, identity, purpose.invitation)
}

/** Whoever comes by these addresses sees a page, also when it went wrong. */
const forPeople =
  (handle: Route['handle']): Route['handle'] =>
  async (request) => {
    try {
      return await handle(request)
    } catch (error) {
      if (!(error instanceof Refusal)) log.error('a sign-in failed', error)
      const text = error instanceof Refusal ? error.message : 'Something went wrong on our end.'
      const content = `<p>${text}</p><p><a href="/login">Back to the sign-in</a></p>`
      return informationPage(request.context, 'That did not work', content)
    }
  }

const signInRoute = (path: string, provider: SignInProvider): Route => ({
  method: 'GET',
  path,
  handle: forPeople(({ context, query }) =>
    leave(context, provider, { kind: 'sign-in', invitation: query.get('invitation') ?? undefined }),
  ),
})

export const providerRoutes: Route[] = [
  signInRoute('/auth/google-signin', 'google'),
  signInRoute('/auth/apple', 'apple'),
  {
    method: 'GET',
    path: '/auth/connect/:',
    handle: forPeople(({ context, parts: [provider = ''], query }) => {
      const found = findToken(context.store, 'connect', query.get('token') ?? '')
      if (!found || found.accountId !== context.accountId) {
        throw new Refusal('expired', 'This took too long. Please start again in your settings.')
      }
      spendToken(context.store, found)
      return leave(context, provider, { kind: 'connect', accountId: found.accountId })
    }),
  },
  {
    method: 'GET',
    path: '/auth/reauthenticate/:',
    handle: forPeople(({ context, parts: [provider = ''], query }) => {
      const accountId = checked(id, query.get('account'))
      const requestId = checked(id, query.get('request'))
      const { session, expiredFor } = context.visitor
      if ((session?.accountId ?? expiredFor) !== accountId) throw new Refusal('account-needed', 'Please sign in again.')
      return leave(context, provider, { kind: 'reauthenticate', accountId, requestId })
    }),
  },
  { method: 'GET', path: '/auth/callback/:', handle: forPeople(comeBack) },
  {
    method: 'POST',
    path: '/auth/callback/:',
    // A form of another site comes without our cookies. The address that it leads to gets them.
    isForm: true,
    fromElsewhere: true,
    handle({ parts: [provider = ''], params: { state, code } }) {
      const came = new URLSearchParams({ state: String(state ?? ''), ...(code ? { code: String(code) } : {}) })
      return redirect(`/auth/callback/${encodeURIComponent(provider)}?${came}`)
    },
  },
  {
    method: 'POST',
    path: '/auth/code/:',
    isForm: true,
    handle: forPeople(({ context, parts: [token = ''], params }) => {
      const { store } = context
      const found = findToken(store, 'second-step', token)
      const account = found && store.find('accounts', found.accountId)
      if (!account) throw new Refusal('expired', 'This took too long. Please sign in again.')
      try {
        proveSecondFactor(context, account, String(params.code ?? ''))
      } catch (error) {
        if (error instanceof Refusal) return codeForm(context, token, error.message)
        throw error
      }
      spendToken(store, found)
      const { requestId } = found.data
      if (typeof requestId === 'string') return confirm(context, { requestId, accountId: account.id })
      startSession(context, account.id, longestSession)
      return signedIn()
    }),
  },
]
