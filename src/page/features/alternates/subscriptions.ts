import { aiSessions, alternatesIn } from '#domain/assistant'
import { childOrder, type OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { at, defineSubscriptions, stable } from '#page/core'
import { remoteQuery } from '#protocol'

export const alternatesOrder = (paragraphId: Id): OrderPath => childOrder(paragraphId, 'alts')

export const historyQuery = (draftId: Id, paragraphId: Id, before?: number) => ({
  ...remoteQuery('paragraph-history-query', { paragraphId, draftId, ...(before !== undefined && { before }) }),
  noOfflineCache: true,
})

export const subscriptions = defineSubscriptions({
  'history-panel-state': () => at('ui', 'historyPanelState'),
  'paragraph-alternates': (paragraphId) => at('document', 'paragraphs', paragraphId, 'alts'),
  'alternate-sets': () => at('ui', 'alternateSets'),
  'alternate-sessions': (paragraphId) =>
    stable((subscribe) => {
      const document = subscribe('document')
      const paragraph = document?.paragraphs[paragraphId]
      return document && paragraph ? aiSessions(document, paragraph) : []
    }),
  'shown-alternates': (paragraphId) =>
    stable((subscribe) => {
      const document = subscribe('document')
      const paragraph = document?.paragraphs[paragraphId]
      if (!document || !paragraph) return { ids: [] }
      const kept = alternatesIn(document, paragraph)
      const chosen = subscribe('alternate-sets')?.[paragraphId]
      // Where nothing is kept, what the assistant wrote last is looked for.
      const usual = kept.length > 0 ? undefined : aiSessions(document, paragraph).at(-1)?.key
      const session = chosen === 'kept' ? undefined : (chosen ?? usual)
      return session ? { ids: alternatesIn(document, paragraph, session), session } : { ids: kept }
    }),
  'paragraph-history': historyQuery,
})
