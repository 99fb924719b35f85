import type { PathOp } from '#domain/operations'
import { type AppDb, at, setFields } from '#page/core'
import type { SessionState } from './types'

export const sessionState = (db: AppDb): SessionState => db.sessionState ?? {}

export const setSession = (changes: SessionState): PathOp[] => setFields(at('sessionState'), changes)
