import { type Document, ordersOfParagraph, type Paragraph, paragraphsOfOrder } from '#domain/document'
import { type Id, newId, type Time } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { type Entity, entitiesOf, entityById, type Sheet } from '../entities'
import { firstSheetOf, formerSelves, sheetsOfVersions } from '../versions'
import { currentVersions, newStrips } from './boards'
import { formerBoards } from './carry-over'
import { insertAfter, isDay, rootList, setFields } from './steps'

type Versions = Readonly<Record<Id, Id>>

type LiveBoard = Entity<'schedule/board'>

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

/**
 * The rows of a board, and among them those of scenes that were missing from the script: as the last board that had them
 * says, on the same day, behind what they lay behind. Where the day is gone, they wait in the inbox.
 */
function rowsWithReturned(document: Document, board: LiveBoard, newSheetIds: readonly Id[]) {
  const rows = { days: [...board.days], inbox: [...board.inbox] }
  const returned = new Set<Id>()
  const missing = new Map(newSheetIds.map((id) => [firstSheetOf(document, id), id]))
  const formers = missing.size > 0 ? entitiesOf(document, 'schedule/board', formerBoards(document, board)) : []
  if (formers.length === 0) return { rows, returned }
  const successors = new Map(
    [...board.days, ...board.inbox].flatMap((id) => [id, ...formerSelves(document, id)].map((each) => [each, id])),
  )
  const putBack = (id: Id, above: readonly Id[]) => {
    successors.set(id, id)
    const day = isDay(document, above[0]) ? successors.get(above[0]!) : undefined
    const start = day === undefined ? -1 : rows.days.indexOf(day)
    if (start < 0) return void rows.inbox.push(id)
    const end = rows.days.findIndex((each, place) => place > start && isDay(document, each))
    const ofDay = rows.days.slice(start, end < 0 ? undefined : end)
    const places = above.map((each) => ofDay.indexOf(successors.get(each) ?? ''))
    rows.days.splice(start + places.findLast((place) => place >= 0)! + 1, 0, id)
  }
  for (const former of formers) {
    const had = sheetsOfVersions(document, former.scriptVersions).map(({ id }) => firstSheetOf(document, id))
    const back = new Set(had.filter((origin) => missing.has(origin)))
    let above: Id[] = []
    for (const id of back.size > 0 ? [...former.days, ...former.inbox] : []) {
      const strip = entityById(document, 'schedule/strip', id)
      if (isDay(document, id) || id === former.inbox[0]) above = []
      if (strip && back.has(firstSheetOf(document, strip.sheetId))) putBack(id, above)
      above.push(id)
    }
    for (const origin of back) {
      returned.add(missing.get(origin)!)
      missing.delete(origin)
    }
  }
  return { rows, returned }
}

/** Every decision comes along; a scene that was deleted stays on the old board only. */
function copyOf(document: Document, board: LiveBoard, { id, now, scriptVersions }: Required<Made>) {
  const { sheetFor, newSheetIds } = changedScenes(document, board.scriptVersions ?? {}, scriptVersions)
  const { archived: _archived, ...fields } = board
  const { rows, returned } = rowsWithReturned(document, board, newSheetIds)
  const lists = ordersOfParagraph(document.paragraphs[board.id]!).map((path) => {
    const field = path.at(-1)!
    const isRows = field === 'days' || field === 'inbox'
    return {
      field,
      items: isRows ? rows[field].map((id) => document.paragraphs[id]!) : paragraphsOfOrder({ document }, path),
    }
  })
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
  const fresh = newStrips(
    document,
    newSheetIds.filter((sheetId) => !returned.has(sheetId)),
    now,
  )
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
