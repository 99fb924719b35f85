import { defineSubscriptions, setting, stable } from '#page/core'
import { type Administration, type DeskData, remoteQuery } from '#protocol'
import { groupTeams } from './groups'

export const teamRequestKey = (teamId: string): string => `team ${teamId}`

/** The server has seen a fresh proof of who this is; it keeps its own record of that, and looks there each time. */
export const isUnlocked = (deskData: DeskData | undefined, now: number): boolean =>
  (deskData?.signIn.unlockedUntil ?? 0) > now

const none: readonly never[] = []
const nothing: Administration = { teams: [], organizations: [] }

export const subscriptions = defineSubscriptions({
  // Most accounts administer nothing, and nothing is asked for them.
  administration: () => (subscribe) => {
    const { teamAdmin, organizationAdmin } = subscribe('current-account') ?? {}
    return teamAdmin || organizationAdmin ? subscribe('account-teams') : nothing
  },
  'account-teams': () => remoteQuery('account-teams'),
  'administered-teams': () => (subscribe) => subscribe('administration')?.teams ?? none,
  'administered-organizations': () => (subscribe) => subscribe('administration')?.organizations ?? none,
  'working-teams': () =>
    stable((subscribe) =>
      (subscribe('current-account')?.teams ?? [])
        .filter(({ group, hidden, closed }) => !group && !hidden && !closed)
        .toSorted((a, b) => a.name.toLowerCase().localeCompare(b.name.toLowerCase())),
    ),
  'team-groups': () => stable((subscribe) => groupTeams(subscribe('working-teams'))),
  'pinned-team-ids': () => (subscribe) => subscribe('user-setting', setting('pinnedTeamIds')) ?? new Set(),
  'team-by-id': (id) => remoteQuery('teams', id),
  'organization-by-id': (id) => remoteQuery('organizations', id),
  'team-stats': (teamId) => remoteQuery('team-stats', teamId),
  'move-targets': (teamId) =>
    stable((subscribe) => {
      const teams = subscribe('administered-teams')
      const own = teams.find(({ id }) => id === teamId)
      return teams.filter(({ id, organizationId }) => id !== teamId && organizationId === own?.organizationId)
    }),
  'team-busy?': (teamId) => (subscribe) => subscribe('request-state', teamRequestKey(teamId))?.loading === true,
})
