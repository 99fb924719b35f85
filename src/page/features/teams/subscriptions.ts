import { defineSubscriptions, setting, stable } from '#page/core'
import { type Administration, remoteQuery } from '#protocol'
import { groupTeams } from './groups'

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
})
