import { defineFeature } from '#page/core'

/** All of film production that the rest of the house knows: what leads there. */
export const production = defineFeature({
  name: 'production',
  wing: { doors: ['open-schedule'], load: async () => [(await import('./schedule')).schedule] },
})
