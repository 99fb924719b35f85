/*
 * Answers who may see or administer teams, organizations and assignments, asking the store afresh
 * on each call and keeping nothing in between. The yes-or-no checks build on one another: whoever
 * administers a team counts as in it, and whoever administers a classroom counts as teaching its
 * assignments. The functions that throw load a row, run these checks and hand it back only to
 * those who pass. The lists put the same rules into SQL.
 */
import type { Id } from '#protocol'
import { forbidden, notFound } from '../refusal'
import type { AssignmentRow, OrganizationRow, TeamRow } from '../store/rows'
import type { Store } from '../store/store'

// Teams, the organizations that they belong to, and the assignments of classrooms, which are teams too. Whoever
// administers an organization administers all of its teams; administrators of a classroom are its teachers.

export const administersOrganization = (store: Store, accountId: Id, organizationId: Id): boolean =>
  store.first('organizationAdmins', 'organizationId = ? AND accountId = ?', organizationId, accountId) !== undefined

const membershipIn = (store: Store, accountId: Id, teamId: Id) =>
  store.first('teamMembers', 'teamId = ? AND accountId = ?', teamId, accountId)

export const administersTeam = (store: Store, accountId: Id, { id, organizationId }: TeamRow): boolean =>
  membershipIn(store, accountId, id)?.isAdmin === 1 ||
  (organizationId !== undefined && administersOrganization(store, accountId, organizationId))

export const isInTeam = (store: Store, accountId: Id, team: TeamRow): boolean =>
  membershipIn(store, accountId, team.id) !== undefined || administersTeam(store, accountId, team)

const administered = `SELECT teamId FROM teamMembers WHERE accountId = ? AND isAdmin = 1`
const ofOrganizations = `SELECT organizationId FROM organizationAdmins WHERE accountId = ?`

/**
 * Each embedded query has its own placeholder, so the account id is passed twice. A team that
 * matches both ways is still listed once, because the ids only filter rows of teams.
 */
export const administeredTeams = (store: Store, accountId: Id): TeamRow[] =>
  store.list(
    'teams',
    `id IN (${administered}) OR organizationId IN (${ofOrganizations}) ORDER BY name`,
    accountId,
    accountId,
  )

export const administeredOrganizations = (store: Store, accountId: Id): OrganizationRow[] =>
  store.list('organizations', `id IN (${ofOrganizations}) ORDER BY name`, accountId)

/**
 * Member rows without an account name nobody and are left out.
 */
const administrators = `SELECT accountId FROM teamMembers WHERE teamId = ? AND isAdmin = 1 AND accountId IS NOT NULL`

export const administratorsOf = (store: Store, { id, organizationId = '' }: TeamRow): Id[] =>
  store.column(
    'accounts',
    'id',
    `id IN (${administrators}) OR id IN (SELECT accountId FROM organizationAdmins WHERE organizationId = ?)`,
    id,
    organizationId,
  )

/** The team, for those who administer it. To those who aren't in it, it isn't there. */
export function teamFor(store: Store, accountId: Id, teamId: Id): TeamRow {
  const team = store.find('teams', teamId)
  // A missing team and one that the account isn't in get the same answer. This has to come before
  // the next check, whose refusal would tell outsiders that the team exists.
  if (!team || !isInTeam(store, accountId, team)) throw notFound()
  if (!administersTeam(store, accountId, team)) throw forbidden("You don't administer this team.")
  return team
}

export function organizationFor(store: Store, accountId: Id, organizationId: Id): OrganizationRow {
  const organization = store.find('organizations', organizationId)
  // Nothing is forbidden here: whoever doesn't administer the organization gets the same answer as
  // for one that doesn't exist.
  if (!organization || !administersOrganization(store, accountId, organizationId)) throw notFound()
  return organization
}

/** Whoever gave an assignment teaches it, and so do the teachers of its classroom and those whom they named. */
export function teachesAssignment(store: Store, accountId: Id, { id, ownerId, classroomId }: AssignmentRow): boolean {
  if (ownerId === accountId) return true
  const own = store.first('assignmentMembers', 'assignmentId = ? AND accountId = ?', id, accountId)
  const classroom = store.find('teams', classroomId)
  // A member whose isTeacher is 0 still teaches if they administer the classroom. A classroom that
  // isn't found gives nobody that right.
  return own?.isTeacher === 1 || (classroom !== undefined && administersTeam(store, accountId, classroom))
}

export const isInAssignment = (store: Store, accountId: Id, assignment: AssignmentRow): boolean =>
  store.first('assignmentMembers', 'assignmentId = ? AND accountId = ?', assignment.id, accountId) !== undefined ||
  teachesAssignment(store, accountId, assignment)

export function assignmentFor(
  store: Store,
  accountId: Id,
  assignmentId: Id,
  wanted: 'student' | 'teacher',
): AssignmentRow {
  const assignment = store.find('assignments', assignmentId)
  // Teachers pass this too, even without a member row, so wanting 'student' admits them as well.
  if (!assignment || !isInAssignment(store, accountId, assignment)) throw notFound()
  if (wanted === 'teacher' && !teachesAssignment(store, accountId, assignment))
    throw forbidden("You don't teach this class.")
  return assignment
}
