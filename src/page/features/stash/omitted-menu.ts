/*
 * Offers to omit a scene or to bring it back, depending on the state of the heading that the menu
 * was opened on.
 */
import { omittedScene } from '#domain/edits'
import { type ContextMenuItem, event, type Registries } from '#page/core'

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
      // The omitted line only stands in for the scene. Un-omitting needs the id of the stash item,
      // not of the line, and without such an item there is no menu entry.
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
