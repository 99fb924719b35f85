/*
 * Builds the paragraph operations that create a board or add strips to an inbox; the document
 * passed in is only read. `newBoard` settles on script versions, takes the sheets from them and
 * has `newStrips` turn these into strips, while `addToInbox` does the same for a board that exists
 * already. The caller has to apply the operations in the order in which they are returned.
 */
import type { Document } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import {
  type Board,
  type Entity,
  entitiesOf,
  entityById,
  mainBoardName,
  newEntity,
  numberedBoardName,
} from '../entities'
import { wholeSettings } from '../settings'
import { sheetsOfVersions } from '../versions'
import { boardList, insertAfter, rootList } from './steps'

type LiveBoard = Entity<'schedule/board'>

export const liveBoards = (schedule: Document): LiveBoard[] =>
  entitiesOf(schedule, 'schedule/board', schedule.production?.['boards']).filter(({ archived }) => !archived)

/**
 * Falls back to the first board that is left when none is marked, and gives undefined only for an
 * empty list.
 */
export const mainBoard = (boards: readonly LiveBoard[]): LiveBoard | undefined =>
  boards.find(({ main }) => main) ?? boards[0]

/** The version of each script that was published last. */
export function currentVersions(document: Document): Record<Id, Id> {
  const versions = entitiesOf(document, 'schedule/script-version', document.production?.['scriptVersions'])
  // Of entries with the same key the last one wins, so the order must be oldest first: versions
  // published at 1 and 2 leave the one of 2.
  return Object.fromEntries(
    versions.toSorted((a, b) => a.publishedAt - b.publishedAt).map(({ scriptId, id }) => [scriptId, id]),
  )
}

/** A strip for each scene. What the script omits is struck through. */
export const newStrips = (document: Document, sheetIds: readonly Id[], createdAt: Time) =>
  sheetIds.map((sheetId) => {
    // An id without a sheet still gets a strip, just without the mark.
    const { omitted } = entityById(document, 'schedule/sheet', sheetId) ?? {}
    return newEntity('schedule/strip', { sheetId, createdAt, ...(omitted && { omitted }) })
  })

/** More scenes behind those that have no day yet. */
export function addToInbox(document: Document, boardId: Id, sheetIds: readonly Id[], now: Time): ParagraphOp[] {
  const strips = newStrips(document, sheetIds, now)
  const last = entityById(document, 'schedule/board', boardId)?.inbox.at(-1)
  return strips.length > 0 ? [insertAfter(boardList(boardId, 'inbox'), last, strips)] : []
}

interface NewBoard extends Partial<Pick<Board, 'main' | 'settings' | 'scriptVersions'>> {
  id: Id
  now: Time
  name?: string
  /** The scenes that get a strip. Absent: all of its versions. */
  sheetIds?: readonly Id[]
  withFirstDay?: boolean
}

/** A board with a strip for each scene, none of which has a day yet. */
export function newBoard(document: Document, { id, now, name, main, withFirstDay, ...given }: NewBoard): ParagraphOp[] {
  const boards = document.production?.['boards'] ?? []
  // These two stay out of the board's own settings; what the caller gives is laid over the rest.
  const { unitSystem: _unit, setupComplete: _setup, ...settings } = wholeSettings(document)
  const { scriptVersions = currentVersions(document) } = given
  const { sheetIds = sheetsOfVersions(document, scriptVersions).map(({ id: sheetId }) => sheetId) } = given
  const strips = newStrips(document, sheetIds, now)
  const days = withFirstDay ? [newEntity('schedule/day', {})] : []
  const board = newEntity(
    'schedule/board',
    {
      title: { text: name ?? (main ? mainBoardName : numberedBoardName(boards.length + 1)) },
      ...(main && { main }),
      createdAt: now,
      settings: { ...settings, ...given.settings },
      scriptVersions,
      days: [],
      inbox: [],
    },
    id,
  )
  const inside = (list: 'days' | 'inbox') => ['document', 'paragraphs', id, list]
  // The board goes first, with empty lists, because the other two operations insert into paths
  // inside it.
  return [
    insertAfter(rootList('boards'), boards.at(-1), [board]),
    ...(strips.length > 0 ? [insertAfter(inside('inbox'), undefined, strips)] : []),
    ...(days.length > 0 ? [insertAfter(inside('days'), undefined, days)] : []),
  ]
}
