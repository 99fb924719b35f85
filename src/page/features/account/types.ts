import type { Document } from '#domain/document/types'
import type { Id, Time } from '#domain/ids'
import type { AppEvent, NoParams, Topic } from '#page/core'
import type { Answered, Refused, WebRequest } from '#page/sync'
import type { Account, SessionDays, SignInAnswer, SignInProvider, VisitorAnswer } from '#protocol'
import type { CaptchaResult } from './captcha'

/** A request that the server refused, with what follows when the session turns out to be good or not. */
export interface RefusedRequest {
  request?: WebRequest
  onSuccess?: AppEvent
  onFailure?: AppEvent
}

/** Changes to a document that the server hasn't confirmed. */
export interface UnsentWork {
  topic: Topic
  accountId?: Id
  syncSession?: unknown
  draft?: unknown
  writes?: unknown
}

export interface LogoutParams {
  /** A question comes first. */
  ask?: boolean
  /** Goes on although work could not be synced; it is sent to the server as it is, for recovery. */
  force?: boolean
  /** The writer has agreed to lose what can't even be sent. */
  discard?: boolean
  /** Unsent work stays in this browser until the same account signs in again. */
  leaveWork?: boolean
  /** When to stop waiting for work that is being synced. */
  until?: Time
}

/** The server's answer to somebody who signed in; only native shells get to read the token. */
export type NewSession = Omit<SignInAnswer, 'token'> & { token?: string }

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
      /** In place of the code: the words that were written down for a lost authenticator app. */
      byResetWords: boolean
    }
    signup: {
      email: string
      via: string
      captchaToken: string
      captchaError: string
      /** Each try takes a proof of its own. */
      tries: number
      /** Filled in by programs only: people don't see the field. */
      honeypot: string
      error: string
      submitting: boolean
      /** Of the mail that asked somebody to join a team: it proves the address. */
      invitationToken: string
      /** All that is left to do is to look into the mailbox. */
      mailSent: boolean
    }
    'password-reset': { email: string }
    'confirm-email': {
      token: string
      error: string
      /** Whose it is: whoever came by a link says whether that is them. */
      address: string
    }
    reauthenticate: {
      password: string
      code: string
      /** The server has asked for it. */
      codeNeeded: boolean
      byResetWords: boolean
      error: string
      submitting: boolean
      /** A provider's window is open. */
      waiting: boolean
      /** The session is good; what is asked for is the right to change how one signs in. */
      unlock: boolean
      /** What was asked for and needs the proof; nothing of it remains when the dialog closes. */
      next: AppEvent
    }
  }
  interface Modals {
    reauthenticate: undefined
  }
  interface SessionState {
    /** GET "/hello" was sent and isn't answered yet. */
    probeInFlight?: boolean
    probeCount?: number
    lastProbeAt?: Time
    /** They wait for the probe. */
    retryQueue?: readonly RefusedRequest[]
    /** Sent again since the last probe; a second refusal is final. */
    resent?: readonly WebRequest[]
  }
  interface AppDb {
    /** Where a visitor wanted to go before having to sign in. */
    continueAt?: string
  }
  interface Effects {
    /** 'session': from now on this tab forgets its session when it is closed. 'clear': nobody is signed in any more. */
    clientStorage: 'session' | 'clear'
  }
  interface Subscriptions {
    /** Another website that asks for somebody's data. */
    'oauth-client': (id: string) => { name: string } | undefined
    'csrf-token': () => string | undefined
    'current-account': () => Account | undefined
    'continue-at': () => string | undefined
    'session-state': () => SessionState
    /** The parameters of the address that the page started with. */
    'start-params': () => Readonly<Record<string, string>>
    'sign-in-providers': () => { list: readonly SignInProvider[]; sendsMail: boolean } | undefined
  }
  interface Events {
    'note-time-zone': NoParams
    login: AfterSignIn & { loginToken?: string; sessionLength?: SessionDays }
    'login-succeeded': AfterSignIn & { sessionLength?: SessionDays; response?: NewSession }
    'login-failed': Refused
    signup: AfterSignIn & { document?: Document }
    'signup-succeeded': AfterSignIn & { response?: NewSession }
    'signup-failed': Refused
    'captcha-answered': CaptchaResult
    'oauth-sign-in': { provider: SignInProvider }
    /** The page was opened by a provider's answer: its cookie is a session already. */
    'browser-signed-in': NoParams
    'connect-provider': { provider: SignInProvider }
    'provider-page-ready': Answered<{ url: string }>
    'disconnect-provider': { provider: SignInProvider }
    logout: LogoutParams
    /** The server tells it, too: by another window, or by who administers the account. */
    'account-deleted': NoParams
    'deleted-work-found': { value?: readonly UnsentWork[] }
    'unsent-work-found': LogoutParams & { value?: readonly UnsentWork[] }
    /** Ends the session at once; `keepWork` leaves unsent work in the local database. */
    'sign-out': { keepWork?: boolean; tries?: number }
    'sign-out-failed': { keepWork?: boolean } & Refused
    'signed-out': { keepWork?: boolean }
    /** Before a session that leaves nothing here: what another one left goes. */
    'forget-earlier-session': NoParams
    'leave-account': NoParams

    /** A request was refused for an old CSRF token: renews it and sends the request again, or ends it by `onFailure`. */
    'check-session': RefusedRequest
    'repeat-request': WebRequest
    'session-probe-succeeded': { response?: VisitorAnswer }
    'session-probe-failed': Refused
    'session-check-gave-up': { count: number }
    /** The browser's session isn't this page's any more: another account has it, or nobody. */
    'session-replaced': { accountId?: Id; wentBack?: true }
    'ask-to-sign-in': { message: string; wentBack?: true }
    /** Leads back to what is open here. */
    'sign-in-again': NoParams

    /** The session has ended while the page was in use: its work stays, and the writer is asked to sign in again. */
    'report-state-for-reauth': NoParams
    /** `told`: how long before its end somebody was told last. */
    'watch-session-end': { told?: number }
    /** As long as the session has to be renewed: without it nothing that is written is safe. */
    'ask-for-password': NoParams
    /**
     * Asks for the password again before sensitive settings can be changed, or accounts of a team. Afterwards the page of
     * the settings comes back, or `next` follows.
     */
    'request-reauthentication': { purpose?: 'profile' | 'security'; next?: AppEvent }
    'submit-reauth-password': NoParams
    'reauth-window-opened': NoParams
    /** What the provider's window had to say; the verifier was never there. */
    'reauth-result': { accountId: Id; token?: string; verifier: string; error?: string }
    'reauth-succeeded': Answered<{ token: string; csrfToken: string }>
    'reauth-failed': { reason?: string } & Refused

    'set-up-two-factor': NoParams
    'two-factor-started': Answered<{ qrCode: string; resetCode: string }>
    'type-two-factor-code': { code: string }
    'two-factor-on': NoParams
    'two-factor-refused': Refused
    'remove-two-factor': NoParams
    /** For whoever lost the app and the words. */
    'request-two-factor-reset': NoParams
    'two-factor-reset-requested': Answered<{ reference: string }>

    'request-password-reset': NoParams
    'confirm-email': { token?: string; isMine?: true }
    'email-confirmed': Answered<{ account?: Account; address?: string; token?: string; csrfToken?: string }>
    'email-not-confirmed': Refused
    'account-deletion-seen': NoParams
    /** A visitor has to sign in first and then gets there. */
    'continue-after-sign-in': { path: string; invitationToken?: string }
    'keep-wanted': NoParams
  }
}
