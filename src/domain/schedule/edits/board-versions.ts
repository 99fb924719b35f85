import { type Document, ordersOfParagraph, type Paragraph, paragraphsOfOrder } from '#domain/document'
import { type Id, newId, type Time } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { type Entity, entitiesOf, entityById, type Sheet } from '../entities'
import { firstSheetOf, sheetsOfVersions } from '../versions'
import { currentVersions, newStrips } from './boards'
import { insertAfter, rootList, setFields } from './steps'

type Versions = Readonly<Record<Id, Id>>

interface Made {
  id: Id
  now: Time
  /** Absent: what was published last of each script. */
  scriptVersions?: Versions
}

interface BoardVersion extends Made {
  /** The name that the old board has from now on, in the archive. */
  archivedName: string
}

interface BoardCopy extends Made {
  name: string
}

/** The scenes of a board that others take the place of, and those that are new on it. */
function changedScenes(document: Document, old: Versions, versions: Versions) {
  const changed = Object.entries(versions).filter(([scriptId, id]) => old[scriptId] !== id)
  const scripts = new Set(changed.map(([scriptId]) => scriptId))
  const published = entitiesOf(document, 'schedule/script-version', document.production?.['scriptVersions'])
  const replaced = new Set(
    published.filter(({ scriptId }) => scripts.has(scriptId)).flatMap(({ sheetIds }) => sheetIds),
  )
  const sheets = sheetsOfVersions(document, Object.fromEntries(changed))
  const byOrigin = new Map(sheets.map(({ id }) => [firstSheetOf(document, id), id]))
  const known = new Set(sheetsOfVersions(document, old).map(({ id }) => firstSheetOf(document, id)))
  return {
    sheetFor: (id: Id) => (replaced.has(id) ? byOrigin.get(firstSheetOf(document, id)) : id),
    newSheetIds: [...byOrigin].flatMap(([origin, id]) => (known.has(origin) ? [] : [id])),
  }
}

/** What the script has omitted since is struck through, and what it has back isn't any more. */
function withOmission(strip: Paragraph, before: Sheet | undefined, after: Sheet | undefined): Paragraph {
  if (!!before?.omitted === !!after?.omitted) return strip
  const { omitted: _omitted, ...shot } = strip
  return after?.omitted ? { ...shot, omitted: true } : shot
}

/** Every decision comes along; a scene that was deleted stays on the old board only. */
function copyOf(document: Document, board: Entity<'schedule/board'>, { id, now, scriptVersions }: Required<Made>) {
  const { sheetFor, newSheetIds } = changedScenes(document, board.scriptVersions ?? {}, scriptVersions)
  const { archived: _archived, ...fields } = board
  const lists = ordersOfParagraph(document.paragraphs[board.id]!).map((path) => ({
    field: path.at(-1)!,
    items: paragraphsOfOrder({ document }, path),
  }))
  const copyIds = new Map(lists.flatMap(({ items }) => items.map((item) => [item.id, newId()])))
  const copied = (item: Paragraph): Paragraph[] => {
    const copy = { ...item, id: copyIds.get(item.id)!, copyOf: item.id }
    const strip = entityById(document, 'schedule/strip', item.id)
    if (!strip) return [copy]
    const sheetId = sheetFor(strip.sheetId)
    const splitOf = strip.splitOf && copyIds.get(strip.splitOf)
    if (sheetId === undefined) return []
    const moved = { ...copy, sheetId, ...(splitOf && { splitOf }) }
    const sheet = (id: Id) => entityById(document, 'schedule/sheet', id)
    return [withOmission(moved, sheet(strip.sheetId), sheet(sheetId))]
  }
  const fresh = newStrips(document, newSheetIds, now)
  const emptyLists = Object.fromEntries(lists.map(({ field }) => [field, []]))
  const copy = { ...fields, ...emptyLists, id, createdAt: now, scriptVersions }
  const fill = lists.flatMap(({ field, items }): ParagraphOp[] => {
    const inside = [...items.flatMap(copied), ...(field === 'inbox' ? fresh : [])]
    return inside.length > 0 ? [insertAfter(['document', 'paragraphs', id, field], undefined, inside)] : []
  })
  return { copy, fill }
}

/** A board for other versions of its scripts, which takes the place of the old one. */
export function newBoardVersion(
  document: Document,
  boardId: Id,
  { archivedName, scriptVersions = currentVersions(document), ...made }: BoardVersion,
): ParagraphOp[] {
  const board = entityById(document, 'schedule/board', boardId)
  if (!board) return []
  const { copy, fill } = copyOf(document, board, { ...made, scriptVersions })
  return [
    setFields(boardId, { title: { text: archivedName }, archived: true, ...(board.main && { main: undefined }) }),
    insertAfter(rootList('boards'), boardId, [{ ...copy, previousBoardId: boardId }]),
    ...fill,
  ]
}

/** The same board once more, beside the old one. */
export function duplicateBoard(document: Document, boardId: Id, { name, ...made }: BoardCopy): ParagraphOp[] {
  const board = entityById(document, 'schedule/board', boardId)
  if (!board) return []
  const { copy, fill } = copyOf(document, board, { scriptVersions: board.scriptVersions ?? {}, ...made })
  const { main: _main, previousBoardId: _previous, ...beside } = copy
  return [insertAfter(rootList('boards'), boardId, [{ ...beside, title: { text: name } }]), ...fill]
}
