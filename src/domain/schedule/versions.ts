import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { type Board, type Entity, entitiesOf, entityById } from './entities'

/** The scenes of these versions, script by script. */
export const sheetsOfVersions = (
  document: Document,
  versions: Board['scriptVersions'] = {},
): Entity<'schedule/sheet'>[] =>
  Object.values(versions).flatMap((id) =>
    entitiesOf(document, 'schedule/sheet', entityById(document, 'schedule/script-version', id)?.sheetIds),
  )

/** The first sheet that a scene had. All its sheets have the same one, in whatever version they are. */
export function firstSheetOf(document: Document, sheetId: Id): Id {
  const seen = new Set<Id>()
  let found = sheetId
  while (!seen.has(found)) {
    seen.add(found)
    found = entityById(document, 'schedule/sheet', found)?.previousSheetId ?? found
  }
  return found
}
