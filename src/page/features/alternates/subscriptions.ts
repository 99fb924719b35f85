import { defineSubscriptions } from '#page/core'
import { remoteQuery } from '#protocol'

export const subscriptions = defineSubscriptions({
  'history-panel-state': () => ['ui', 'historyPanelState'],
  'paragraph-alternates': (paragraphId) => ['document', 'paragraphs', paragraphId, 'alts'],
  'paragraph-history': (draftId, paragraphId) => ({
    ...remoteQuery('paragraph-history-query', { paragraphId, draftId }),
    noOfflineCache: true,
  }),
})
