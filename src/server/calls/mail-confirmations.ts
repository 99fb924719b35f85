import { randomInt } from 'node:crypto'
import { editionNames } from '#domain/document'
import { on, optional, record, text, textUpTo } from '#protocol/shape'
import { anyone, signedIn, unlocked } from '../access'
import { accountByEmail, newAddress } from '../accounts/accounts'
import { askToConfirm } from '../accounts/confirmation'
import { findToken, forgetTokens, keepToken, lifetimes, sentLately, spendToken } from '../accounts/one-time-tokens'
import { startSession, takeOver } from '../accounts/sign-in'
import { newToken } from '../accounts/tokens'
import { ofNetwork } from '../accounts/tries'
import { call } from '../call'
import type { Context } from '../context'
import { sendWaitingMails } from '../mail/invitations'
import { wordsOf } from '../mail/words'
import { profileChanged } from '../news'
import { forbidden, Refusal } from '../refusal'
import { confirmAddress } from '../sharing/confirmed-addresses'
import type { AccountRow } from '../store/rows'
import { ownAccount } from '../views'

const email = textUpTo(320)

/** Guesses count for the address too: whoever wants it could guess with many accounts. */
const codeKeys = ({ id, info }: AccountRow) => [`code ${id}`, `code for ${info.pendingEmail?.toLowerCase()}`]

/** Counted together with who asks, so that nobody can keep its owner out. It tells nothing about the account. */
export function sendPasswordReset(context: Context, address: string): void {
  const { store, services, network } = context
  const key = `reset ${address.trim().toLowerCase()} from ${network}`
  services.tries.ask(key)
  services.tries.count(key)
  const account = accountByEmail(store, address)
  if (!account || sentLately(store, 'password-reset', account.id)) return
  const token = newToken()
  keepToken(store, 'password-reset', account.id, token)
  const link = `${services.linkUrl}/password_reset/${token}`
  const { say } = wordsOf(account)
  const text = say(
    'Somebody asked for a new password for your %1 account. If that was you, choose one here within an hour:\n\n%2\n\nOtherwise you can ignore this letter; nothing has changed.',
    editionNames[services.edition],
    link,
  )
  services.mailer.send({ to: account.email, subject: say('Your new password'), text }, lifetimes['password-reset'])
}

export const mailCalls = [
  call('request-password-reset', {
    params: record({ email }),
    right: anyone,
    run(context, params) {
      const { services, network } = context
      const ofAsker = ofNetwork(network, 'reset')
      services.tries.ask(ofAsker)
      services.tries.count(ofAsker)
      sendPasswordReset(context, params.email)
    },
  }),
  call('send-email-code', {
    params: record({ email }),
    right: unlocked,
    run(context, params, account) {
      const { store, services } = context
      const address = newAddress(store, params.email)
      const key = `codes for ${account.id}`
      services.letters.ask(key)
      services.letters.count(key)
      const code = String(randomInt(1_000_000)).padStart(6, '0')
      keepToken(store, 'email-code', account.id, `${account.id} ${code}`, { email: address })
      store.update('accounts', account.id, { info: { ...account.info, pendingEmail: address } })
      context.include(['currentAccount'])
      const { say } = wordsOf(account)
      const text = say(
        'Somebody wants to use this address for a %1 account. If that was you, enter the code where you asked for it.\n\nYour code is %2. It is valid for ten minutes.\n\nOtherwise you can ignore this letter; nothing has changed.',
        editionNames[services.edition],
        code,
      )
      services.mailer.send({ to: address, subject: say('Confirm your new address'), text }, lifetimes['email-code'])
    },
  }),
  call('confirm-email-code', {
    params: record({ code: text }),
    right(context) {
      const account = unlocked(context)
      context.services.tries.ask(...codeKeys(account))
      return account
    },
    run(context, { code }, account) {
      const { store, services } = context
      const token = findToken(store, 'email-code', `${account.id} ${code.trim()}`)
      if (!token) {
        services.tries.count(...codeKeys(account))
        throw new Refusal('wrong-code', 'This code is wrong or has expired.')
      }
      // An email to the old address may still be there, and whoever reads it could choose a new password.
      forgetTokens(store, account.id)
      const address = newAddress(store, String(token.data.email))
      const { pendingEmail: _confirmed, ...info } = account.info
      sendWaitingMails(context, account)
      store.update('accounts', account.id, { email: address, info })
      confirmAddress(context, { ...account, email: address, confirmedAt: undefined })
      profileChanged(context, account.id)
    },
  }),
  call('resend-confirmation', {
    params: record({}),
    right: signedIn,
    run(context, _params, account) {
      const { letters } = context.services
      // Whoever signs up anew with somebody else's address has another account each time.
      const key = `confirmation of ${account.email.toLowerCase()}`
      letters.ask(key)
      letters.count(key)
      if (!account.confirmedAt) askToConfirm(context, account)
    },
  }),
  call('confirm-email', {
    params: record({ token: text, isMine: optional(on) }),
    right({ services, network }) {
      services.tries.ask(ofNetwork(network, 'confirmation'))
    },
    run(context, { token, isMine }) {
      const { store, services, network, visitor } = context
      const found = findToken(store, 'confirmation', token.trim().toLowerCase())
      const account = found && store.find('accounts', found.accountId)
      if (!account) {
        services.tries.count(ofNetwork(network, 'confirmation'))
        return {}
      }
      const isOwn = visitor.session?.accountId === account.id
      // Somebody else may have chosen its password, and would have a confirmed account in the name of whoever reads this.
      if (!isOwn && !account.info.isNew) throw forbidden('Please sign in first. Then this link confirms your address.')
      // Who began it may have sent the link to somebody whose address only looks the same, and would read what they write.
      if (!isOwn && !isMine) return { address: account.email }
      spendToken(store, found)
      if (isOwn) sendWaitingMails(context, account)
      else takeOver(context, account)
      confirmAddress(context, account)
      // Whoever is signed in already stays who they are.
      const session = visitor.session ? {} : startSession(context, account.id, 3650)
      return { account: ownAccount(store, store.find('accounts', account.id)!), ...session }
    },
  }),
]
