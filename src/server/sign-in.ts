import type { Id, Time } from '#protocol'
import type { Context } from './context'
import { isShell } from './http/exchange'

/**
 * Gives whoever asks a new session. Its token goes into the cookie; only native shells also get to read it. The session
 * that the request came with is over, its sockets stay until the page has connected again.
 */
export function startSession(
  context: Context,
  accountId: Id,
  days: number,
  unlockedUntil?: Time,
): { token?: string; csrfToken: string } {
  const { services, visitor, from } = context
  const { token, csrfToken } = services.sessions.open(accountId, days, unlockedUntil)
  if (visitor.session) services.sessions.end(visitor.session.id)
  context.newSession = { token, days }
  return { csrfToken, ...(isShell(from.origin) && { token }) }
}
