import type { Document } from '#domain/document/types'
import type { Id, Time } from '#domain/ids'
import type { AppEvent, NoParams, Topic } from '#page/core'
import type { Refused, WebRequest } from '#page/sync/types'
import type { Account, Feature, SessionDays, SignInAnswer, VisitorAnswer } from '#protocol'

/** What the page knows of its session, beside the account itself. */
export interface SessionState {
  /** The parameters of the address that the page started with. */
  startQueryParams?: Readonly<Record<string, string>>
  /** GET "/hello" was sent and isn't answered yet. */
  probeInFlight?: boolean
  probeCount?: number
  lastProbeAt?: Time
  /** Requests that wait for the probe, each with the event that ends it when nothing helped. */
  retryQueue?: readonly RefusedRequest[]
  /** The session has ended and is being renewed; until then only the calls that renew it go out. */
  reauthPending?: boolean
  /** Unsent work is being saved before the session ends. */
  loggingOut?: boolean
  signInCount?: number
}

export interface RefusedRequest {
  request?: WebRequest
  onSuccess?: AppEvent
  onFailure?: AppEvent
}

/** What to show once somebody has signed in. */
export interface AfterSignIn {
  topic?: Topic
  onSuccess?: AppEvent
}

declare module '#page/core' {
  interface Forms {
    login: {
      email: string
      password: string
      otp: string
      sessionDays: SessionDays
      error: string
      submitting: boolean
      otpRequired: boolean
    }
    signup: {
      email: string
      password: string
      via: string
      /** Filled in by programs only: people don't see the field. */
      honeypot: string
      captchaToken: string
      error: string
      captchaError: string
      submitting: boolean
    }
    'password-reset': { email: string; sent: boolean }
    'confirm-email': { token: string; error: string }
    reauthenticate: { password: string; code: string; error: string; submitting: boolean }
  }
  interface Modals {
    reauthenticate: undefined
  }
  interface Subscriptions {
    'current-account': () => Account | undefined
    'feature-enabled?': (feature: Feature) => boolean
  }
  interface Events {
    'app-started': { topic: Topic }

    login: AfterSignIn & { loginToken?: string; sessionLength?: SessionDays }
    'login-succeeded': AfterSignIn & { sessionLength?: SessionDays; response?: SignInAnswer }
    'login-failed': Refused
    signup: AfterSignIn & { document?: Document }
    'signup-succeeded': AfterSignIn & { response?: SignInAnswer }
    'signup-failed': Refused
    /** With `ask` a question comes first; `force` signs out whatever is unsent, after trying to save it. */
    logout: { force?: boolean; ask?: boolean }
    'sign-out': { keepWork?: boolean }

    /** A request was refused for an old CSRF token: renews it and sends the request again, or ends it. */
    'check-session': { request?: WebRequest; onSuccess?: AppEvent; onFailure?: AppEvent; csrfToken?: string }
    'session-probe-succeeded': { response?: VisitorAnswer }
    'session-probe-failed': Refused
    'session-check-gave-up': { count: number }

    /** The session has ended while the page was in use: its work stays, and the writer is asked to sign in again. */
    'report-state-for-reauth': NoParams
    'request-reauthentication': { accountId: Id; twoFactor?: boolean }
    'submit-reauth-password': NoParams
    'reauth-succeeded': { response?: { token: string; csrfToken: string } }
    'reauth-failed': Refused

    'request-password-reset': NoParams
    'confirm-email': { token?: string }
  }
}
