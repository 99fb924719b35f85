import type { AppEvent, System } from '#page/core'
import type { ErrorBody } from '#protocol'
import type { RequestError } from './types'

/** The event with more parameters: how an answer reaches whoever asked. */
export const withParams = ([name, params]: readonly [string, object?], added: object): AppEvent =>
  [name, { ...params, ...added }] as unknown as AppEvent

/** The server speaks English; the page says it in the language of whoever asked. */
export function inWordsOfPage({ translate }: Pick<System, 'translate'>, error: ErrorBody): ErrorBody {
  const { message, phrase: [text, ...values] = [message] } = error
  return text ? { ...error, message: translate('server.refused', text, values) } : error
}

const untilConnected: ReadonlySet<string | undefined> = new Set([
  'offline',
  'disconnected',
  'timeout',
  'reauth-pending',
  'session-expired',
  'account-needed',
] satisfies RequestError['code'][])

const forAWhile: ReadonlySet<string | undefined> = new Set([
  'fault',
  'not-available',
  'too-many-tries',
] satisfies RequestError['code'][])

/** When a refused command may be sent again: with the next connection, after a pause, or as it is never. */
export function whenAgain({ code }: RequestError = {}): 'connected' | 'later' | 'never' {
  if (untilConnected.has(code)) return 'connected'
  return forAWhile.has(code) ? 'later' : 'never'
}

/** How long a fault of the server may last before the same is tried again. */
export const faultPause = 5_000
