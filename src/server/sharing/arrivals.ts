import { newId } from '#domain/ids'
import type { Role } from '#domain/roles'
import type { Id } from '#protocol'
import type { MembershipRow, ScopeColumns } from '../store/rows'
import type { Store } from '../store/store'
import { membershipIdsOn, scopeOf } from '../views'

/** The owner is blue until somebody changes that; everyone who comes takes a colour that is still free. */
const colors = ['magenta', 'green', 'purple', 'brown', 'teal', 'red'] as const

function freeColor(store: Store, shared: ScopeColumns): string {
  // Who comes into a project meets the people of each of its scripts.
  const inScripts = shared.projectId
    ? store
        .column('scripts', 'id', 'projectId = ?', shared.projectId)
        .flatMap((id) => membershipIdsOn(store, { scriptId: id }))
    : []
  const ids = [...new Set([...membershipIdsOn(store, shared), ...inScripts])]
  const taken = new Set(ids.map((membershipId) => store.find('memberships', membershipId)?.color))
  return colors.find((color) => !taken.has(color)) ?? colors[ids.length % colors.length]!
}

/** Gives somebody a share in a work. Others hear of it by `sharesChanged`. */
export function addShare(store: Store, shared: ScopeColumns, accountId: Id, role: Role): MembershipRow {
  const color = freeColor(store, shared)
  const membership = { ...scopeOf(shared), id: newId(), accountId, role, color, createdAt: Date.now() }
  store.insert('memberships', membership)
  return membership
}
