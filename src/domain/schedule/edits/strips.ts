/*
 * Builds the operations that split, rejoin, omit and create strips. A strip is a row in a board's
 * `days` or `inbox` and points to a sheet, which holds what is true of the scene; several strips
 * can share one sheet. Edits of a row therefore first find its list, and omitting marks the strips
 * of one board while the sheet, and with it other boards, stays as it is. Nothing is changed in
 * place: callers get operations to apply.
 */
import type { Document } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { entitiesOf, entityById, newEntity, stripsOf, stripsOfSheet } from '../entities'
import { sharedFields } from '../split-scenes'
import { unschedule } from './moving'
import { boardList, inSteps, insertAfter, positionOf, rootList, setFields } from './steps'

/** A second strip of the same scene, right behind this one. */
export function splitStrip(document: Document, stripId: Id, { id, now }: { id: Id; now: Time }): ParagraphOp[] {
  const strip = entityById(document, 'schedule/strip', stripId)
  const position = positionOf(document, stripId)
  // A strip that lies on no board has no place to put a second one behind, so nothing happens.
  if (!strip || !position) return []
  const { sheetId, resourceIds, excludedResourceIds, mainSet, groupId } = strip
  const sheet = entityById(document, 'schedule/sheet', sheetId)
  // What holds for the whole scene is shared from now on.
  const whole = sharedFields.filter((field) => strip[field] !== undefined && strip[field] === sheet?.[field])
  // The part takes over needs, main set and group, but not scene fields, notes or `omitted`.
  // `splitOf` names the strip that was split just now, even if that is a part itself;
  // `deleteSplit` relies on this chain.
  const part = newEntity(
    'schedule/strip',
    {
      sheetId,
      splitOf: stripId,
      createdAt: now,
      ...(resourceIds && { resourceIds }),
      ...(excludedResourceIds && { excludedResourceIds }),
      ...(mainSet !== undefined && { mainSet }),
      ...(groupId !== undefined && { groupId }),
    },
    id,
  )
  // Of the shared fields, those in which the strip merely repeats its sheet are cleared: 54 on
  // both goes, 27 against 54 stays as the strip's own.
  return [
    insertAfter(boardList(position.board.id, position.list), stripId, [part]),
    ...(whole.length > 0 ? [setFields(stripId, Object.fromEntries(whole.map((field) => [field, undefined])))] : []),
  ]
}

/** Takes away what was split off. What was split off of that in turn belongs to the strip before it. */
export function deleteSplit(document: Document, stripId: Id): ParagraphOp[] {
  const strip = entityById(document, 'schedule/strip', stripId)
  const position = positionOf(document, stripId)
  // A strip that wasn't split off can't be taken away here.
  if (!position || strip?.splitOf === undefined) return []
  // Looked up across the whole board, inbox included, since parts may have been moved apart.
  const parts = stripsOf(document, position.board).filter(({ splitOf }) => splitOf === stripId)
  // Closes the gap in the chain: if B was split off A and C off B, deleting B leaves C as split
  // off A.
  return [
    [
      'remove-paragraphs-after',
      { orderPath: boardList(position.board.id, position.list), paragraphs: [document.paragraphs[stripId]!] },
    ],
    ...parts.map(({ id }) => setFields(id, { splitOf: strip.splitOf })),
  ]
}

/**
 * Writes `undefined` instead of `false`, because `omitted` is either `true` or absent.
 */
export const omitStrips = (ids: readonly Id[], omitted: boolean): ParagraphOp[] =>
  ids.map((id) => setFields(id, { omitted: omitted || undefined }))

/** The scene isn't shot on this board: its strips wait in the inbox, struck through. */
export function omitSheet(document: Document, boardId: Id, sheetId: Id): ParagraphOp[] {
  // Gathered once, before any step, so that marking and moving concern the same strips.
  const ids = stripsOfSheet(document, boardId, sheetId).map(({ id }) => id)
  return inSteps(
    document,
    () => omitStrips(ids, true),
    (next) => unschedule(next, boardId, ids),
  )
}

/**
 * Only the mark goes: the strips stay where they lie now and don't return to their former days.
 */
export const unomitSheet = (document: Document, boardId: Id, sheetId: Id): ParagraphOp[] =>
  omitStrips(
    stripsOfSheet(document, boardId, sheetId).map(({ id }) => id),
    false,
  )

/** A scene that no script has, and its strip at the end of the inbox. */
export function createStrip(
  document: Document,
  boardId: Id,
  { id, now, createdBy }: { id: Id; now: Time; createdBy?: Id },
): ParagraphOp[] {
  const board = entityById(document, 'schedule/board', boardId)
  if (!board) return []
  const { sheets: own = [], scriptVersions } = document.production ?? {}
  // Sheets of all versions count, not just of the current ones, so the new number is above every
  // one in use or used before.
  const published = entitiesOf(document, 'schedule/script-version', scriptVersions).flatMap(({ sheetIds }) => sheetIds)
  const numbers = entitiesOf(document, 'schedule/sheet', [...published, ...own]).map(
    ({ sceneNumber }) => sceneNumber?.number ?? 0,
  )
  const made = {
    createdInSchedule: true,
    originBoardId: boardId,
    ...(createdBy !== undefined && { createdBy }),
  } as const
  // One above the highest number: 3 and 7 give 8. Sheets without a number count as 0, so the first
  // scene of an empty schedule gets 1.
  const sheet = newEntity('schedule/sheet', {
    ...made,
    sceneNumber: { number: 1 + numbers.reduce((highest, number) => Math.max(highest, number), 0) },
    heading: '',
    synopsis: '',
    pageLines: 0,
    episode: 1,
  })
  // The caller's `id` goes to the strip; the sheet has made its own, which is read back here to
  // join the two.
  const strip = newEntity('schedule/strip', { ...made, sheetId: sheet.id, createdAt: now }, id)
  // Both go behind the last entry of their lists; for an empty list `at(-1)` is `undefined` and
  // `insertAfter` leaves `after` out.
  return [
    insertAfter(rootList('sheets'), own.at(-1), [sheet]),
    insertAfter(boardList(boardId, 'inbox'), board.inbox.at(-1), [strip]),
  ]
}
