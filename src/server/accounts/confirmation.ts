/*
 * Makes a token of four words, stores its hash for the account and mails the words, both in a link
 * and to type in.
 */
import { editionNames } from '#domain/document'
import type { Context } from '../context'
import { wordsOf } from '../mail/words'
import type { AccountRow } from '../store/rows'
import { newWordToken } from './confirmation-words'
import { keepToken, lifetimes } from './one-time-tokens'

/** Sends words that prove whose address it is. */
export function askToConfirm(context: Context, account: AccountRow): void {
  const { id, email } = account
  const { say } = wordsOf(account)
  const { edition, linkUrl, mailer } = context.services
  const words = newWordToken()
  // Kept before the letter goes out, so the words already hold when it arrives. Confirmation
  // tokens made earlier go on holding, each for its own 24 hours.
  keepToken(context.store, 'confirmation', id, words)
  const text = say(
    "Welcome to %1! Please confirm your email address:\n\n%2\n\nOr enter these words: %3\n\nIf you didn't sign up, ignore this letter.",
    editionNames[edition],
    `${linkUrl}/welcome/${words}`,
    words,
  )
  mailer.send({ to: email, subject: say('Confirm your email address'), text }, lifetimes.confirmation)
}
