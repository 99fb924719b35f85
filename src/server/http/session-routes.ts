/*
 * Opens and ends sessions: greeting a browser, signing in with a password or a login token,
 * signing up, signing out, and taking in unsaved work from somebody whose session ended. A sign-in
 * or sign-up first settles on an account row and only then starts the session, whose fields go
 * into the same answer. Greeting and signing out set `context.newSession` instead, which carries
 * the browser's next token. Work that has to be awaited, such as encoding or a first version, is
 * done before the store is written.
 */
import { keyText } from '#domain/paths'
import type {
  Id,
  LoginRequest,
  RecoveryAnswer,
  RecoveryRequest,
  SignInAnswer,
  SignupRequest,
  VisitorAnswer,
} from '#protocol'
import { anything, id, list, object, oneOf, optional, record, type Shape, text, textUpTo, upTo } from '#protocol/shape'
import { topic } from '#protocol/shapes/topics'
import { accountByEmail, createAccount, newAddress, soundAddress } from '../accounts/accounts'
import { askToConfirm } from '../accounts/confirmation'
import { findToken, forgetLoginTokens, sentLately, spendToken } from '../accounts/one-time-tokens'
import { idOfSettled, keepForRecovery } from '../accounts/recoveries'
import { forgetUnfinished, provesPassword, startSession } from '../accounts/sign-in'
import { csrfTokenOf, newToken } from '../accounts/tokens'
import { carryOut } from '../call'
import type { Context } from '../context'
import { encodeLong } from '../long-transit'
import { checked, invalid, Refusal } from '../refusal'
import { createScript, firstVersion } from '../scripts/scripts'
import type { AccountRow } from '../store/rows'
import { signUpForTeam } from '../teams/team-members'
import { proveSecondFactor } from '../two-factor/second-factor'
import { ownAccount } from '../views'
import { data } from './replies'
import type { Route } from './routes'

const password = textUpTo(1000)

/**
 * Both ways to sign in share this shape, so everything but the length is optional and the handler
 * chooses between them. A length outside the four, such as 7, is refused before any password is
 * looked at.
 */
const loginRequest: Shape<{
  email?: string
  password?: string
  otp?: string
  loginToken?: string
  sessionDays: 0 | 30 | 90 | 3650
}> = record({
  email: optional(textUpTo(320)),
  password: optional(password),
  otp: optional(text),
  loginToken: optional(id),
  sessionDays: oneOf(0, 30, 90, 3650),
})

const signupRequest = record({
  email: textUpTo(320),
  language: optional(oneOf('en', 'fr')),
  via: optional(text),
  captchaToken: optional(text),
  startParams: optional(text),
  invitationToken: optional(id),
  reviewId: optional(id),
  // Looked at by the worker that makes its first version.
  document: optional(object),
}) as Shape<SignupRequest>

const recoveryRequest: Shape<RecoveryRequest> = record({
  accountId: id,
  reason: oneOf('logout', 'recovery'),
  // One for each draft that somebody had open.
  wips: upTo(
    1000,
    list(record({ topic, syncSession: anything, draft: anything, writes: anything, title: optional(text) })),
  ),
})

async function accountWithPassword(context: Context, email = '', given = '', code?: string): Promise<AccountRow> {
  const account = accountByEmail(context.store, email)
  // The password check runs even when no account was found, and both failures end in the same
  // refusal, so the answer doesn't tell which addresses have an account.
  if (!(await provesPassword(context, email, account, given)) || !account) {
    throw new Refusal('wrong-credentials', 'Wrong email or password.')
  }
  proveSecondFactor(context, account, code)
  // Read again, because the row above was loaded before the await and may be out of date.
  return context.store.find('accounts', account.id)!
}

function accountWithToken({ store }: Context, token: string): AccountRow {
  const found = findToken(store, 'login', token)
  const account = found && store.find('accounts', found.accountId)
  // Spent as soon as it is found, even if its account is gone, so that the same token can't be
  // used twice.
  if (found) spendToken(store, found)
  if (account) return account
  throw new Refusal('expired', 'This sign-in link has expired. Please sign in again.')
}

/** In which they choose them, also where their line fails for a moment. */
const namingTime = 3 * 60_000

/** Somebody is about to choose a name and a password, in another browser than this one. */
const isAtWork = ({ services, visitor }: Context, { id, info, createdAt }: AccountRow): boolean =>
  info.isNew === true &&
  visitor.session?.accountId !== id &&
  (services.connections.ofAccount(id).length > 0 || Date.now() - createdAt < namingTime)

/** A letter goes to whatever address somebody types; those who were invited to a team had theirs. */
function signUpAlone(context: Context, email: string): AccountRow {
  const { services, store, network } = context
  const address = soundAddress(email)
  // Counted first: what follows tells who has an account. Whoever runs the server wants those whom they have named.
  if (!store.first('organizationAdmins', 'email = ? AND accountId IS NULL', address)) {
    services.signups.ask(network)
    services.signups.count(network)
  }
  const begun = accountByEmail(store, address)
  // Turned away for three minutes after the account was made, and longer while it has an open
  // connection. A browser that is signed in to that very account is let through and starts afresh.
  if (begun && isAtWork(context, begun))
    throw invalid(
      'Somebody is signing up with this address right now. If it is yours, follow the email that we sent there.',
    )
  // Their address is the same: whichever of them is followed confirms it.
  const letters = begun ? store.list('oneTimeTokens', "kind = 'confirmation' AND accountId = ?", begun.id) : []
  // The order matters: the letters are read before the unfinished account is forgotten, and stored
  // again under the id of the new one. So a token mailed for the first sign-up still confirms the
  // second.
  forgetUnfinished(context, begun)
  const created = createAccount(store, newAddress(store, address))
  for (const letter of letters) store.insert('oneTimeTokens', { ...letter, accountId: created.id })
  return created
}

