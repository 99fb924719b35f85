import { defineFeature, event } from '#page/core'

/** All of film production that the rest of the house knows: what leads there. */
export const production = defineFeature({
  name: 'production',
  draftLoaded: { schedule: { for: 'schedule', event: event('open-schedule') } },
  wing: {
    doors: ['open-schedule'],
    load: async () => [(await import('./schedule')).schedule],
    french: async () => (await import('./fr')).fr,
  },
})
