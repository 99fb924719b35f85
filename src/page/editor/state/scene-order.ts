import { mainOrder, orderIds, paragraphById, previousInList } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { defineEvents } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** A scene goes with all that belongs to it behind another one, or in front of it, where it begins its beat. */
    'place-scene': { sceneId: Id; targetId: Id; side: 'before' | 'after' }
  }
}

export const events = defineEvents({
  'place-scene': ({ db, read }, { sceneId, targetId, side }) => {
    const nodes = read('analysis')?.nodes
    const order = orderIds(db)
    const ids = nodes?.[sceneId]?.paragraphIds.filter((id) => order.includes(id)) ?? []
    const isBefore = side === 'before'
    const toAfter = isBefore ? previousInList(order, targetId) : nodes?.[targetId]?.paragraphIds.at(-1)
    const fromAfter = previousInList(order, sceneId)
    const isThere = sceneId === targetId || toAfter === fromAfter || toAfter === ids.at(-1)
    if (!ids.length || !nodes?.[targetId] || isThere) return undefined
    const place = {
      fromPath: mainOrder,
      toPath: mainOrder,
      ...(toAfter && { toAfter }),
      ...(fromAfter && { fromAfter }),
    }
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
    const keepsBeat = beatId !== undefined && beatStays.length === 0
    const targetBeat = isBefore && !keepsBeat ? paragraphById(db, targetId)?.beatId : undefined
    const beginsBeat: ParagraphOp[] = targetBeat
      ? [
          ['set-fields', { id: targetId, old: { beatId: targetBeat }, new: { beatId: undefined } }],
          ['set-fields', { id: sceneId, old: {}, new: { beatId: targetBeat } }],
        ]
      : []
    return { docOps: [...beatStays, ...beginsBeat, ['paragraphs/move', { ids, ...place }]] }
  },
})
