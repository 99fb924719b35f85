import type { Document } from '#domain/document'
import { grouped } from '#domain/grouped'
import { type Id, idMadeOf } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { isAvailable } from '../dates'
import { boardList, insertAfter } from '../edits'
import { entityById, newEntity } from '../entities'
import { type ScheduleIndex, scheduleIndex } from '../schedule-index'
import { Filling } from './filling'
import { type BoardFilm, filmOf } from './film'
import { cheapestOrder } from './search'
import { compareKeys, stripSortKey } from './sort-key'

/** The groups by the key of their first strips, which go where they are told first. */
function sortedGroups({ groups }: BoardFilm, placeOf: (group: number) => number): number[] {
  const keys = groups.map(([first], group) => stripSortKey(first!, [0, placeOf(group)]))
  return groups.map((_, group) => group).sort((a, b) => compareKeys(keys[a]!, keys[b]!))
}

/** The strips that wait for a day, in the order in which the film costs least. This takes a while. */
export function cheapestStripOrder(document: Document, boardId: Id): Id[] {
  const board = filmOf(document, scheduleIndex(document), boardId)
  const start = sortedGroups(board, (group) => board.film.groups[group]![0]!.firstPlace)
  const waiting = Array.from(cheapestOrder(board.film, start), (group) => board.groups[group]!)
  return [...board.followers.map(({ strips }) => strips), ...waiting].flatMap((strips) => strips.map(({ id }) => id))
}

export interface Proposal {
  ops: readonly ParagraphOp[]
  /** Strips for which no day is left. Then nothing is changed. */
  remaining: readonly Id[]
  /** Who can't come on the days that they would need. */
  missingIds: readonly Id[]
}

/** Of all whom a strip needs, whoever has the fewest dates. */
function scarcest({ scenes, boards }: ScheduleIndex, boardId: Id, stripId: Id, dates: BoardFilm['dates']): Id[] {
  const counts = (boards[boardId]?.strips[stripId]?.resourceIds ?? []).flatMap((id): [Id, number][] => {
    const availability = scenes.resources.byId.get(id)?.availability
    return availability ? [[id, dates.filter((date) => isAvailable(availability, date)).length]] : []
  })
  const least = Math.min(...counts.map(([, count]) => count))
  return counts.flatMap(([id, count]) => (count === least ? [id] : []))
}

/**
 * Lays strips that wait into what is free on the days of a board, then into new ones. Whatever was moved since their
 * order was made stays where it is now.
 */
export function layStrips(document: Document, index: ScheduleIndex, boardId: Id, order: readonly Id[]): Proposal {
  const places = new Map(order.map((id, place) => [id, place]))
  const board = filmOf(document, index, boardId, new Set(order))
  const { film, groups, pieces, followers } = board
  const filling = new Filling(film)
  filling.run(Int32Array.from(sortedGroups(board, (group) => places.get(groups[group]![0]!.id)!)))
  if (filling.lost.length > 0) {
    const remaining = filling.lost.flatMap((group) => groups[group]!.map(({ id }) => id))
    const missing = remaining.flatMap((id) => scarcest(index, boardId, id, board.dates))
    return { ops: [], remaining, missingIds: [...new Set(missing)] }
  }

  const { dayIds = [], days = {} } = index.boards[boardId] ?? {}
  const laid = grouped(filling.sequence, (piece) => filling.days[piece]!)
  // Two who ask at once get the same days, and not twice as many.
  const newDays = Array.from({ length: Math.max(-1, ...laid.keys()) + 1 - dayIds.length }, (_, index) =>
    newEntity('schedule/day', {}, idMadeOf('proposed day', boardId, ...dayIds, ...order, String(index))),
  )
  const allDayIds = [...dayIds, ...newDays.map(({ id }) => id)]
  const moves = [
    ...[...laid].map(([day, found]) => {
      const dayId = allDayIds[day]!
      return { after: days[dayId]?.itemIds.at(-1) ?? dayId, strips: found.flatMap((piece) => pieces[piece]!) }
    }),
    // Behind their own, in front of what was just laid there.
    ...followers,
  ].map(({ after, strips }) => ({ after, ids: strips.map(({ id }) => id) }))
  const [fromPath, toPath] = [boardList(boardId, 'inbox'), boardList(boardId, 'days')]
  const ops: ParagraphOp[] = [
    ...(newDays.length > 0
      ? [insertAfter(toPath, entityById(document, 'schedule/board', boardId)?.days.at(-1), newDays)]
      : []),
    ...moves.map(({ after, ids }): ParagraphOp => ['paragraphs/move', { ids, fromPath, toPath, toAfter: after }]),
  ]
  return { ops, remaining: [], missingIds: [] }
}
