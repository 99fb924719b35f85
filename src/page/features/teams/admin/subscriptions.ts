import { defineSubscriptions, stable } from '#page/core'
import type { RequestKey } from '#page/sync'
import { type DeskData, remoteQuery } from '#protocol'

export const teamRequestKey = (teamId: string): RequestKey => `team ${teamId}`

/** The server has seen a fresh proof of who this is; it keeps its own record of that, and looks there each time. */
export const isUnlocked = (deskData: DeskData | undefined, now: number): boolean =>
  (deskData?.signIn.unlockedUntil ?? 0) > now

export const subscriptions = defineSubscriptions({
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
