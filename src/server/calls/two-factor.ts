/*
 * Turns two-factor authentication on in two steps, and off in one. The first step makes a secret
 * and a reset code and keeps the secret, sealed, under a one-time token; the account isn't touched
 * yet. The second finds that token by the reset code, checks a code from the app against the
 * secret, and only then writes to the account.
 */
import { toBuffer } from 'qrcode'
import { editionNames } from '#domain/document'
import { encode } from '#protocol'
import { record, text } from '#protocol/shape'
import { confirmed, signedIn, unlocked } from '../access'
import { newWordToken } from '../accounts/confirmation-words'
import { findToken, keepToken, spendToken } from '../accounts/one-time-tokens'
import { keepForRecovery } from '../accounts/recoveries'
import { call } from '../call'
import { invalid, Refusal } from '../refusal'
import { removeTwoFactor, resetHashOf } from '../two-factor/second-factor'
import { base32, newSecret, stepOfCode } from '../two-factor/time-codes'

const wordsOfReset = 6
/** Longer names of accounts don't fit the picture. */
const longestLabel = 60

/** What an authenticator app reads from the picture. */
function appLink(application: string, email: string, secret: Buffer): string {
  // Cut before it is encoded, so that an escape such as %40 for the @ is never split.
  const label = encodeURIComponent(email.slice(0, longestLabel))
  return `otpauth://totp/${application}:${label}?secret=${base32(secret)}&issuer=${application}`
}

export const twoFactorCalls = [
  call('start-two-factor', {
    params: record({}),
    right: confirmed,
    // Drawing the picture has to be awaited, while `run` is synchronous, so it is made here and
    // handed over with its secret.
    async prepare({ services }, _params, { email }) {
      const secret = newSecret()
      const picture = await toBuffer(appLink(editionNames[services.edition], email, secret), { scale: 5 })
      return { secret, qrCode: picture.toString('base64') }
    },
    run({ store, services }, _params, { id, twoFactor }, { secret, qrCode }) {
      if (twoFactor) throw invalid('Two-factor authentication is on already.')
      const resetCode = newWordToken(wordsOfReset)
      // The account id is part of the token, so a reset code entered under another account finds
      // nothing.
      keepToken(store, 'two-factor', id, `${id} ${resetCode}`, { secret: services.seal.close(secret) })
      return { qrCode, resetCode }
    },
  }),
  call('confirm-two-factor', {
    params: record({ code: text, resetCode: text }),
    right: unlocked,
    run(context, { code, resetCode }, { id }) {
      const { store, services } = context
      const started = findToken(store, 'two-factor', `${id} ${resetCode}`)
      if (!started) throw new Refusal('expired', 'This took too long. Please start again.')
      const secret = String(started.data.secret)
      // A wrong code throws before the token is spent, so the next try can still find the same
      // secret.
      const lastStep = stepOfCode(services.seal.open(secret), code)
      if (lastStep === undefined) throw new Refusal('wrong-otp', 'Wrong one-time-password')
      spendToken(store, started)
      // The secret moves over still sealed, and of the reset code only what `resetHashOf` makes of
      // it is stored.
      store.update('accounts', id, { twoFactor: { secret, resetHash: resetHashOf(resetCode), lastStep } })
      context.changed([id], ['currentAccount'], ['deskData'])
    },
  }),
  call('remove-two-factor', {
    params: record({}),
    right: unlocked,
    run(context, _params, account) {
      // Calling this with nothing to remove is no error; the account is sent back either way.
      if (account.twoFactor) removeTwoFactor(context, account)
      context.include(['currentAccount'], ['deskData'])
    },
  }),
  call('request-two-factor-reset', {
    params: record({}),
    right: signedIn,
    // Being signed in is enough here, where removal wants `unlocked`: this only returns a
    // reference and leaves the second factor as it is.
    run: ({ services }, _params, { id, email }) => ({
      reference: keepForRecovery(services, id, 'two-factor-reset', Buffer.from(encode({ email }))),
    }),
  }),
]
