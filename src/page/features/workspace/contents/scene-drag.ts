import { event, type ViewContext } from '#page/core'
import { type DropArea, ledgerLine } from '#page/kit'

/** Around rows of scenes: one that is let go over another comes to stand behind it; in front of the first is room, too. */
export const sceneArea = ({ system, dispatch }: ViewContext): DropArea => ({
  takes: ['scene'],
  rows: 'scene',
  line: ledgerLine,
  sides: (_dragged, { rowId }) => {
    const first = system.read('contents').find(({ title }) => !title || system.read('prose-edition?'))
    return rowId === undefined ? [] : rowId === first?.id ? ['before', 'after'] : ['after']
  },
  drop: ({ ids: [sceneId] }, { rowId: targetId, side }) => {
    if (sceneId && targetId && side !== 'inside') dispatch(event('place-scene', { sceneId, targetId, side }))
  },
})
