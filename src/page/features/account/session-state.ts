/*
 * Turns a partial session state into path operations below sessionState.
 */
import type { PathOp } from '#domain/operations'
import { at, type SessionState, setFields } from '#page/core'

export const setSession = (changes: SessionState): PathOp[] => setFields(at('sessionState'), changes)
