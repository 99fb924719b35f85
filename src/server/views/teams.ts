/*
 * Builds what one account is told about teams and organizations, cut down to what that account may
 * see. The views of a single record answer undefined for a missing row and for a missing right
 * alike, so a caller can't tell the two apart. The summaries for the account and its desk start
 * from the account's own memberships and administered teams instead. They join the two, since
 * somebody may administer a team without being a member of it. Nothing is kept between calls: the
 * store is read anew.
 */
import type { Account, AccountTeam, Administration, DeskData, Id, Organization, Team } from '#protocol'
import {
  administeredOrganizations,
  administeredTeams,
  administersOrganization,
  administersTeam,
  isInTeam,
} from '../access'
import type { AccountRow, TeamRow } from '../store/rows'
import type { Store } from '../store/store'
import type { Viewer } from './viewer'

/** Only those who administer a team see who else is in it. */
/** Of somebody who was asked once more, the last email counts. */
const neverArrived = 'teamId = ? AND revokedAt IS NULL AND mailId IN (SELECT id FROM mails WHERE failedAt IS NOT NULL)'

export function teamView({ store, accountId }: Viewer, id: Id): Team | undefined {
  const row = store.find('teams', id)
  if (!row || !isInTeam(store, accountId, row)) return undefined
  const { name, organizationId, isGroup, seatLimit, settings, templateIds } = row
  // This one answer steers both the member list and the failed mails below, so the two can't
  // disagree about what the viewer sees.
  const sees = administersTeam(store, accountId, row)
  // The condition and its parameters are chosen by the same flag and must keep in step: the
  // narrower condition has a second placeholder, which takes the account's own id.
  const members = store.list(
    'teamMembers',
    sees ? 'teamId = ?' : 'teamId = ? AND accountId = ?',
    id,
    ...(sees ? [] : [accountId]),
  )
  // Read in one query for the whole team, so that no member needs a lookup of its own below.
  const accounts = new Map(
    store
      .stored(
        'accounts',
        ['id', 'name', 'email', 'ownerTeamId'],
        'id IN (SELECT accountId FROM teamMembers WHERE teamId = ?)',
        id,
      )
      .map((account) => [account.id, account]),
  )
  // Stays empty for somebody who doesn't administer the team, so the mark for a failed mail can't
  // reach them.
  const unreached = new Set(sees ? store.column('invitations', 'email', neverArrived, id) : [])
  return {
    id,
    name,
    organizationId,
    group: isGroup === 1 || undefined,
    settings: { classroom: settings.classroom, seatLimit },
    templateIds,
    members: members.map(({ accountId: memberId, email, isAdmin }) => {
      // A member row without an account id is somebody known by email alone. They are listed with
      // that email and count as not onboarded.
      const account = memberId === undefined ? undefined : accounts.get(memberId)
      return {
        accountId: memberId,
        name: account?.name ?? undefined,
        email: account?.email ?? email,
        admin: isAdmin === 1,
        onboarded: account !== undefined,
        ownerTeamId: account?.ownerTeamId ?? undefined,
        ...(!account && unreached.has(email) && { mail: 'failed' as const }),
      }
    }),
  }
}

export function organizationView({ store, accountId }: Viewer, id: Id): Organization | undefined {
  const organization = store.find('organizations', id)
  if (!organization || !administersOrganization(store, accountId, id)) return undefined
  const { name, kind } = organization
  const admins = store.list('organizationAdmins', 'organizationId = ? ORDER BY createdAt', id)
  return {
    id,
    name,
    kind,
    admins: admins.map(({ email, accountId: adminId }) => {
      // The account's current email goes before the one noted when the admin was added, which
      // serves as long as no account is found.
      const account = adminId === undefined ? undefined : store.find('accounts', adminId)
      return { email: account?.email ?? email, name: account?.name }
    }),
    teamIds: store.column('teams', 'id', 'organizationId = ? ORDER BY name', id),
  }
}

/** What the account administers, by name. */
export const administrationView = ({ store, accountId }: Viewer): Administration => ({
  organizations: administeredOrganizations(store, accountId).map(({ id, name, kind }) => ({ id, name, kind })),
  teams: administeredTeams(store, accountId).map(({ id, name, organizationId, isGroup, settings }) => ({
    id,
    name,
    organizationId,
    group: isGroup === 1 || undefined,
    classroom: settings.classroom,
  })),
})

/**
 * Takes one parameter, the account id. The order by name carries over to the lists built from it.
 */
const own = 'id IN (SELECT teamId FROM teamMembers WHERE accountId = ?) ORDER BY name'

/**
 * Whether somebody is an admin comes from the access rules, not from the flag in the membership
 * row.
 */
const accountTeam = (store: Store, accountId: Id, team: TeamRow): AccountTeam => ({
  teamId: team.id,
  name: team.name,
  admin: administersTeam(store, accountId, team),
  classroom: team.settings.classroom,
  group: team.isGroup === 1 || undefined,
  hidden: team.settings.hidden,
  closed: team.settings.closed,
})

type AccountTeams = Pick<Account, 'teams' | 'ownerTeam' | 'teamAdmin' | 'organizationAdmin' | 'teacher' | 'educational'>

/** What an account is told of its own teams. */
export function teamsOfAccount(
  store: Store,
  { id, ownerTeamId }: Pick<AccountRow, 'id' | 'ownerTeamId'>,
): AccountTeams {
  const teams = store.list('teams', own, id).map((team) => accountTeam(store, id, team))
  // Looked up by its own id, not picked from the list above, so it is found even if the account
  // isn't a member there.
  const owner = ownerTeamId === undefined ? undefined : store.find('teams', ownerTeamId)
  const organization = owner?.organizationId ? store.find('organizations', owner.organizationId) : undefined
  // Membership in one classroom makes the account educational; it is a teacher only if it
  // administers one of them. Flags that don't hold are left undefined, not false.
  const classrooms = teams.filter(({ classroom }) => classroom)
  return {
    teams,
    ownerTeam: owner && {
      teamId: owner.id,
      teamName: owner.name,
      organizationName: organization?.name,
      classroom: owner.settings.classroom,
    },
    teamAdmin: administeredTeams(store, id).length > 0 || undefined,
    organizationAdmin: administeredOrganizations(store, id).length > 0 || undefined,
    teacher: classrooms.some(({ admin }) => admin) || undefined,
    educational: classrooms.length > 0 || undefined,
  }
}

/** The desk's part of all this. */
export function teamsOnDesk({
  store,
  accountId,
}: Viewer): Pick<DeskData, 'classrooms' | 'organizationIds' | 'teamIds'> {
  const teams = store.list('teams', own, accountId)
  const administered = administeredTeams(store, accountId)
  const taught = new Set(administered.map(({ id }) => id))
  // Keyed by id, so a team that comes from both lists counts once: member of A and B,
  // administering B and C, gives A, B, C.
  const reached = new Map([...teams, ...administered].map((team) => [team.id, team]))
  const classrooms = [...reached.values()].filter(({ settings }) => settings.classroom)
  return {
    classrooms: classrooms.map(({ id, settings }) => ({ id, teacher: taught.has(id), closed: settings.closed })),
    organizationIds: administeredOrganizations(store, accountId).map(({ id }) => id),
    teamIds: [...reached.keys()],
  }
}
