import { defineFeature, type NoParams } from '#page/core'

export { Panel } from './panel'

declare module '#page/core' {
  interface Events {
    /** Opens it or closes it; `log`: the newest lines that the page has written. */
    'inspect-state': { log?: true }
    'download-state': NoParams
  }
  interface Subscriptions {
    'whole-state': () => AppDb
  }
}

/** What the page knows, for whoever asks the support and for those who build the application. */
export const stateInspector = defineFeature({
  name: 'state-inspector',
  wing: {
    doors: ['inspect-state', 'download-state'],
    load: async () => [(await import('./wing')).inspector],
  },
})
