import { effectiveMembership, type Role, roleAtLeast } from '#domain/roles'
import type { Id, Topic } from '#protocol'
import { forbidden, notFound } from '../refusal'
import type { DraftRow, MembershipRow, ProjectRow, ScriptRow } from '../store/rows'
import type { Store } from '../store/store'

const valid = 'accountId = ? AND removedAt IS NULL'

export function projectRole(store: Store, accountId: Id, projectId: Id): Role | undefined {
  const present = 'projectId IN (SELECT id FROM projects WHERE id = ? AND deletedAt IS NULL)'
  const memberships = store.list('memberships', `${valid} AND ${present}`, accountId, projectId)
  return effectiveMembership(memberships, 'project')?.role
}

/** Asked one after the other: for both at once SQLite would look through all that the account has a share in. */
const onScript = (store: Store, accountId: Id, { id, projectId }: ScriptRow): MembershipRow[] => [
  ...store.list('memberships', `${valid} AND scriptId = ?`, accountId, id),
  ...(projectId ? store.list('memberships', `${valid} AND projectId = ?`, accountId, projectId) : []),
]

export const scriptRole = (store: Store, accountId: Id, script: ScriptRow): Role | undefined =>
  effectiveMembership(onScript(store, accountId, script), 'script')?.role

/** Main drafts, and copies that are shared with everybody who has the script. */
export const isOpenToAll = (draft: DraftRow, script: ScriptRow): boolean =>
  draft.shared === 1 || script.mainDraftId === draft.id

/** Members of the script have a draft's role only where it is open to all. */
export function draftRole(store: Store, accountId: Id, draft: DraftRow, script: ScriptRow): Role | undefined {
  const own = store.list('memberships', `${valid} AND draftId = ?`, accountId, draft.id)
  const memberships = isOpenToAll(draft, script) ? [...own, ...onScript(store, accountId, script)] : own
  return effectiveMembership(memberships, 'draft', draft.id)?.role
}

/** A script that is still there. */
export function findScript(store: Store, scriptId: Id | undefined): ScriptRow | undefined {
  const script = scriptId === undefined ? undefined : store.find('scripts', scriptId)
  return script?.deletedAt === undefined ? script : undefined
}

/** The draft that a topic is about; a review names it after itself. */
export const draftIdOf = ([kind, id, draftId]: Topic): Id | undefined => (kind === 'reviews' ? draftId : id)

/** A draft of a script that is still there. */
export function findDraft(store: Store, draftId: Id): { draft: DraftRow; script: ScriptRow } | undefined {
  const draft = store.find('drafts', draftId)
  const script = findScript(store, draft?.scriptId)
  return draft && script && { draft, script }
}

/** Whether the account may read the draft now. */
export function mayOpenDraft(store: Store, accountId: Id, draftId: Id): boolean {
  const found = findDraft(store, draftId)
  return found !== undefined && draftRole(store, accountId, found.draft, found.script) !== undefined
}

function demand(role: Role | undefined, wanted: Role): void {
  if (role === undefined) throw notFound()
  if (!roleAtLeast(role, wanted)) throw forbidden("You don't have the right to do this.")
}

/** The project, for somebody who has this role on it. To others it isn't there. */
export function projectFor(store: Store, accountId: Id, projectId: Id, wanted: Role): ProjectRow {
  const project = store.find('projects', projectId)
  if (!project) throw notFound()
  demand(projectRole(store, accountId, projectId), wanted)
  return project
}

export function scriptFor(store: Store, accountId: Id, scriptId: Id, wanted: Role): ScriptRow {
  const script = findScript(store, scriptId)
  if (!script) throw notFound()
  demand(scriptRole(store, accountId, script), wanted)
  return script
}

export function draftFor(
  store: Store,
  accountId: Id,
  draftId: Id,
  wanted: Role,
): { draft: DraftRow; script: ScriptRow; role: Role } {
  const found = findDraft(store, draftId)
  if (!found) throw notFound()
  const role = draftRole(store, accountId, found.draft, found.script)
  demand(role, wanted)
  return { ...found, role: role! }
}
