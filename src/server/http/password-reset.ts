import { setUp } from '../accounts/accounts'
import { findToken } from '../accounts/one-time-tokens'
import { changePassword, takeOver } from '../accounts/sign-in'
import { hashPassword } from '../accounts/tokens'
import { carryOut } from '../call'
import type { Context } from '../context'
import { escaped } from '../help/articles'
import { Refusal } from '../refusal'
import { confirmAddress } from '../sharing/confirmed-addresses'
import type { AccountRow } from '../store/rows'
import { proveSecondFactor } from '../two-factor/second-factor'
import { codeField } from './code-field'
import { informationPage } from './information-pages'
import type { Reply } from './replies'
import type { Route } from './routes'

/** A link may come from somebody else, who would read what is written in their account. */
const form = (context: Context, { twoFactor, email }: AccountRow, hint: string) =>
  informationPage(
    context,
    'Choose a new password',
    `<h2>${escaped(email)}</h2><form method="post"><label>New password <input type="password" name="password" minlength="8" required
      autocomplete="new-password" autofocus /></label>${twoFactor ? codeField : ''}<p>${hint}</p><button>Save password</button></form>`,
  )

const gone = (context: Context) =>
  informationPage(
    context,
    'This link has expired',
    '<p>Links to choose a password work once, within an hour. <a href="/password_reset">Ask for a new one</a></p>',
  )

function accountOf({ store }: Context, token: string): AccountRow | undefined {
  const found = findToken(store, 'password-reset', token)
  return found && store.find('accounts', found.accountId)
}

async function setPassword(context: Context, token: string, password: string, code: string): Promise<Reply> {
  const account = accountOf(context, token)
  if (!account) return gone(context)
  if (password.length < 8) return form(context, account, 'Passwords have at least 8 characters.')
  try {
    proveSecondFactor(context, account, code)
  } catch (error) {
    if (error instanceof Refusal) return form(context, account, error.message)
    throw error
  }
  const passwordHash = await hashPassword(password)
  const { saved } = await carryOut(context, () => {
    // Asked again: the same link may have been used while the password was hashed.
    const owner = accountOf(context, token)
    if (!owner) return { saved: false }
    if (!owner.confirmedAt) takeOver(context, owner)
    confirmAddress(context, owner)
    setUp(context.store, owner)
    changePassword(context, owner.id, passwordHash)
    return { saved: true }
  })
  return saved
    ? informationPage(context, 'Your password is saved', '<p><a href="/login">Sign in</a></p>')
    : gone(context)
}

/** The form behind the link in the email. It works without the page, and its token is the right to use it. */
export const passwordResetRoutes: Route[] = [
  {
    method: 'GET',
    path: '/password_reset/:',
    handle({ context, parts: [token = ''] }) {
      const account = accountOf(context, token)
      return account ? form(context, account, 'At least 8 characters') : gone(context)
    },
  },
  {
    method: 'POST',
    path: '/password_reset/:',
    isForm: true,
    handle: ({ context, parts: [token = ''], params }) =>
      setPassword(context, token, String(params.password ?? ''), String(params.code ?? '')),
  },
]
