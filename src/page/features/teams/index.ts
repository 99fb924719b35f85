import { defineFeature } from '#page/core'
import { subscriptions } from './subscriptions'
import { typedEvents, typedSubscriptions } from './typed-addresses'
import './types'

export { namesOf } from './names'
export { teamAdminTitle } from './titles'
export { keepAddresses, typedAddresses } from './typed-addresses'

/** The way to the teams that an account administers. Whoever has none loads nothing of it. */
export const teams = defineFeature({
  name: 'teams',
  events: typedEvents,
  subscriptions: { ...subscriptions, ...typedSubscriptions },
  wing: {
    doors: ['open-team-admin'],
    load: async () => [(await import('./wing')).teamAdministration],
    french: async () => [(await import('./fr-wing')).fr],
  },
})
