import { defineFeature } from '#page/core'
import { subscriptions } from './subscriptions'
import './types'

export { teamAdminTitle } from './titles'

/** The way to the teams that an account administers. Whoever has none loads nothing of it. */
export const teams = defineFeature({
  name: 'teams',
  subscriptions,
  wing: {
    doors: ['open-team-admin'],
    load: async () => [(await import('./wing')).teamAdministration],
    french: async () => (await import('./fr')).fr,
  },
})
