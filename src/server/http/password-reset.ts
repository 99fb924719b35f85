import type { Context } from '../context'
import { findToken, spendToken } from '../one-time-tokens'
import { hashPassword } from '../tokens'
import { plain, type Reply } from './replies'
import type { Route } from './routes'

const page = (title: string, content: string): Reply =>
  plain(
    `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width" />
    <meta name="referrer" content="same-origin" />
    <title>${title}</title>
    <style>
      :root { color-scheme: light dark; font: 15px/24px system-ui, sans-serif; }
      body { max-width: 20rem; margin: 20vh auto 0; padding: 0 1rem; }
      h1 { font-size: 1.2rem; }
      input, button { box-sizing: border-box; width: 100%; font: inherit; padding: 0.5rem; margin: 0.25rem 0 1rem; }
    </style>
  </head>
  <body><h1>${title}</h1>${content}</body>
</html>`,
    'text/html; charset=utf-8',
    {
      'content-security-policy':
        "default-src 'none'; style-src 'unsafe-inline'; form-action 'self'; frame-ancestors 'none'",
    },
  )

const form = (hint: string) =>
  page(
    'Choose a new password',
    `<form method="post"><label>New password <input type="password" name="password" minlength="8" required
      autocomplete="new-password" autofocus /></label><p>${hint}</p><button>Save password</button></form>`,
  )

const gone = () =>
  page(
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
  return page('Your password is saved', '<p><a href="/login">Sign in</a></p>')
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
