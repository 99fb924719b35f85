import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { replacesPaper, type SentPaper } from '#domain/reports/papers'
import { formerBoards, formerSelves, liveBoards, type ScheduleIndex } from '#domain/schedule'
import type { Distribution } from '#protocol'

export type Origin = Pick<SentPaper, 'date' | 'dayIds' | 'boardId' | 'otherBoardIds'>

/** By which one knows what a paper replaces, among those that people hold. */
export function originOf(schedule: Document, index: ScheduleIndex, boardId: Id, dayId: Id | undefined): Origin {
  const others = liveBoards(schedule).filter(({ id }) => id !== boardId)
  return {
    boardId,
    otherBoardIds: others.flatMap((board) => [board.id, ...formerBoards(schedule, board)]),
    ...(dayId !== undefined && {
      date: index.boards[boardId]?.days[dayId]?.date,
      dayIds: [dayId, ...formerSelves(schedule, dayId)],
    }),
  }
}

/** Papers that people go by though their day is gone, and none has its date whose next paper would replace them. */
export function papersWithoutDay(schedule: Document, index: ScheduleIndex, sent: readonly Distribution[]) {
  const held = sent.filter(({ heldBy }) => heldBy)
  if (held.length === 0) return []
  const days = liveBoards(schedule)
    .flatMap(({ id }) => index.boards[id]?.dayIds.map((dayId) => originOf(schedule, index, id, dayId)) ?? [])
    .filter(({ date }) => date !== undefined)
  return held.filter((paper) => !days.some((day) => replacesPaper({ ...day, kind: paper.kind }, paper)))
}
