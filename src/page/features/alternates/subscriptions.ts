import type { Id } from '#domain/ids'
import { defineSubscriptions } from '#page/core'
import { remoteQuery } from '#protocol'

export const historyQuery = (draftId: Id, paragraphId: Id) => ({
  ...remoteQuery('paragraph-history-query', { paragraphId, draftId }),
  noOfflineCache: true,
})

export const subscriptions = defineSubscriptions({
  'history-panel-state': () => ['ui', 'historyPanelState'],
  'paragraph-alternates': (paragraphId) => ['document', 'paragraphs', paragraphId, 'alts'],
  'paragraph-history': historyQuery,
})
