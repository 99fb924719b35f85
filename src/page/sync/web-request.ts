/*
 * Turns a `webRequest` effect into at most one fetch and reports the end through the events the
 * caller gave with it. The gate comes first; then `ask` sends the request and sorts what comes
 * back into an answer, a refusal with status and body, or a local code such as `offline`. A
 * refusal can also set off events for the whole page, which are dispatched before the caller's
 * failure event. A stale CSRF token leaves this path: the request goes to `check-session` along
 * with its prepared failure event.
 */
import { type AppDb, type AppEvent, defineEffects, event, logger, type System } from '#page/core'
import { type DataAnswer, decode, type ErrorBody, encode, type LocalErrorCode, transitType } from '#protocol'
import { inWordsOfPage, withParams } from './answers'
import { isKept } from './kept-changes'
import type { RequestError, WebRequest } from './types'

const log = logger('http')

interface DataParams {
  request?: readonly [call: string, params?: { accountId?: string }]
}

/**
 * A `/data` request has to carry params, since `request` is read from them without a check; for
 * other paths the result is undefined.
 */
const dataRequest = ({ path, params }: WebRequest) => (path === '/data' ? (params as DataParams).request : undefined)

/** Requests that renew the session, or save work before it ends, go out while everything else waits. */
function passesGate(request: WebRequest, loggingOut = false): boolean {
  const { method = 'GET', path, params } = request
  // A missing method counts as GET, so of the plain reads only `/hello` gets through.
  if (method === 'GET') return path === '/hello'
  if (path === '/wips' || path === '/logout') return loggingOut
  if (path === '/debug/state') return (params as { reason?: string } | undefined)?.reason === 'reauth'
  return dataRequest(request)?.[0] === 'reauthenticate'
}

function headers(db: AppDb, request: WebRequest): Record<string, string> {
  // Requests to other servers carry only their own headers, so neither the tokens nor the account
  // id leave with them.
  if (request.external) return { ...request.headers }
  const call = dataRequest(request)
  // An account named in the call wins over the current one, so a call can concern an account that
  // isn't open.
  const accountId = call?.[1]?.accountId ?? db.currentAccount?.id
  // The request's own headers come last and replace any of the same name. With a file there is no
  // `Content-Type` here, because the browser has to set it for the form data, including the
  // boundary between the parts.
  return {
    'X-App-Version': db.env.version,
    ...(db.csrfToken && { 'X-CSRF-Token': db.csrfToken }),
    ...(db.authToken && { Authorization: `Bearer ${db.authToken}` }),
    ...(call && { 'X-Velmora-Operation': call[0] }),
    ...(call && accountId && { 'X-Velmora-Account-Id': accountId }),
    ...(request.params && !request.file && { 'Content-Type': transitType }),
    ...request.headers,
  }
}

function body({ file, params }: WebRequest): BodyInit | undefined {
  if (!file) return params && encode(params)
  const form = new FormData()
  form.append('file', file)
  if (params) form.append('body-params', encode(params))
  return form
}

/** Nothing for an answer that isn't ours, such as the page of a proxy. */
function readRecord(text: string): object | undefined {
  try {
    // An empty text counts as an empty record, so a successful response without a body is still an
    // answer and not `offline`.
    const value = text === '' ? {} : decode(text)
    return typeof value === 'object' && value !== null ? value : undefined
  } catch {
    return undefined
  }
}

/** What stands in front of the server refuses some things before it hears of them. */
const proxyRefusals: Partial<Record<number, ErrorBody>> = {
  413: { code: 'too-large', message: "This is too large for this server's proxy. Whoever runs it can allow more." },
}

type Outcome = { answer: unknown } | { status: number; body: ErrorBody } | { local: LocalErrorCode }

async function readAs(type: NonNullable<WebRequest['responseType']>, response: Response): Promise<Outcome> {
  // An empty file is no answer: a 200 with zero bytes becomes `{ status: 200, body: {} }` and ends
  // in the failure event, without a code.
  if (type !== 'file') return { answer: await response[type]() }
  const content = await response.blob()
  return content.size > 0
    ? { answer: new File([content], 'file', { type: content.type }) }
    : { status: response.status, body: {} }
}

/** Whoever changes something may leave at once. Browsers finish only small requests for a page that is gone. */
const outlivesPage = (request: WebRequest, sent: BodyInit | undefined) =>
  isKept(dataRequest(request)?.[0]) && typeof sent === 'string' && sent.length < 16_000

