/*
 * Declares the forms, subscriptions and events of the account settings and adds them to the
 * interfaces of the page core. It holds types alone and leaves nothing at run time, but the names
 * and payloads used with these interfaces are checked against it.
 */
import type { NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { CreateScriptAnswer, EmailPreferences, Id, Recovery, Session, SignIn, UploadRoomUse } from '#protocol'

export interface OwnWork {
  id: string
  title: string
  shared: boolean
  archived: boolean
}

/**
 * The imports above make this file a module, so the block extends the existing module and its
 * interfaces merge with those declared there, rather than replacing them.
 */
declare module '#page/core' {
  interface Forms {
    'display-name': { name: string; error: string }
    'change-email': { email: string; code: string; error: string; sent: boolean }
    'change-password': { password: string; confirmation: string; error: string }
    'two-factor': { qrCode: string; resetCode: string; written: boolean; code: string }
    'delete-account': { works: readonly OwnWork[]; error: string; reason: string; confirmed: boolean; last: boolean }
  }
  // The undefined in these results stands for no value yet, and readers have to handle it: the
  // session list shows its loading text for it, and "no other sessions" for an empty list.
  interface Subscriptions {
    /** How this session came about and what it may do. */
    'sign-in-facts': () => SignIn | undefined
    'other-sessions': () => { list: readonly Session[] } | undefined
    recoveries: () => { list: readonly Recovery[] } | undefined
    'upload-room': () => UploadRoomUse | undefined
    'email-preferences': () => EmailPreferences | undefined
  }
  interface Events {
    'lock-settings': NoParams
    /** Opens what the server kept as a script of its own. */
    'recover-work': { recoveryId: Id }
    'work-recovered': { response?: CreateScriptAnswer }
    'save-display-name': NoParams
    'change-profile-image': { file?: File }
    'set-interface-language': { language: 'en' | 'fr' }
    'send-email-code': { resend?: boolean }
    'email-code-sent': { email: string }
    'confirm-email-code': NoParams
    'submit-new-password': NoParams
    'end-session': { sessionId: string }
    'sessions-changed': NoParams
    /** An answer that goes into the form's own line. */
    'account-request-failed': Refused & {
      /**
       * Each form named here has an error field in Forms. The two-factor form has none and is left
       * out; its refusals appear as a toast.
       */
      form: 'display-name' | 'change-email' | 'change-password' | 'delete-account'
    }
    'update-email-preferences': { changes: Readonly<Record<string, boolean>> }
    'turn-off-all-newsletters': NoParams
    'email-preferences-saved': NoParams
    'review-account-deletion': NoParams
    'account-reviewed': Answered<{ works: OwnWork[] }>
    'delete-own-account': NoParams
  }
}
