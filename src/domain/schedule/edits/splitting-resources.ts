import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import type { BoardIndex } from '../board-index'
import { entitiesOf, entityById } from '../entities'
import { resourceUse } from '../resource-texts'
import { scheduleIndex } from '../schedule-index'
import { linkResource, unlinkResource } from './links'
import { addResource } from './resources'
import { inSteps, setFields } from './steps'

/** Some of the strips that need a resource get another one in its place. */
export interface ResourceSplit {
  resourceId: Id
  boardId: Id
  stripIds: readonly Id[]
  name: string
}

/** The strips of a board that need a resource, as they lie there. */
export const stripsNeeding = (board: BoardIndex, resourceId: Id): readonly Id[] =>
  resourceUse(board).get(resourceId)?.stripIds ?? []

/** Nothing to split: no strip was chosen that needs it, or none would be left. */
export function isEmptySplit(document: Document, { resourceId, boardId, stripIds }: ResourceSplit): boolean {
  const board = scheduleIndex(document).boards[boardId]
  const needing = board ? stripsNeeding(board, resourceId) : []
  const given = new Set(stripIds)
  const chosen = needing.filter((id) => given.has(id))
  return chosen.length === 0 || chosen.length === needing.length
}

/** A scene that goes over as a whole. */
interface SplitScene {
  sheetId: Id
  /** Absent for one that was made in the schedule. */
  version?: { id: Id; scriptId: Id; sceneId: Id; taggingIds: readonly Id[] }
}

/** The scenes of which all strips were chosen. Where some stay, the script's own words do, too. */
export function scenesOfSplit(document: Document, { resourceId, boardId, stripIds }: ResourceSplit): SplitScene[] {
  const board = scheduleIndex(document).boards[boardId]
  const resource = entityById(document, 'production/resource', resourceId)
  if (!board || !resource) return []
  const strips = entitiesOf(document, 'schedule/strip', stripsNeeding(board, resourceId))
  const given = new Set(stripIds)
  const staying = new Set(strips.flatMap(({ id, sheetId }) => (given.has(id) ? [] : sheetId)))
  const versions = entitiesOf(document, 'schedule/script-version', document.production?.['scriptVersions'])
  const versionOf = new Map(versions.flatMap((version) => version.sheetIds.map((id) => [id, version] as const)))
  return [...new Set(strips.map(({ sheetId }) => sheetId))].flatMap((sheetId): SplitScene[] => {
    if (staying.has(sheetId)) return []
    const { sceneId } = entityById(document, 'schedule/sheet', sheetId) ?? {}
    const version = versionOf.get(sheetId)
    if (!version || sceneId === undefined) return [{ sheetId }]
    const taggingIds = Object.keys(version.sceneTaggings?.[sceneId] ?? {}).filter((id) => resource.taggingIds?.[id])
    return [{ sheetId, version: { id: version.id, scriptId: version.scriptId, sceneId, taggingIds } }]
  })
}

/** `taggings`: what the scripts say in its place, by their ids. */
export function splitResource(
  document: Document,
  split: ResourceSplit,
  { id, taggings }: { id: Id; taggings: ReadonlyMap<Id, Id> },
): ParagraphOp[] {
  const { resourceId, boardId, stripIds, name } = split
  const resource = entityById(document, 'production/resource', resourceId)
  if (!resource || isEmptySplit(document, split)) return []
  const before = scheduleIndex(document).boards[boardId]!
  const given = new Set(stripIds)
  const chosen = stripsNeeding(before, resourceId).filter((stripId) => given.has(stripId))
  const links = (ids: Iterable<Id>) => Object.fromEntries([...ids].map((each) => [each, true as const]))
  return inSteps(
    document,
    (next) =>
      addResource(next, {
        id,
        name,
        category: { id: resource.category, kind: resource.tagType },
        taggingIds: links(taggings.values()),
      }),
    (next) =>
      scenesOfSplit(next, split).flatMap(({ sheetId, version }) => {
        const sheet = entityById(next, 'schedule/sheet', sheetId)
        const tagging = version && taggings.get(version.scriptId)
        const tagged = (taggingId: Id) => keyText(['sceneTaggings', version!.sceneId, taggingId])
        return [
          ...(version && tagging !== undefined && version.taggingIds.length > 0
            ? [
                setFields(version.id, {
                  ...Object.fromEntries(version.taggingIds.map((taggingId) => [tagged(taggingId), undefined])),
                  [tagged(tagging)]: true,
                }),
              ]
            : []),
          ...(sheet?.resourceIds?.[resourceId]
            ? [
                setFields(sheetId, {
                  [keyText(['resourceIds', resourceId])]: undefined,
                  [keyText(['resourceIds', id])]: true,
                }),
              ]
            : []),
          ...(sheet?.mainSet === resourceId ? [setFields(sheetId, { mainSet: id })] : []),
        ]
      }),
    // Where it comes by another way, such as with somebody who needs it, the strip itself says so.
    (next) => {
      const { strips } = scheduleIndex(next).boards[boardId]!
      return chosen.flatMap((stripId) => {
        const { resourceIds, mainSetId } = strips[stripId]!
        const wasMain = before.strips[stripId]!.mainSetId === resourceId
        return [
          ...(resourceIds.includes(resourceId) ? unlinkResource(next, stripId, resourceId) : []),
          ...(resourceIds.includes(id) ? [] : linkResource(next, stripId, id)),
          ...(wasMain && mainSetId !== id ? [setFields(stripId, { mainSet: id })] : []),
        ]
      })
    },
  )
}
