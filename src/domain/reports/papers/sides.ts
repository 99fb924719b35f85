import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { entitiesOf, entityById, scheduleIndex } from '#domain/schedule'

/** What a day needs of one published version of a script. */
export interface ScriptSides {
  scriptId: Id
  versionId: Id
  sceneIds: readonly Id[]
}

/** The scenes that are shot on a day, by their scripts. What was omitted, or made in the schedule, is on no page. */
export function sidesOfDay(document: Document, dayId: Id, index = scheduleIndex(document)): ScriptSides[] {
  const day = Object.values(index.boards).flatMap(({ days }) => days[dayId] ?? [])[0]
  const shot = new Set(
    entitiesOf(document, 'schedule/strip', day?.itemIds).flatMap(({ sheetId, omitted }) => (omitted ? [] : sheetId)),
  )
  return entitiesOf(document, 'schedule/script-version', document.production?.['scriptVersions']).flatMap(
    ({ id: versionId, scriptId, sheetIds }) => {
      const sceneIds = sheetIds
        .filter((id) => shot.has(id))
        .flatMap((id) => entityById(document, 'schedule/sheet', id)?.sceneId ?? [])
      return sceneIds.length > 0 ? [{ scriptId, versionId, sceneIds }] : []
    },
  )
}
