import { newId } from '#domain/ids'
import type { Id, Time } from '#protocol'
import { logger } from '../log'
import type { SessionRow } from '../store/rows'
import type { Store } from '../store/store'
import { csrfTokenOf, hashToken, newToken } from './tokens'

const log = logger('sessions')
const minute = 60_000
const dayLength = 24 * 60 * minute

/** Who is asking: somebody signed in, somebody whose session has ended, or a visitor with nothing but a token. */
export interface Visitor {
  token?: string
  csrfToken?: string
  session?: SessionRow
  /** The session was valid once; this account it belonged to. */
  expiredFor?: Id
}

const lifetime = (days: number, now: Time) => now + (days === 0 ? 1 : days) * dayLength

/** Sessions by their tokens. Only the tokens' hashes are stored. */
export class Sessions {
  constructor(private readonly store: Store) {}

  visitor(token: string | undefined): Visitor {
    if (!token) return {}
    const visitor: Visitor = { token, csrfToken: csrfTokenOf(token) }
    const session = this.store.first('sessions', 'tokenHash = ?', hashToken(token))
    if (!session) return visitor
    return this.use(session) ? { ...visitor, session } : { ...visitor, expiredFor: session.accountId }
  }

  /** The session as it is now; nothing when it has ended. */
  private current(id: Id): SessionRow | undefined {
    return this.store.first('sessions', 'id = ? AND endedAt IS NULL AND expiresAt > ?', id, Date.now())
  }

  holds(id: Id): boolean {
    return this.current(id) !== undefined
  }

  /** Notes that the session is in use and brings it up to date; false when it has ended. */
  use(session: SessionRow): boolean {
    const current = this.current(session.id)
    if (!current) return false
    const now = Date.now()
    session.unlockedUntil = current.unlockedUntil
    if (now - current.lastActiveAt > minute) {
      session.expiresAt = current.days === 0 ? lifetime(0, now) : current.expiresAt
      try {
        this.store.update('sessions', session.id, { lastActiveAt: now, expiresAt: session.expiresAt })
      } catch (error) {
        // Who can't write any more still reads what is there.
        log.error('a visit could not be noted', error)
      }
    }
    return true
  }

  open(accountId: Id, days: number, unlockedUntil?: Time): { token: string; csrfToken: string; session: SessionRow } {
    const token = newToken(40)
    const now = Date.now()
    const session: SessionRow = {
      id: newId(),
      tokenHash: hashToken(token),
      accountId,
      days,
      signedInAt: now,
      lastActiveAt: now,
      expiresAt: lifetime(days, now),
      unlockedUntil,
    }
    this.store.insert('sessions', session)
    return { token, csrfToken: csrfTokenOf(token), session }
  }

  /** The sessions that still hold. */
  ofAccount(accountId: Id): SessionRow[] {
    const condition = 'accountId = ? AND endedAt IS NULL AND expiresAt > ? ORDER BY lastActiveAt DESC'
    return this.store.list('sessions', condition, accountId, Date.now())
  }

  end(id: Id): void {
    this.store.update('sessions', id, { endedAt: Date.now() })
  }
}
