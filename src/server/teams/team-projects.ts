import type { Id } from '#protocol'
import { isInTeam } from '../access'
import type { Context } from '../context'
import { projectChanged, scriptChanged } from '../news'
import { notFound } from '../refusal'
import type { ProjectRow, TeamRow } from '../store/rows'
import type { Store } from '../store/store'
import { giveTo, shareWithTeachers, takeFrom } from './assignments'

// A project of a team belongs to one of its administrators, and the others administer it, too. Whoever else works in it was
// invited there.

const administratorsOf = (store: Store, teamId: Id): Id[] =>
  store.column(
    'accounts',
    'id',
    'id IN (SELECT accountId FROM teamMembers WHERE teamId = ? AND isAdmin = 1) ORDER BY createdAt',
    teamId,
  )

const projectsOf = (store: Store, teamId: Id): ProjectRow[] => store.list('projects', 'teamId = ?', teamId)

/** Where the team has no administrator of its own, it stays with whoever has it. */
function settle(context: Context, { id: projectId, ownerId }: ProjectRow, administrators: readonly Id[]): void {
  const { store } = context
  const [first = ownerId] = administrators
  giveTo(store, { projectId }, administrators.includes(ownerId) ? ownerId : first)
  shareWithTeachers(store, administrators, { projectId })
  const shares = store.column('memberships', 'id', 'projectId = ? AND removedAt IS NULL', projectId)
  projectChanged(context, projectId, ['deskData'], ...shares.map((id) => ['memberships', id] as const))
}

/** A team that people work in; groups only keep accounts together. */
export function workingTeam({ store, accountId }: Context, teamId: Id): TeamRow {
  const team = store.find('teams', teamId)
  if (!team || team.isGroup || !isInTeam(store, accountId, team)) throw notFound()
  return team
}

export function giveToTeam(context: Context, projectId: Id, { id: teamId }: TeamRow): void {
  const { store } = context
  store.update('projects', projectId, { teamId })
  settle(context, store.find('projects', projectId)!, administratorsOf(store, teamId))
}

/** Somebody administers the team now, or doesn't any more. */
export function shareTeamProjects(context: Context, teamId: Id, accountId: Id): void {
  const { store } = context
  const administrators = administratorsOf(store, teamId)
  for (const project of projectsOf(store, teamId)) {
    settle(context, project, administrators)
    if (administrators.length === 0 || administrators.includes(accountId)) continue
    const own = "projectId = ? AND accountId = ? AND role = 'admin' AND removedAt IS NULL"
    if (store.first('memberships', own, project.id, accountId)) takeFrom(context, { projectId: project.id }, accountId)
  }
}

/** Scripts that somebody else began came to their owner by a team. `?`: the accounts of this team don't count. */
export const begunByOthers = `(createdBy != ownerId AND EXISTS (
  SELECT 1 FROM accounts WHERE accounts.id = createdBy AND ownerTeamId IS NOT ?))`

/** What somebody had for a team stays there when their account goes. Where nobody is left to have it, its writers get it back. */
export function passOnTeamProjects(context: Context, accountId: Id): void {
  const { store } = context
  for (const project of store.list('projects', 'ownerId = ? AND teamId IS NOT NULL', accountId)) {
    const others = administratorsOf(store, project.teamId!).filter((id) => id !== accountId)
    if (others.length > 0) settle(context, project, others)
  }
  for (const script of store.list('scripts', `ownerId = ? AND deletedAt IS NULL AND ${begunByOthers}`, accountId, '')) {
    giveTo(store, { scriptId: script.id }, script.createdBy)
    scriptChanged(context, script, true)
  }
}
