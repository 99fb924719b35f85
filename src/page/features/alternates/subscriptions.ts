import { defineSubscriptions } from '#page/core'

export const subscriptions = defineSubscriptions({
  'history-panel-state': () => ['ui', 'historyPanelState'],
  'paragraph-history': (draftId, paragraphId) => ({
    query: ['paragraph-history-query', { paragraphId, draftId }],
    cachePath: ['ui', 'paragraphPanel', paragraphId],
    maxAge: 600_000,
    raw: true,
    noOfflineCache: true,
  }),
})
