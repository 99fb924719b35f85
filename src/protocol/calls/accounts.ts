import type { Document } from '#domain/document'
import type { Call, Read, Upload } from '../call'
import type {
  Account,
  EmailPreferences,
  PublicAccount,
  Session,
  SignIn,
  SignInProvider,
  UploadRoomUse,
} from '../records'
import type { Changes, Id, Time, Topic } from '../terms'
import type { CreateScriptAnswer } from './desk'

/** GET "/hello": always answered, also for visitors without an account or with an expired session. */
export interface VisitorAnswer {
  csrfToken: string
  accountId?: Id
  sessionExpiresAt?: Time
  /** Others than those whom a team has invited can't sign up. */
  invitedOnly?: true
}

/** Days that a session lasts; 0: until the browser is closed, at most 24 hours after its last use. */
export type SessionDays = 0 | 30 | 90 | 3650

/** POST "/login" */
export type LoginRequest =
  | { email: string; password: string; otp?: string; sessionDays: SessionDays }
  | { loginToken: string; sessionDays: SessionDays }

/** POST "/signup" */
export interface SignupRequest {
  email: string
  /** That of the page on which it was written. */
  language?: 'en' | 'fr'
  via?: string
  captchaToken?: string
  /** URL-encoded JSON */
  startParams?: string
  /** Of the letter that asked somebody to join a team: it proves the address. */
  invitationToken?: string
  reviewId?: Id
  /** What a guest wrote: becomes the first script. */
  document?: Document
}

export interface SignInAnswer {
  account: Account
  /** To native shells only, which send it as "Authorization: Bearer"; browsers have a cookie that no script can read. */
  token?: string
  csrfToken: string
}

/** POST "/wips": work that a client can't send as operations any more. */
export interface RecoveryRequest {
  accountId: Id
  reason: 'logout' | 'recovery'
  /** `title`: what it was called, for a server that has never heard of it. */
  wips: { topic: Topic; syncSession: unknown; draft: unknown; writes?: unknown; title?: string }[]
}

export interface RecoveryAnswer {
  /** By `keyText` of the topic. */
  references: Record<string, string>
}

/** Work that could not be added to its document any more, and that the server keeps for its writer. */
export interface Recovery {
  id: Id
  reference: string
  time: Time
  /** Of the script that it belonged to. */
  title: string
}

export interface AccountCalls {
  reauthenticate: Call<
    {
      accountId: Id
      token?: string
      verifier?: string
      password?: string
      code?: string
      validity?: '30-days' | '3-months' | '1-year'
      unlock?: boolean
      sessionDays?: 0 | 3650
    },
    { token?: string; csrfToken: string; endSessionId?: Id }
  >
  'end-session': Call<{ sessionId: Id }>
  /** Makes a script of its own out of what was kept. */
  'recover-work': Call<{ recoveryId: Id }, CreateScriptAnswer>
  'lock-settings': Call
  'set-password': Call<{ password: string }>
  'send-email-code': Call<{ email: string }>
  'confirm-email-code': Call<{ code: string }>
  'start-two-factor': Call<object, { qrCode: string; resetCode: string }>
  'confirm-two-factor': Call<{ code: string; resetCode: string }>
  'remove-two-factor': Call
  'request-two-factor-reset': Call<object, { reference: string }>
  'connect-provider': Call<{ provider: SignInProvider }, { url: string }>
  'disconnect-provider': Call<{ provider: SignInProvider }>
  'update-profile': Call<{ name?: string; language?: 'en' | 'fr' }>
  'set-profile-image': Upload<{ remove?: true }>
  'review-account-deletion': Call<object, { works: { id: Id; title: string; shared: boolean; archived: boolean }[] }>
  'delete-own-account': Call<{ reason?: string }>
  'request-password-reset': Call<{ email: string }>
  'confirm-email': Call<
    /** `isMine`: somebody was told the address, and says that it is theirs. */
    { token: string; isMine?: true },
    {
      account?: Account
      /** Nothing is confirmed yet: whoever came by the link has to know whose it is. */
      address?: string
      signIn?: SignIn
      token?: string
      csrfToken?: string
      confirmationToken?: string
    }
  >
  /** Once, for whoever signed up by an address alone. */
  'set-up-account': Call<{ name: string; password: string }>
  /** Sends the words again that confirm the address. */
  'resend-confirmation': Call
  'save-user-settings': Call<{ changes: Changes }>
  'update-email-preferences': Call<{ changes: Record<string, boolean> }>
  'turn-off-all-newsletters': Call
  'create-login-token': Call<object, { loginToken: string }>
}

export interface AccountQueries {
  'current-account': Read<[], Account>
  accounts: Read<[id: Id], PublicAccount>
  sessions: Read<[], { list: Session[] }>
  recoveries: Read<[], { list: Recovery[] }>
  'upload-room': Read<[], UploadRoomUse>
  'email-preferences': Read<[], EmailPreferences>
  'oauth-clients': Read<[id: Id], { name: string }>
  /** Those whose accounts are good here, and whether letters leave the server's machine. */
  'sign-in-providers': Read<[], { list: SignInProvider[]; sendsMail: boolean }>
}
