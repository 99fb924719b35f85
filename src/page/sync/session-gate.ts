import type { AppDb } from '#page/core'

/** As much of the writer's session as decides whether a message may leave. */
interface SessionGate {
  startQueryParams?: unknown
  /** The session has ended and is being renewed. */
  reauthPending?: boolean
  loggingOut?: boolean
  signInCount?: number
}

export const sessionGate = (db: AppDb): SessionGate => db.sessionState ?? {}
