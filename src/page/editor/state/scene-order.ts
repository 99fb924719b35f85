import { mainOrder, orderIds, paragraphById, previousInList } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { defineEvents } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** A scene with all that belongs to it, dragged behind another one. */
    'drop-scene-after': { sceneId: Id; targetId: Id }
  }
}

export const events = defineEvents({
  'drop-scene-after': ({ db, read }, { sceneId, targetId }) => {
    const nodes = read('analysis')?.nodes
    const order = orderIds(db)
    const ids = nodes?.[sceneId]?.paragraphIds.filter((id) => order.includes(id)) ?? []
    const toAfter = nodes?.[targetId]?.paragraphIds.at(-1)
    const fromAfter = previousInList(order, sceneId)
    if (!ids.length || !toAfter || sceneId === targetId || toAfter === fromAfter) return undefined
    const place = { fromPath: mainOrder, toPath: mainOrder, toAfter, ...(fromAfter && { fromAfter }) }
    // A scene that goes alone leaves its beat to those that stay.
    const beatId = paragraphById(db, sceneId)?.beatId
    const next = paragraphById(db, order[order.indexOf(ids.at(-1)!) + 1])
    const beatStays: ParagraphOp[] =
      beatId && next && !next.beatId
        ? [
            ['set-fields', { id: sceneId, old: { beatId }, new: { beatId: undefined } }],
            ['set-fields', { id: next.id, old: {}, new: { beatId } }],
          ]
        : []
    return { docOps: [...beatStays, ['paragraphs/move', { ids, ...place }]] }
  },
})
