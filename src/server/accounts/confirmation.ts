import { editionNames } from '#domain/document'
import type { Context } from '../context'
import type { AccountRow } from '../store/rows'
import { newWordToken } from './confirmation-words'
import { keepToken, lifetimes } from './one-time-tokens'

/** Sends the words that prove whose address it is. Only the newest ones count. */
export function askToConfirm(context: Context, { id, email }: AccountRow): void {
  const { edition, linkUrl, mailer } = context.services
  const words = newWordToken()
  keepToken(context.store, 'confirmation', id, words)
  const text = `Welcome to ${editionNames[edition]}! Please confirm your email address:\n\n${linkUrl}/welcome/${words}\n\nOr enter these words: ${words}\n\nIf you didn't sign up, ignore this letter.`
  mailer.send({ to: email, subject: 'Confirm your email address', text }, lifetimes.confirmation)
}
