import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { type Entity, entityById, newEntity, stripsOf } from '../entities'
import { placeName } from '../scenes'
import { boardList, inSteps, insertAfter, isDay, type RowList, setFields } from './steps'

export interface RowPlace {
  boardId: Id
  list: RowList
  /** The row behind which they go. Absent: to the front. */
  after?: Id
}

/** These rows with all strips that are grouped with one of them. */
export function withGroups(document: Document, boardId: Id, ids: readonly Id[]): Id[] {
  const board = entityById(document, 'schedule/board', boardId)
  const groups = new Set(ids.flatMap((id) => entityById(document, 'schedule/strip', id)?.groupId ?? []))
  if (!board || groups.size === 0) return [...ids]
  const grouped = stripsOf(document, board).filter(({ groupId }) => groupId !== undefined && groups.has(groupId))
  return [...new Set([...ids, ...grouped.map(({ id }) => id)])]
}

const paragraphsOf = (document: Document, ids: readonly Id[]) => ids.flatMap((id) => document.paragraphs[id] ?? [])

export const removeRows = (document: Document, boardId: Id, ids: readonly Id[]): ParagraphOp[] =>
  ids.length === 0
    ? []
    : [['remove-paragraphs-after', { orderPath: boardList(boardId, 'days'), paragraphs: paragraphsOf(document, ids) }]]

/** Strips whose day is gone have no date any more: they wait in the inbox. */
export const freeLostStrips =
  (boardId: Id) =>
  (document: Document): ParagraphOp[] => {
    const board = entityById(document, 'schedule/board', boardId)
    if (!board) return []
    const firstDay = board.days.findIndex((id) => isDay(document, id))
    const lost = firstDay < 0 ? board.days : board.days.slice(0, firstDay)
    const isStrip = (id: Id) => entityById(document, 'schedule/strip', id) !== undefined
    return [
      ...moveOps(board, lost.filter(isStrip), 'inbox', board.inbox.at(-1)),
      ...removeRows(
        document,
        boardId,
        lost.filter((id) => !isStrip(id)),
      ),
    ]
  }

/** One move from each list in which some of the rows lie; they keep their order. */
function moveOps(
  board: Entity<'schedule/board'>,
  ids: readonly Id[],
  list: RowList,
  after: Id | undefined,
): ParagraphOp[] {
  const wanted = new Set(ids)
  let target = after
  return (['days', 'inbox'] as const).flatMap((from): ParagraphOp[] => {
    const moved = board[from].filter((id) => wanted.has(id))
    if (moved.length === 0) return []
    const toAfter = target
    target = moved.at(-1)
    return [
      [
        'paragraphs/move',
        {
          ids: moved,
          fromPath: boardList(board.id, from),
          toPath: boardList(board.id, list),
          ...(toAfter !== undefined && { toAfter }),
        },
      ],
    ]
  })
}

/**
 * The row behind which others go that is none of them. Where it isn't there any more they go to the end, and strips that
 * are put among those of a group go behind it.
 */
function targetIn(document: Document, rows: readonly Id[], moved: readonly Id[], after: Id | undefined) {
  if (after === undefined) return undefined
  const isMoved = new Set(moved)
  const found = rows.indexOf(after)
  const before = (found < 0 ? rows : rows.slice(0, found + 1)).filter((id) => !isMoved.has(id))
  const behind = found < 0 ? [] : rows.slice(found + 1).filter((id) => !isMoved.has(id))
  const groupOf = (id: Id | undefined) => entityById(document, 'schedule/strip', id)?.groupId
  const target = before.at(-1)
  const group = groupOf(target)
  const isOther = moved.every((id) => entityById(document, 'schedule/strip', id) && groupOf(id) !== group)
  if (group === undefined || !isOther) return target
  const next = behind.findIndex((id) => groupOf(id) !== group)
  return (next < 0 ? behind.at(-1) : behind[next - 1]) ?? target
}

/**
 * Lays rows of a board somewhere else on it. Only strips can be without a day: of what goes into the inbox, days and
 * banners are gone. On a board without days the first one comes with the strips.
 */
