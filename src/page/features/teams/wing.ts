import { defineFeature } from '#page/core'
import { TeamManagementDialog } from './admin/dialog'
import * as members from './admin/member-events'
import { TeamShutdownDialog } from './admin/shutdown-dialog'
import { subscriptions } from './admin/subscriptions'
import * as teams from './admin/team-events'

/** Teams, schools and groups for those who run them. The page only shows and asks: the server decides who may. */
export const teamAdministration = defineFeature({
  name: 'team-administration',
  events: { ...members.events, ...teams.events },
  subscriptions,
  // The second lies over the first.
  overlays: { teams: TeamManagementDialog, 'team-shutdown': TeamShutdownDialog },
})
