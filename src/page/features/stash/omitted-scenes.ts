import { mainOrder, type OrderPath, paragraphById } from '#domain/document'
import { omitSceneOps, omittedScene, unomitSceneOps } from '#domain/edits'
import type { Id } from '#domain/ids'
import { type ContextMenuItem, defineEvents, event, type Registries } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** A scene goes to the stash; a line with its number stays. */
    'omit-scene': { paragraphId: Id; orderPath?: OrderPath | undefined }
    'un-omit-scene': { stashId: Id }
  }
}

export const events = defineEvents({
  'omit-scene': ({ db, now, newId }, { paragraphId, orderPath = mainOrder }) => {
    const placeholderId = newId()
    const fields = { itemId: newId(), placeholderId, createdAt: now, authorId: db.currentAccount?.id }
    const docOps = omitSceneOps(db, paragraphId, fields, orderPath)
    return (
      docOps && {
        docOps,
        dispatchAfter: [event('focus-paragraph', { paragraphId: placeholderId, orderPath, offset: 'end' })],
      }
    )
  },
  'un-omit-scene': ({ db }, { stashId }) => {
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

export const paragraphMenu = {
  'omitted-scene': {
    place: 90,
    item: ({ db, translate }, paragraph, orderPath): ContextMenuItem | undefined => {
      const { id, kind, omitted } = paragraph
      if (kind !== 'scene') return undefined
      if (!omitted)
        return {
          label: translate('stash.omit', 'Omit Scene'),
          icon: 'phosphor/prohibit',
          event: event('omit-scene', { paragraphId: id, orderPath }),
        }
      const scene = omittedScene(db, paragraph)
      return scene
        ? {
            label: translate('stash.un-omit', 'Un-omit Scene'),
            icon: 'phosphor/arrow-u-up-left',
            event: event('un-omit-scene', { stashId: scene.id }),
          }
        : undefined
    },
  },
} satisfies Partial<Registries['paragraphMenu']>
