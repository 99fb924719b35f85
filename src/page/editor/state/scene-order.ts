import { mainOrder, orderIds, paragraphById, previousInList } from '#domain/document'
import type { Id } from '#domain/ids'
import type { DocumentAnalysis } from '#domain/layout'
import type { ParagraphOp } from '#domain/operations'
import { beatSection } from '#domain/outline'
import { defineEvents } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** A scene, or a section of prose, goes with all that belongs to it behind another one, or in front of it, where it begins its beat. */
    'place-scene': { sceneId: Id; targetId: Id; side: 'before' | 'after' }
  }
}

type Nodes = DocumentAnalysis['nodes']

/**
 * The last paragraph in front of what comes behind another part. A section of prose takes nothing from the others: a deeper
 * one comes to stand below the heading, any other one behind all of the part that is as high as itself.
 */
function endOfPart(nodes: Nodes, movedId: Id, targetId: Id): Id | undefined {
  const [moved, target] = [nodes[movedId], nodes[targetId]]
  if (target?.kind !== 'heading' || !moved) return target?.paragraphIds.at(-1)
  const { level = 0 } = moved
  if (level > (target.level ?? 0)) {
    const { childIds, paragraphIds } = target
    return paragraphIds[(childIds[0] ? paragraphIds.indexOf(childIds[0]) : paragraphIds.length) - 1]
  }
  const around = Object.values(nodes).filter(
    (node) => node.kind === 'heading' && (node.level ?? 0) >= level && node.paragraphIds.includes(targetId),
  )
  return around.sort((a, b) => b.paragraphIds.length - a.paragraphIds.length)[0]?.paragraphIds.at(-1)
}

export const events = defineEvents({
  'place-scene': ({ db, read }, { sceneId, targetId, side }) => {
    const nodes = read('analysis')?.nodes
    const order = orderIds(db)
    const ids = nodes?.[sceneId]?.paragraphIds.filter((id) => order.includes(id)) ?? []
    const isBefore = side === 'before'
    const toAfter = isBefore ? previousInList(order, targetId) : nodes && endOfPart(nodes, sceneId, targetId)
    const fromAfter = previousInList(order, sceneId)
    const isThere = ids.includes(targetId) || toAfter === fromAfter || toAfter === ids.at(-1)
    if (!ids.length || !nodes?.[targetId] || isThere) return undefined
    const place = {
      fromPath: mainOrder,
      toPath: mainOrder,
      ...(toAfter && { toAfter }),
      ...(fromAfter && { fromAfter }),
    }
    // A beat goes with the scene that it begins at. Where scenes only change places within it, all of them stay in it.
    const beatId = paragraphById(db, sceneId)?.beatId
    const next = paragraphById(db, order[order.indexOf(ids.at(-1)!) + 1])
    const beatStays: ParagraphOp[] =
      beatId && next && !next.beatId && beatSection(db, beatId).ids.includes(targetId)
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
