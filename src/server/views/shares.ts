import type { Id } from '#protocol'
import type { ScopeColumns } from '../store/rows'
import type { Store } from '../store/store'

// Conditions on what an account has a share in. Each `mine` takes the account's id as its value.

export const mine = <C extends keyof ScopeColumns>(column: C) =>
  `SELECT ${column} FROM memberships WHERE accountId = ? AND removedAt IS NULL AND ${column} IS NOT NULL` as const

/** The shares that reach what the account has a share in itself: those in a project reach its scripts. */
const shared = `removedAt IS NULL AND (
  draftId IN (${mine('draftId')}) OR
  scriptId IN (${mine('scriptId')}) OR scriptId IN (SELECT id FROM scripts WHERE projectId IN (${mine('projectId')})) OR
  projectId IN (${mine('projectId')}) OR projectId IN (SELECT projectId FROM scripts WHERE id IN (${mine('scriptId')})))` as const
const values = (accountId: Id) => new Array<Id>(5).fill(accountId)

export const sharedMembershipIds = (store: Store, accountId: Id): Id[] =>
  store.column('memberships', 'id', shared, ...values(accountId))

/** Everybody whom the account works with, and itself. */
export const colleaguesOf = (store: Store, accountId: Id): Set<Id> =>
  new Set([accountId, ...store.column('memberships', 'accountId', shared, ...values(accountId))])

export const areColleagues = (store: Store, accountId: Id, other: Id): boolean =>
  accountId === other ||
  store.column('memberships', 'id', `accountId = ? AND ${shared} LIMIT 1`, other, ...values(accountId)).length > 0
