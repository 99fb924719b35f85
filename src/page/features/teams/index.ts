import { defineEvents, defineFeature, saveSetting, setting } from '#page/core'
import { wingPart } from '#page/kit'
import { subscriptions } from './subscriptions'
import { typedEvents, typedSubscriptions } from './typed-addresses'
import './types'

export { teamsLabel } from './groups'
export { namesOf } from './names'
export { PlaceLink } from './pages/place-link'
export { Row } from './pages/row'
export { TeamsEntry } from './teams-entry'
export { teamAdminTitle } from './titles'
export { keepAddresses, typedAddresses } from './typed-addresses'

const TeamsPage = wingPart(async () => (await import('./pages/teams-page')).TeamsPage)

/** The teams that an account works in, and the way to those that it administers. Whoever has none loads nothing of it. */
export const teams = defineFeature({
  name: 'teams',
  events: {
    ...typedEvents,
    ...defineEvents({
      'toggle-pin-team': ({ read }, { teamId }) => {
        const pinned = new Set(read('pinned-team-ids'))
        if (!pinned.delete(teamId)) pinned.add(teamId)
        return { dispatch: [saveSetting(setting('pinnedTeamIds'), pinned)] }
      },
    }),
  },
  subscriptions: { ...subscriptions, ...typedSubscriptions },
  deskPages: { teams: TeamsPage },
  wing: {
    doors: ['open-team-admin'],
    load: async () => [(await import('./wing')).teamAdministration],
    french: async () => [(await import('./fr-wing')).fr],
  },
})