export function moveRows(document: Document, ids: readonly Id[], { boardId, list, after }: RowPlace): ParagraphOp[] {
  const board = entityById(document, 'schedule/board', boardId)
  if (!board) return []
  const wanted = new Set(ids)
  const rows = [...board.days, ...board.inbox].filter((id) => wanted.has(id))
  const strips = rows.filter((id) => entityById(document, 'schedule/strip', id))
  if (list === 'inbox') {
    const others = rows.filter((id) => !strips.includes(id))
    return inSteps(
      document,
      () => moveOps(board, strips, list, targetIn(document, board.inbox, strips, after)),
      (next) => removeRows(next, boardId, others),
      freeLostStrips(boardId),
    )
  }
  const firstDay = board.days.find((id) => isDay(document, id))
  const newDay = firstDay === undefined && strips.length > 0 ? newEntity('schedule/day', {}) : undefined
  // In front of the first day is no day.
  const front = isDay(document, rows[0]) ? undefined : (newDay?.id ?? firstDay)
  const target = (newDay ? undefined : targetIn(document, board.days, rows, after)) ?? front
  return inSteps(
    document,
    () => (newDay ? [insertAfter(boardList(boardId, 'days'), undefined, [newDay])] : []),
    () => moveOps(board, rows, list, target),
    freeLostStrips(boardId),
  )
}

/** Takes strips off their days; banners among them are gone. */
export const unschedule = (document: Document, boardId: Id, ids: readonly Id[]): ParagraphOp[] =>
  moveRows(document, ids, {
    boardId,
    list: 'inbox',
    after: entityById(document, 'schedule/board', boardId)?.inbox.at(-1),
  })

/** Lays all strips of the inbox behind the last row. */
export function scheduleInbox(document: Document, boardId: Id): ParagraphOp[] {
  const board = entityById(document, 'schedule/board', boardId)
  const shot = board?.inbox.filter((id) => !entityById(document, 'schedule/strip', id)?.omitted)
  return board && shot ? moveRows(document, shot, { boardId, list: 'days', after: board.days.at(-1) }) : []
}

/** Puts the strips of the inbox into this order; those that it doesn't name come behind. */
export const orderInbox = (boardId: Id, ids: readonly Id[]): ParagraphOp[] =>
  ids.length === 0
    ? []
    : [['paragraphs/move', { ids, fromPath: boardList(boardId, 'inbox'), toPath: boardList(boardId, 'inbox') }]]

/** Behind all numbers. */
const last = Number.MAX_SAFE_INTEGER

/**
 * Brings together what waits in the inbox for the same place. A place comes with the lowest number of its sets, and within
 * it each set with its own.
 */
export function orderInboxByPlace(
  document: Document,
  boardId: Id,
  mainSetOf: (stripId: Id) => Id | undefined,
): ParagraphOp[] {
  const strips = (entityById(document, 'schedule/board', boardId)?.inbox ?? []).map((id) => {
    const set = entityById(document, 'production/resource', mainSetOf(id))
    return { id, number: set?.categoryNumber ?? last, place: set && (placeName(set.content.text) || set.id) }
  })
  const numbers = new Map<string | undefined, number>([[undefined, last]])
  for (const { place, number } of strips)
    if (place !== undefined) numbers.set(place, Math.min(number, numbers.get(place) ?? last))
  const inOrder = strips.toSorted(
    (a, b) =>
      Number(a.place === undefined) - Number(b.place === undefined) ||
      numbers.get(a.place)! - numbers.get(b.place)! ||
      (a.place ?? '').localeCompare(b.place ?? '') ||
      a.number - b.number,
  )
  return orderInbox(
    boardId,
    inOrder.map(({ id }) => id),
  )
}

/** From now on they are chosen and moved together. */
export const groupStrips = (document: Document, ids: readonly Id[], groupId: Id): ParagraphOp[] =>
  ids.flatMap((id) => (entityById(document, 'schedule/strip', id) ? [setFields(id, { groupId })] : []))

export const ungroupStrips = (document: Document, boardId: Id, groupId: Id): ParagraphOp[] => {
  const board = entityById(document, 'schedule/board', boardId)
  const strips = board ? stripsOf(document, board) : []
  return strips.filter((strip) => strip.groupId === groupId).map(({ id }) => setFields(id, { groupId: undefined }))
}
