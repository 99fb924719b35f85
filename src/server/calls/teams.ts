import { id, tuple } from '#protocol/shape'
import { query } from '../call'
import { notFound } from '../refusal'
import { administeredOrganizations, administeredTeams, teamFor } from '../teams'
import { organizationView, teamView } from '../views'

const month = 30 * 24 * 60 * 60_000

export const teamQueries = [
  query('teams', tuple(id), (context, teamId) => {
    const team = teamView(context.viewer, teamId)
    if (!team) throw notFound()
    return team
  }),
  query('organizations', tuple(id), (context, organizationId) => {
    const organization = organizationView(context.viewer, organizationId)
    if (!organization) throw notFound()
    return organization
  }),
  query('account-teams', tuple(), ({ store, accountId }) => {
    const organizationIds = administeredOrganizations(store, accountId).map((organization) => organization.id)
    const teams = administeredTeams(store, accountId)
    return {
      teamIds: teams.map((team) => team.id),
      organizationIds,
      moveTargets: teams.map((team) => ({ id: team.id, name: team.name })),
    }
  }),
  query('team-stats', tuple(id), ({ store, accountId }, teamId) => {
    teamFor(store, accountId, teamId)
    const count = (condition: string, ...values: number[]) =>
      store.column('teamMembers', 'id', `teamId = ? AND ${condition}`, teamId, ...values).length
    return {
      admins: count('isAdmin = 1'),
      members: count('isAdmin = 0'),
      onboarded: count('accountId IS NOT NULL'),
      recent: count('createdAt > ?', Date.now() - month),
    }
  }),
]
