/*
 * Puts a whole scene into the stash, leaving a placeholder line in the script, and brings it back.
 */
import { mainOrder, paragraphById } from '#domain/document'
import { omitSceneOps, unomitSceneOps } from '#domain/edits'
import { defineEvents, event } from '#page/core'

export const events = defineEvents({
  'omit-scene': ({ db, now, newId }, { paragraphId, orderPath = mainOrder }) => {
    // Made up front because both the operations and the focus event need it.
    const placeholderId = newId()
    const fields = { itemId: newId(), placeholderId, createdAt: now, authorId: db.currentAccount?.id }
    const docOps = omitSceneOps(db, paragraphId, fields, orderPath)
    // When omitSceneOps yields nothing, no effect is returned and the focus stays.
    return (
      docOps && {
        docOps,
        dispatchAfter: [event('focus-paragraph', { paragraphId: placeholderId, orderPath, offset: 'end' })],
      }
    )
  },
  'un-omit-scene': ({ db }, { stashId }) => {
    // The item is read before the operations run, so its `order` still names the scene's first
    // paragraph for the focus.
    const item = paragraphById(db, stashId)
    if (!item) return undefined
    return {
      docOps: unomitSceneOps(db, item),
      dispatchAfter: [
        ...(db.ui.stashViewState?.openItem === stashId ? [event('stash-item-open', { close: true })] : []),
        event('focus-paragraph', { paragraphId: item.order?.[0], offset: 0, scroll: true }),
      ],
    }
  },
})
