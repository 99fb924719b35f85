import { createHash } from 'node:crypto'
import { findToken, keepToken, spendToken } from '../accounts/one-time-tokens'
import { newToken, sameText } from '../accounts/tokens'
import type { Context } from '../context'
import type { OutsideSite } from '../providers/outside-sites'
import { Refusal } from '../refusal'
import { informationPage } from './information-pages'
import { plain, type Reply, redirect } from './replies'
import type { Route, RouteRequest } from './routes'

interface Asked {
  site: OutsideSite
  redirectTo: string
}

/** Who asks, and where the answer goes: nowhere but to an address that the site has registered. */
function askedBy({ services }: Context, query: URLSearchParams): Asked | undefined {
  const site = services.sites.find(({ id }) => id === query.get('client_id'))
  const redirectTo = query.get('redirect_uri') ?? site?.redirects[0]
  return site && redirectTo !== undefined && site.redirects.includes(redirectTo) ? { site, redirectTo } : undefined
}

function answerAddress(redirectTo: string, query: URLSearchParams, answer: Record<string, string>): string {
  const url = new URL(redirectTo)
  const state = query.get('state')
  for (const [name, value] of Object.entries({ ...answer, ...(state !== null && { state }) }))
    url.searchParams.set(name, value)
  return url.href
}

const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

const unknownSite = (context: Context) =>
  informationPage(
    context,
    'This site is not known here',
    '<p>It asked for your data in a way that this server does not accept, so nothing was sent.</p><p><a href="/desk">To your desk</a></p>',
  )

function approve({ context, query, params }: RouteRequest): Reply {
  const { visitor, services } = context
  const asked = askedBy(context, query)
  if (!asked) return unknownSite(context)
  const back = `/oauth/authorize?${escaped(query.toString())}`
  const token = String(params['__anti-forgery-token'] ?? '')
  if (!visitor.session || !visitor.csrfToken || !sameText(token, visitor.csrfToken))
    return informationPage(
      context,
      'Please try again',
      `<p>You were signed out meanwhile.</p><p><a href="${back}">Back to the question</a></p>`,
    )
  if (context.account.confirmedAt === undefined)
    return informationPage(
      context,
      'Please confirm your email address first',
      `<p>${escaped(asked.site.name)} would know you by it. Open the link in the email that we sent you.</p><p><a href="${back}">Back to the question</a></p>`,
    )
  const code = newToken()
  const { site, redirectTo } = asked
  const challenge = query.get('code_challenge')
  keepToken(services.store, 'site-code', visitor.session.accountId, code, {
    siteId: site.id,
    ...(challenge !== null && { challenge }),
  })
  const address = escaped(answerAddress(redirectTo, query, { code }))
  // A form may lead to this site only, its redirections too, so the way out is a page of its own.
  return informationPage(
    context,
    `Back to ${escaped(site.name)}`,
    `<meta http-equiv="refresh" content="0; url=${address}" /><p><a href="${address}">Go on</a></p>`,
  )
}

const wrongCode = () => new Refusal('forbidden', 'This code is not valid.')

/**
 * The site learns who said yes: once, with its secret, and only soon after. Codes can't be guessed, and whoever sends it
 * people with made-up ones must not shut it out; so what is counted is how often somebody's own code came with wrong
 * secrets.
 */
function tell({ context, params }: RouteRequest): Reply {
  const { services } = context
  const found = findToken(services.store, 'site-code', String(params.code ?? ''))
  if (!found) throw wrongCode()
  const tries = `site code of ${found.accountId}`
  services.tries.ask(tries)
  const site = services.sites.find(({ id }) => id === params.client_id)
  const { code_verifier: verifier } = params
  // A site that brings one has sent a challenge, so a code without it was asked for by somebody else.
  const challenge = verifier ? createHash('sha256').update(String(verifier)).digest('base64url') : undefined
  const isTheirs =
    site !== undefined &&
    sameText(String(params.client_secret ?? ''), site.secret) &&
    found.data.siteId === site.id &&
    found.data.challenge === challenge
  const account = isTheirs ? services.store.find('accounts', found.accountId) : undefined
  if (!account) {
    services.tries.count(tries)
    throw wrongCode()
  }
  spendToken(services.store, found)
  const { id, name, email } = account
  return plain(JSON.stringify({ account: { id, name, email } }), 'application/json', { 'cache-control': 'no-store' })
}

export const siteRoutes: Route[] = [
  // The hidden field of the form is the right to do it.
  { method: 'POST', path: '/oauth/approve', isForm: true, handle: approve },
  {
    method: 'GET',
    path: '/oauth/refuse',
    handle({ context, query }) {
      const asked = askedBy(context, query)
      if (!asked) return unknownSite(context)
      return redirect(answerAddress(asked.redirectTo, query, { error: 'access_denied' }))
    },
  },
  { method: 'POST', path: '/oauth/token', isForm: true, fromElsewhere: true, handle: tell },
]
