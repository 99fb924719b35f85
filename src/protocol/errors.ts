import type { Topic } from './terms'

/** Everything a request can be refused for, with the HTTP status that goes with it. */
export const errorStatus = {
  'bad-request': 400,
  'session-expired': 401,
  'wrong-credentials': 401,
  'account-needed': 401,
  'stale-csrf': 403,
  'not-found': 404,
  outdated: 409,
  'too-large': 413,
  'unsupported-type': 415,
  forbidden: 422,
  locked: 422,
  invalid: 422,
  'name-taken': 422,
  'email-taken': 422,
  'two-factor-needed': 422,
  'wrong-otp': 422,
  'wrong-code': 422,
  expired: 422,
  'too-many-tries': 429,
  fault: 500,
  'not-available': 503,
} as const

export type ErrorCode = keyof typeof errorStatus

/** Codes that the page gives to requests that got no answer, or never left. */
export type LocalErrorCode =
  'offline' | 'disconnected' | 'timeout' | 'reauth-pending' | 'invalid-topic' | 'sync-required' | 'dirty-outbox'

export interface Notice {
  kind: 'error' | 'warn' | 'info' | 'success'
  heading?: string
  text: string
  duration?: number
}

/** The body of every answer that isn't a success. */
export interface ErrorBody {
  code?: ErrorCode
  /** A sentence for people, in English. The page's dictionary has it in theirs. */
  message?: string
  /** The same with places for what differs each time, "%1", and then what stands there. */
  phrase?: readonly [text: string, ...values: readonly string[]]
  /** This session was valid once and has ended. */
  sessionExpired?: true
  /** Go there instead. */
  topic?: Topic
  /** A toast beside everything else. */
  notice?: Notice
}
