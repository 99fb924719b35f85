/*
 * Turns stored memberships into a role for one account on a project, script or draft, and returns
 * the record only when that role suffices. The functions ending in For look the record up, treat a
 * deleted project or script like an absent one, work out the role and pass it to demand. Whoever
 * has no role learns no more than that nothing was found, and only a member with too weak a role
 * is told of a lack of rights.
 */
import { effectiveMembership, type Role, roleAtLeast } from '#domain/roles'
import type { Id } from '#protocol'
import { forbidden, notFound } from './refusal'
import type { DraftRow, MembershipRow, ProjectRow, ScriptRow } from './store/rows'
import type { Store } from './store/store'

/**
 * Its placeholder comes first, so accountId has to be the first value wherever a condition is
 * built on this one.
 */
const valid = 'accountId = ? AND removedAt IS NULL'

export function projectRole(store: Store, accountId: Id, projectId: Id): Role | undefined {
  const memberships = store.list('memberships', `${valid} AND projectId = ?`, accountId, projectId)
  return effectiveMembership(memberships, 'project')?.role
}

/**
 * The parentheses matter: AND binds tighter than OR, so without them other people's memberships in
 * the project would match too.
 */
const onScript = (store: Store, accountId: Id, { id, projectId }: ScriptRow): MembershipRow[] =>
  store.list('memberships', `${valid} AND (scriptId = ? OR projectId = ?)`, accountId, id, projectId)

export const scriptRole = (store: Store, accountId: Id, script: ScriptRow): Role | undefined =>
  effectiveMembership(onScript(store, accountId, script), 'script')?.role

/** Members of the script have a draft's role only on its main draft and on copies that are shared with them all. */
export function draftRole(store: Store, accountId: Id, draft: DraftRow, script: ScriptRow): Role | undefined {
  const own = store.list('memberships', `${valid} AND draftId = ?`, accountId, draft.id)
  // On an unshared side copy open is false, so even an author of the script counts only with a
  // membership of that draft.
  const open = draft.shared === 1 || script.mainDraftId === draft.id
  const memberships = open ? [...own, ...onScript(store, accountId, script)] : own
  return effectiveMembership(memberships, 'draft', draft.id)?.role
}

function demand(role: Role | undefined, wanted: Role): void {
  if (role === undefined) throw notFound()
  if (!roleAtLeast(role, wanted)) throw forbidden("You don't have the right to do this.")
}

/** The project, for somebody who has this role on it. To others it isn't there. */
export function projectFor(store: Store, accountId: Id, projectId: Id, wanted: Role): ProjectRow {
  const project = store.find('projects', projectId)
  if (!project || project.deletedAt !== undefined) throw notFound()
  demand(projectRole(store, accountId, projectId), wanted)
  return project
}

export function scriptFor(store: Store, accountId: Id, scriptId: Id, wanted: Role): ScriptRow {
  const script = store.find('scripts', scriptId)
  if (!script || script.deletedAt !== undefined) throw notFound()
  demand(scriptRole(store, accountId, script), wanted)
  return script
}

export function draftFor(
  store: Store,
  accountId: Id,
  draftId: Id,
  wanted: Role,
): { draft: DraftRow; script: ScriptRow; role: Role } {
  const draft = store.find('drafts', draftId)
  // An unknown draft leaves script undefined, so the check below covers a missing draft as well.
  const script = draft && store.find('scripts', draft.scriptId)
  if (!script || script.deletedAt !== undefined) throw notFound()
  const role = draftRole(store, accountId, draft, script)
  demand(role, wanted)
  // The assertion holds because demand has thrown on an undefined role.
  return { draft, script, role: role! }
}