async function ask(db: AppDb, request: WebRequest): Promise<Outcome> {
  const url = request.external ? request.path : `${db.env.clientConfig?.apiUrl ?? ''}${request.path}`
  const sent = body(request)
  let response: Response
  try {
    response = await fetch(url, {
      method: request.method ?? 'GET',
      headers: headers(db, request),
      body: sent,
      keepalive: outlivesPage(request, sent),
      credentials: request.external ? 'same-origin' : 'include',
      signal: request.timeout === undefined ? undefined : AbortSignal.timeout(request.timeout),
    })
    // The `await` keeps a failure while the content is being read inside this `try`; a bare
    // `return` would let it escape the `catch` below.
    if (response.ok && request.responseType) return await readAs(request.responseType, response)
    const answer = readRecord(await response.text())
    if (response.ok) return answer ? { answer } : { local: 'offline' }
    // Our server says what is wrong. While it starts anew, what stands in front of it answers in its place.
    if (response.status >= 500 && !(answer && 'code' in answer)) return { local: 'offline' }
    // A record that can be read wins over the text for proxies. A 413 with an HTML page gets the
    // `too-large` body, a 404 with one gets `{}`.
    return { status: response.status, body: answer ?? proxyRefusals[response.status] ?? {} }
  } catch (error) {
    if (error instanceof DOMException && error.name === 'TimeoutError') return { local: 'timeout' }
    // `fetch` rejects with a TypeError when the network fails, which is ordinary and stays out of
    // the log.
    if (!(error instanceof TypeError)) log.error(`${request.path} could not be asked`, error)
    return { local: 'offline' }
  }
}

/** What the page does about a refusal beside telling the caller. */
function reactions(system: System, { status, body }: { status: number; body: ErrorBody }, signIns: number): AppEvent[] {
  const { notice, topic, sessionExpired, code, message } = body
  // `signIns` is the count from when the request set out. If it went out at 1 and the user has
  // signed in again since, making it 2, a late 401 says nothing about the new session and must not
  // end it.
  const { signInCount = 0 } = system.db.sessionState
  return [
    ...(status === 400 && code && message ? [event('add-toast', { kind: 'error', text: message })] : []),
    ...(status === 401 && sessionExpired && signInCount === signIns ? [event('report-state-for-reauth')] : []),
    ...(code === 'account-needed' && signInCount === signIns ? [event('session-replaced', {})] : []),
    ...(topic ? [event('switch-topic', { topic })] : []),
    ...(notice ? [event('add-toast', notice)] : []),
  ]
}

/** Asks the server, and ends by one of the request's two events. */
export async function sendWebRequest(system: System, asked: WebRequest): Promise<void> {
  // Read before the first `await`, because the session may change while the request is under way
  // and `reactions` compares the two counts.
  const { reauthPending, loggingOut, signInCount = 0 } = system.db.sessionState
  const fail = (error: RequestError, more: object = {}) => {
    if (asked.onFailure) system.dispatch(withParams(asked.onFailure, { error, ...more }))
  }
  if (reauthPending && !asked.external && !passesGate(asked, loggingOut))
    return fail({ code: 'reauth-pending' }, { response: { status: 401 } })

  const answered = await ask(system.db, asked)
  const outcome = 'body' in answered ? { ...answered, body: inWordsOfPage(system, answered.body) } : answered
  if ('answer' in outcome) {
    if (asked.onSuccess) system.dispatch(withParams(asked.onSuccess, { response: outcome.answer as DataAnswer }))
    return
  }
  if ('local' in outcome) return fail({ code: outcome.local })

  const { status, body } = outcome
  const error: RequestError = { code: body.code, message: body.message }
  // Tells the caller that the user already sees something about this, so it needn't report it
  // again. The conditions have to match those in `reactions` that lead to a toast or a switch of
  // topic.
  const told = (status === 400 && !!body.code && !!body.message) || !!body.notice || !!body.topic
  const answer = { response: outcome, ...(told && { told }) }
  // `/hello` is left out and fails like any other request. For the rest, neither `reactions` nor
  // `fail` runs here; `check-session` gets both the request and the failure event, already filled
  // in.
  if (body.code === 'stale-csrf' && !asked.external && asked.path !== '/hello') {
    const onFailure = asked.onFailure && withParams(asked.onFailure, { error, ...answer })
    system.dispatch(event('check-session', { request: asked, onFailure }))
    return
  }
  for (const event of reactions(system, outcome, signInCount)) system.dispatch(event)
  fail(error, answer)
}

export const effects = defineEffects({
  webRequest: (system, asked) => void sendWebRequest(system, asked),
})
