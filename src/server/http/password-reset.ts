import { confirmAddress } from '../accounts'
import { carryOut } from '../calls'
import type { Context } from '../context'
import { findToken } from '../one-time-tokens'
import { changePassword } from '../sign-in'
import { hashPassword } from '../tokens'
import { informationPage } from './information-pages'
import type { Reply } from './replies'
import type { Route } from './routes'

const form = (hint: string) =>
  informationPage(
    'Choose a new password',
    `<form method="post"><label>New password <input type="password" name="password" minlength="8" required
      autocomplete="new-password" autofocus /></label><p>${hint}</p><button>Save password</button></form>`,
  )

const gone = () =>
  informationPage(
    'This link has expired',
    '<p>Links to choose a password work once, within an hour. <a href="/password_reset">Ask for a new one</a></p>',
  )

async function setPassword(context: Context, token: string, password: string): Promise<Reply> {
  const { store } = context
  const account = () => {
    const found = findToken(store, 'password-reset', token)
    return found && store.find('accounts', found.accountId)
  }
  if (!account()) return gone()
  if (password.length < 8) return form('Passwords have at least 8 characters.')
  const passwordHash = await hashPassword(password)
  const { saved } = await carryOut(context, () => {
    // Asked again: the same link may have been used while the password was hashed.
    const owner = account()
    if (!owner) return { saved: false }
    confirmAddress(store, owner)
    changePassword(context, owner.id, passwordHash)
    return { saved: true }
  })
  return saved ? informationPage('Your password is saved', '<p><a href="/login">Sign in</a></p>') : gone()
}

/** The form behind the link in the letter. It works without the page, and its token is the right to use it. */
export const passwordResetRoutes: Route[] = [
  {
    method: 'GET',
    path: '/password_reset/:',
    handle: ({ context, parts: [token = ''] }) =>
      findToken(context.store, 'password-reset', token) ? form('At least 8 characters') : gone(),
  },
  {
    method: 'POST',
    path: '/password_reset/:',
    isForm: true,
    handle: ({ context, parts: [token = ''], params }) => setPassword(context, token, String(params.password ?? '')),
  },
]
