import { set } from '#domain/operations'
import { defineEvents, defineFeature, type NoParams } from '#page/core'

declare module '#page/core' {
  interface AppDb {
    production?: { view: 'board' }
  }
  interface Events {
    /** A schedule was loaded. */
    'open-schedule': NoParams
  }
}

/** The shooting schedule of a project. */
export const schedule = defineFeature({
  name: 'schedule',
  events: defineEvents({ 'open-schedule': () => ({ dbUpdates: [set(['production'], { view: 'board' })] }) }),
})
