import { type PathOp, set } from '#domain/operations'
import type { AppDb } from '#page/core'
import type { SessionState } from './types'

export const sessionState = (db: AppDb): SessionState => db.sessionState ?? {}

export const setSession = (changes: SessionState): PathOp[] =>
  Object.entries(changes).map(([field, value]) => set(['sessionState', field], value))
