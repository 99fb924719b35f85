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

/** The rows that this one was copied from with their boards, or the same scene in earlier versions; the last one first. */
export function formerSelves(document: Document, id: Id): Id[] {
  const found: Id[] = []
  const before = (each: Id) =>
    (document.paragraphs[each]?.['copyOf'] as Id | undefined) ??
    entityById(document, 'schedule/sheet', each)?.previousSheetId
  for (let next = before(id); next !== undefined && next !== id && !found.includes(next); next = before(next))
    found.push(next)
  return found
}

/** What stands for a row or a scene on a board: itself, what was made of it there, or what it was made of. */
export function rowOnBoard(document: Document, boardId: Id, id: Id): Id | undefined {
  const board = entityById(document, 'schedule/board', boardId)
  if (!board) return undefined
  const rows = [...board.days, ...board.inbox]
  const all = new Set([...rows, ...entitiesOf(document, 'schedule/strip', rows).map(({ sheetId }) => sheetId)])
  if (all.has(id)) return id
  const former = new Set(formerSelves(document, id))
  return [...all].find((each) => former.has(each) || formerSelves(document, each).includes(id))
}

/** What it was published with; none for a scene that was made in the schedule. */
export const versionOfSheet = (document: Document, sheetId: Id): Entity<'schedule/script-version'> | undefined =>
  entitiesOf(document, 'schedule/script-version', document.production?.['scriptVersions']).find(({ sheetIds }) =>
    sheetIds.includes(sheetId),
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
