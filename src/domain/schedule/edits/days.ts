import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { entityById, newEntity } from '../entities'
import { freeLostStrips, removeRows } from './moving'
import { boardList, inSteps, insertAfter, isDay, positionOf } from './steps'

/** A new day at the end of a board. */
export const addDay = (document: Document, boardId: Id): ParagraphOp[] => {
  const board = entityById(document, 'schedule/board', boardId)
  return board ? [insertAfter(boardList(boardId, 'days'), board.days.at(-1), [newEntity('schedule/day', {})])] : []
}

/** What follows a row in its day is on a day of its own from now on. */
export function breakDayAfter(document: Document, rowId: Id): ParagraphOp[] {
  const position = positionOf(document, rowId)
  return position?.list === 'days'
    ? [insertAfter(boardList(position.board.id, 'days'), rowId, [newEntity('schedule/day', {})])]
    : []
}

/** Its strips belong to the day before from now on, or are without one; its banners go with it. */
export function removeDay(document: Document, dayId: Id): ParagraphOp[] {
  const position = positionOf(document, dayId)
  if (!position || !isDay(document, dayId)) return []
  const { board, index } = position
  const next = board.days.findIndex((id, at) => at > index && isDay(document, id))
  const rows = board.days.slice(index, next < 0 ? undefined : next)
  const gone = rows.filter((id) => !entityById(document, 'schedule/strip', id))
  return inSteps(document, () => removeRows(document, board.id, gone), freeLostStrips(board.id))
}

/** A free row above another one. */
export function addBannerAbove(document: Document, rowId: Id, bannerId: Id): ParagraphOp[] {
  const position = positionOf(document, rowId)
  if (position?.list !== 'days' || position.index === 0) return []
  const { board, index } = position
  return [
    insertAfter(boardList(board.id, 'days'), board.days[index - 1], [
      newEntity('schedule/banner', { content: { text: '' } }, bannerId),
    ]),
  ]
}
