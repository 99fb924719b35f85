import { alternatesIn } from '#domain/assistant'
import {
  documentOrders,
  mainOrder,
  makeAlternate,
  mapTexts,
  type OrderPath,
  orderIds,
  type Paragraph,
  paragraphById,
  richTextOf,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { type ParagraphOp, textDifferences } from '#domain/operations'
import { type AppDb, type AppEvent, defineEvents, event, set, type Translate } from '#page/core'
import { isSynced } from '#page/sync'
import { alternatesOrder, historyQuery } from './subscriptions'

const longestWait = 5000

/** The order that a paragraph stands in. */
const orderOf = (db: AppDb, id: Id): OrderPath | undefined =>
  orderIds(db).includes(id)
    ? mainOrder
    : db.document && documentOrders(db.document).find((orderPath) => orderIds(db, orderPath).includes(id))

/** The paragraph with the texts of another wording. */
const reworded = (paragraph: Paragraph, wording: Paragraph): Paragraph =>
  mapTexts(paragraph, (text, field) => richTextOf(wording, field) ?? text)

const rewrite = (db: AppDb, paragraph: Paragraph, wording: Paragraph): ParagraphOp[] => {
  const parentOrder = orderOf(db, paragraph.id) ?? mainOrder
  const changes = textDifferences(paragraph, reworded(paragraph, wording))
  return changes.map(([kind, change]) => [kind, { ...change, parentOrder }])
}

const created = (translate: Translate): AppEvent =>
  event('add-toast', {
    text: translate('alternates.created', 'Alternate created'),
    icon: 'phosphor/cards',
    bubble: true,
    duration: 2000,
  })

export const events = defineEvents({
  'show-paragraph-history': ({ db }, { paragraphId = db.ui.focusState?.paragraphId, tab, keepOpen, close }) => {
    const before = db.ui.historyPanelState
    const asked = tab ?? 'history'
    const shown = before?.paragraphId === paragraphId && before?.tab === asked
    if (close || !paragraphId || (shown && !keepOpen))
      return before
        ? {
            dbUpdates: [set(['ui', 'historyPanelState'], undefined)],
            dispatchAfter: [event('switch-side-panel', { panel: 'history', close: true })],
          }
        : undefined
    return {
      dbUpdates: [set(['ui', 'historyPanelState'], { paragraphId, tab: asked })],
      dispatchAfter: [event('switch-side-panel', { panel: 'history' })],
      // Something may have gone since it was last open.
      dispatch: asked === 'history' ? [event('renew-paragraph-history', { paragraphId })] : [],
    }
  },
  'renew-paragraph-history': ({ db, read, now }, { paragraphId, deadline = now + longestWait }) => {
    const draftId = read('current-draft-id')
    if (draftId === undefined) return undefined
    // The server is about to hear what was written last.
    if (!isSynced(db) && now < deadline)
      return {
        whenSynced: { event: event('renew-paragraph-history', { paragraphId, deadline }), longest: deadline - now },
      }
    return { remoteFetches: [{ ...historyQuery(draftId, paragraphId), force: true }] }
  },
  'recover-paragraph-version': ({ db }, { paragraphId, version }) => {
    const paragraph = paragraphById(db, paragraphId)
    return (
      paragraph && {
        docOps: rewrite(db, paragraph, version),
        // The panel has closed, and one writes on with what came back.
        dispatchAfter: [event('focus-paragraph', { paragraphId, orderPath: orderOf(db, paragraphId) })],
      }
    )
  },
  'alternate-create': ({ db, newId, translate }, params) => {
    const { paragraphId = db.ui.focusState?.paragraphId, wording, focusNew } = params
    const paragraph = paragraphById(db, paragraphId)
    const orderPath = paragraph && orderOf(db, paragraph.id)
    if (!paragraph || paragraph.del || !orderPath) return undefined
    const alternate = makeAlternate(wording ? reworded(paragraph, wording) : paragraph, undefined, { withId: newId() })
    const order = alternatesOrder(paragraph.id)
    const after = wording ? orderIds(db, order).at(-1) : undefined
    const { historyPanelState: panel } = db.ui
    const isSeen = panel?.tab === 'alts' && panel.paragraphId === paragraph.id
    return {
      docOps: [['insert-paragraphs-after', { ...(after && { after }), orderPath: order, paragraphs: [alternate] }]],
      dispatch: [
        ...(focusNew ? [event('focus-paragraph', { paragraphId: alternate.id, orderPath: order })] : []),
        ...(isSeen ? [] : [created(translate)]),
      ],
    }
  },
  'alternate-switch': ({ db }, { paragraphId, alternateId, counter = 0 }) => {
    const paragraph = paragraphById(db, paragraphId)
    const alternate = paragraphById(db, alternateId)
    if (!paragraph || !alternate) return undefined
    return {
      docOps: [...rewrite(db, paragraph, alternate), ...rewrite(db, alternate, paragraph)],
      dbUpdates: [set(['ui', 'alternateCycles', paragraphId], counter + 1)],
    }
  },
  'next-alternate': ({ db }) => {
    const paragraphId = db.ui.focusState?.paragraphId
    const paragraph = paragraphById(db, paragraphId)
    const alternates = db.document && paragraph ? alternatesIn(db.document, paragraph) : []
    if (!paragraphId || alternates.length === 0) return undefined
    const counter = db.ui.alternateCycles?.[paragraphId] ?? 0
    const alternateId = alternates[counter % alternates.length]!
    return { dispatch: [event('alternate-switch', { paragraphId, alternateId, counter })] }
  },
  'show-alternate-set': (_context, { paragraphId, sessionKey }) => ({
    dbUpdates: [set(['ui', 'alternateSets', paragraphId], sessionKey ?? 'kept')],
  }),
  'keep-alternate': ({ db, translate }, { paragraphId, alternateId }) => {
    const { aiSession } = paragraphById(db, alternateId) ?? {}
    if (!aiSession) return undefined
    const parentOrder = alternatesOrder(paragraphId)
    return {
      docOps: [['set-fields', { id: alternateId, parentOrder, old: { aiSession }, new: { aiSession: undefined } }]],
      dispatch: [created(translate)],
    }
  },
  'remove-alternate': ({ db }, { paragraphId, alternateId }) => {
    const alternate = paragraphById(db, alternateId)
    return (
      alternate && {
        docOps: [['remove-paragraphs-after', { orderPath: alternatesOrder(paragraphId), paragraphs: [alternate] }]],
      }
    )
  },
})
