import type { Context } from '../context'
import { findToken, spendToken } from '../one-time-tokens'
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

async function setPassword({ store, services }: Context, token: string, password: string): Promise<Reply> {
  if (password.length < 8) return form('Passwords have at least 8 characters.')
  const passwordHash = await hashPassword(password)
  const found = store.atomically(() => {
    const found = findToken(store, 'password-reset', token)
    if (!found) return undefined
    spendToken(store, found)
    store.update('accounts', found.accountId, { passwordHash, confirmedAt: Date.now() })
    return found
  })
  if (!found) return gone()
  for (const { id } of services.sessions.ofAccount(found.accountId)) {
    services.sessions.end(id)
    services.connections.closeSession(id)
  }
  return informationPage('Your password is saved', '<p><a href="/login">Sign in</a></p>')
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
