import { editionNames } from '#domain/document'
import { hashToken, sameText } from '../accounts/tokens'
import type { Context } from '../context'
import { wordsOf } from '../mail/words'
import { Refusal } from '../refusal'
import type { AccountRow } from '../store/rows'
import { stepOfCode } from './time-codes'

/** People write the words as they like. */
export const resetHashOf = (words: string): string =>
  hashToken(
    words
      .trim()
      .toLowerCase()
      .split(/[\s-]+/)
      .join('-'),
  )

/** Whoever has the mailbox hears of it, should somebody else have done it; no window asks for codes any more. */
export function removeTwoFactor(context: Context, account: AccountRow): void {
  const { id, email } = account
  const { store, services } = context
  const { say } = wordsOf(account)
  store.update('accounts', id, { twoFactor: undefined })
  context.changed([id], ['currentAccount'], ['deskData'])
  services.mailer.send({
    to: email,
    subject: say('Two-factor authentication is off'),
    text: say(
      "Your %1 account no longer asks for a code when you sign in. If that wasn't you, choose a new password now:\n\n%2",
      editionNames[services.edition],
      `${services.linkUrl}/password_reset`,
    ),
  })
}

/**
 * Refuses everybody who can't show the code of the account's authenticator app, where it has one. The reset words that
 * were written down in its place switch two-factor authentication off.
 */
export function proveSecondFactor(context: Context, account: AccountRow, given = ''): void {
  const { twoFactor, id } = account
  if (!twoFactor) return
  if (given.trim() === '') throw new Refusal('two-factor-needed', 'Enter the code from your authenticator app.')
  const { tries, seal } = context.services
  const key = `second factor ${id}`
  tries.ask(key)
  const isReset = sameText(resetHashOf(given), twoFactor.resetHash)
  const step = isReset
    ? undefined
    : stepOfCode(seal.open(twoFactor.secret), given.replace(/\s/g, ''), twoFactor.lastStep)
  if (step === undefined && !isReset) {
    tries.count(key)
    throw new Refusal('wrong-otp', 'This code is wrong or was used before.')
  }
  tries.forget(key)
  if (isReset) {
    removeTwoFactor(context, account)
    // Signing in is no call that tells others what it changed.
    context.settle()
  } else context.store.update('accounts', id, { twoFactor: { ...twoFactor, lastStep: step } })
}
