import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { type BoardIndex, boardIndex, type DayEntry, type StripEntry } from './board-index'
import { entitiesOf } from './entities'
import { type SceneFacts, type Scenes, scenesOf } from './scenes'

/** All that follows from what a schedule says: dates, times, totals, and who is needed. Made, never stored or sent. */
export interface ScheduleIndex {
  scenes: Scenes
  boards: Readonly<Record<Id, BoardIndex>>
}

/** `previous`, made of the document as it was: what still says the same in it stays the same object. */
export function scheduleIndex(document: Document, previous?: ScheduleIndex): ScheduleIndex {
  const scenes = scenesOf(document, previous?.scenes)
  const boards = entitiesOf(document, 'schedule/board', document.production?.['boards']).map((board) => [
    board.id,
    boardIndex(document, board, scenes, previous?.boards[board.id]),
  ])
  return { scenes, boards: Object.fromEntries(boards) }
}

/** What follows for one strip, day or scene, whichever board it is on. */
export function indexEntry({ scenes, boards }: ScheduleIndex, id: Id): StripEntry | DayEntry | SceneFacts | undefined {
  for (const { strips, days } of Object.values(boards)) {
    const found = strips[id] ?? days[id]
    if (found) return found
  }
  return scenes.facts[id]
}