/**
 * Starts a session each time it is called, so it comes last, when nothing can be refused any more.
 */
const signedIn = (context: Context, account: AccountRow, days: number): SignInAnswer => ({
  account: ownAccount(context.store, account),
  ...startSession(context, account.id, days),
})

export const sessionRoutes: Route[] = [
  {
    method: 'GET',
    path: '/hello',
    handle({ context }) {
      const { token, csrfToken, session } = context.visitor
      const rules = context.services.signups.isClosed ? ({ invitedOnly: true } as const) : {}
      // A visitor who has a token but no session comes this way too and gets no `accountId`.
      if (token && csrfToken) {
        return data({ csrfToken, accountId: session?.accountId, sessionExpiresAt: session?.expiresAt, ...rules })
      }
      // Visitors get a token of their own, so that nobody else can post in their name; nothing is stored of them.
      const visitorToken = newToken(40)
      // The CSRF token is computed from this one, so the browser has to keep the visitor token for
      // the two to go on matching.
      context.newSession = { token: visitorToken, days: 0 }
      return data({ csrfToken: csrfTokenOf(visitorToken), ...rules } satisfies VisitorAnswer)
    },
  },
  {
    method: 'POST',
    path: '/login',
    async handle({ context, params }) {
      const request = checked(loginRequest, params) as LoginRequest & { sessionDays: number }
      // A login token goes before a password. Without an email nothing is passed on, and the empty
      // defaults of `accountWithPassword` take its place.
      const account =
        'loginToken' in request && request.loginToken
          ? accountWithToken(context, request.loginToken)
          : await accountWithPassword(
              context,
              ...('email' in request ? [request.email, request.password, request.otp] : []),
            )
      return data(signedIn(context, account, request.sessionDays))
    },
  },
  {
    method: 'POST',
    path: '/signup',
    // What was written before signing up comes along.
    bodyLimit: 4 * 1024 * 1024,
    async handle({ context, params }) {
      const { services, from } = context
      const { email, language, document, captchaToken, invitationToken } = checked(signupRequest, params)
      const key = `signup ${email.trim().toLowerCase()} from ${context.network}`
      services.tries.ask(key)
      // Counted before the captcha is looked at, so failed verifications use up tries as well.
      services.tries.count(key)
      if (!(await services.captcha.verify(captchaToken, from.address))) {
        throw new Refusal('invalid', 'Please complete the verification before signing up.')
      }
      // Made before `carryOut`, whose function can't wait. There is no account yet, so the network
      // stands where the id of an account would.
      const first = document && (await firstVersion(services, `visitor ${context.network}`, document))
      const { account } = await carryOut(context, () => {
        // Without a team to join through the invitation, the sign-up goes on alone.
        const created = signUpForTeam(context, email, invitationToken) ?? signUpAlone(context, email)
        if (first) createScript(services, created, { edition: services.edition, meta: {}, first })
        if (language) context.store.update('accounts', created.id, { info: { ...created.info, language } })
        // Read again, since `created` doesn't show the language that was just stored.
        const account = context.store.find('accounts', created.id)!
        // Letters that `signUpAlone` carried over belong to the new account by now, so signing up
        // again shortly afterwards sends no second one.
        if (!account.confirmedAt && !sentLately(context.store, 'confirmation', account.id))
          askToConfirm(context, account)
        return { account }
      })
      return data(signedIn(context, account, 3650))
    },
  },
  {
    method: 'POST',
    path: '/logout',
    handle({ context }) {
      const { session } = context.visitor
      if (session) {
        context.services.sessions.end(session.id)
        // Forgets the login tokens of the whole account, not just those made in this session;
        // otherwise one of them could open a new session after signing out.
        forgetLoginTokens(context.store, session.accountId)
        context.services.connections.closeSession(session.id)
      }
      // Done without a session too: the empty token takes the place of whatever the browser had.
      context.newSession = { token: '', days: 0 }
      return data({})
    },
  },
  {
    method: 'POST',
    path: '/wips',
    async handle({ context, params }) {
      const { accountId, reason, wips } = checked(recoveryRequest, params)
      const { session, expiredFor } = context.visitor
      // An expired session still counts for its own account, because unsaved work often arrives
      // just after the expiry. The account in the request has to be the same one.
      if ((session?.accountId ?? expiredFor) !== accountId) throw new Refusal('account-needed')
      // Encoding waits for each draft, so all of it is finished before the function given to
      // `atomically`, which doesn't wait, stores the results. If two entries have the same topic,
      // the answer names the reference of the later one.
      const written: [key: string, wip: Buffer, id: Id | undefined][] = []
      for (const wip of wips)
        written.push([keyText(wip.topic), await encodeLong(wip), idOfSettled(accountId, wip.topic, wip.syncSession)])
      const references = context.store.atomically(() =>
        Object.fromEntries(
          written.map(([key, wip, id]) => [key, keepForRecovery(context.services, accountId, reason, wip, id)]),
        ),
      )
      return data({ references } satisfies RecoveryAnswer)
    },
  },
]
