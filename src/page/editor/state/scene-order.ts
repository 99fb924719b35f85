import {
  type ElementKind,
  endsPart,
  headingKinds,
  mainOrder,
  orderIds,
  paragraphById,
  previousInList,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { leavePagesOps, type ParagraphOp } from '#domain/operations'
import { beatSection, joinActOps } from '#domain/outline'
import { type AppDb, defineEvents, type EffectsMap, type EventContext, type Events } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** A scene, or a section of prose, goes with all that belongs to it behind another one, or in front of it, where it begins its beat. */
    'place-scene': { sceneId: Id; targetId: Id; side: 'before' | 'after' }
    /** Past the scene beside it; where that one belongs to another act, only into this act. */
    'move-scene': { sceneId: Id; targetId: Id; direction: 'up' | 'down' }
  }
}

/** The paragraphs from one on that stand in its part of the book: up to a heading that is as high. */
function partFrom(db: AppDb, order: readonly Id[], id: Id, kind: ElementKind): readonly Id[] {
  const rest = order.slice(order.indexOf(id))
  const end = rest.findIndex((next, index) => index > 0 && endsPart(kind, paragraphById(db, next)?.kind ?? ''))
  return rest.slice(0, end < 0 ? undefined : end)
}

function placeScene(
  { db, read }: EventContext,
  { sceneId, targetId, side }: Events['place-scene'],
): EffectsMap | undefined {
  const nodes = read('analysis')?.nodes
  const order = orderIds(db)
  const { kind = '' } = paragraphById(db, sceneId) ?? {}
  // Headings go by the text alone: whatever stands below one goes with it, and none takes anything from another.
  const isHeading = headingKinds.includes(kind)
  const partOf = (id: Id) => (isHeading ? partFrom(db, order, id, kind) : (nodes?.[id]?.paragraphIds ?? []))
  const ids = partOf(sceneId).filter((id) => order.includes(id))
  const isBefore = side === 'before'
  const toAfter = isBefore ? previousInList(order, targetId) : partOf(targetId).at(-1)
  const fromAfter = previousInList(order, sceneId)
  if (!ids.length || !nodes?.[targetId] || ids.includes(targetId)) return undefined
  const joining = joinActOps(db, ids, targetId, side)
  // Beside headings nobody sees where an act ends.
  if (toAfter === fromAfter || toAfter === ids.at(-1))
    return !isHeading && joining.some(([, { noUndo }]) => !noUndo) ? { docOps: joining } : undefined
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
  return {
    docOps: [
      ...(beatStays.length > 0 ? [] : joining),
      ...beatStays,
      ...beginsBeat,
      ...leavePagesOps(db, ids),
      ['paragraphs/move', { ids, ...place }],
    ],
  }
}

export const events = defineEvents({
  'place-scene': placeScene,
  'move-scene': (context, { direction, ...scenes }) => {
    const [near, far] = direction === 'up' ? (['after', 'before'] as const) : (['before', 'after'] as const)
    return placeScene(context, { ...scenes, side: near }) ?? placeScene(context, { ...scenes, side: far })
  },
})
