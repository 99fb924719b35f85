/*
 * Derives what the schedule page reads from the document and from the state under `ui.production`.
 * The path runs from `document` to `schedule-index`, on to the entry of a board, and from there to
 * its rows, texts, colours and warnings. Strip and day entries come from the open board, so their
 * answers change when `current-board-id` does. Answers that are built as new arrays or objects go
 * through `stable`.
 */
import { sceneSluglineColor, sluglineColorMap } from '#domain/analysis'
import { titleCase } from '#domain/document'
import type { Id } from '#domain/ids'
import {
  columnsShown,
  entityById,
  formerSelves,
  hasNoDate,
  indexEntry,
  isAvailable,
  isStripColumn,
  pausesBefore,
  resourceName,
  rowOnBoard,
  type ScheduleIndex,
  type StripColumn,
  scheduleIndex,
  settingsOf,
  sheetsOfVersions,
  sheetTexts,
  stripColumns,
  stripTexts,
  versionOfSheet,
} from '#domain/schedule'
import { anyPlace, at, defineSubscriptions, type Subscribe, stable } from '#page/core'
import { columns } from './board/columns'
import { columnsHere } from './views/columns-here'
import './types'

/**
 * One shared array, so that "nothing" is the same object at each read; a fresh `[]` would look
 * like a change.
 */
const none: readonly never[] = []

/**
 * Stands in where `slugline-color-map` gives nothing, and is made once instead of for each strip.
 */
const usualColors = sluglineColorMap(undefined)

/** The entry of a row on the open board, which stays the same object as long as it says the same. */
const openBoard = (subscribe: Subscribe) => {
  const boardId = subscribe('current-board-id')
  return boardId === undefined ? undefined : subscribe('board-index', boardId)
}

export const subscriptions = defineSubscriptions({
  'schedule-index': () => {
    // Kept between runs, so that `scheduleIndex` gets its own last result to build on. A document
    // that isn't a schedule clears it.
    let previous: ScheduleIndex | undefined
    return (subscribe) => {
      const document = subscribe('document')
      previous = document?.kind === 'schedule' ? scheduleIndex(document, previous) : undefined
      return previous
    }
  },
  'schedule-resources': () => (subscribe) => subscribe('schedule-index')?.scenes.resources,
  'board-ids': () => (subscribe) => subscribe('order-ids', ['document', 'production', 'boards']) ?? none,
  'current-board-id': () => (subscribe) => {
    // A chosen board counts only while it is still in the list. Otherwise the first board marked
    // as main is taken, then the first of all; an empty list gives undefined.
    const ids = subscribe('board-ids')
    const chosen = subscribe('chosen-board-id')
    if (chosen !== undefined && ids.includes(chosen)) return chosen
    return ids.find((id) => subscribe('paragraph-by-id', id)?.['main']) ?? ids[0]
  },
  'chosen-board-id': () => at('ui', 'production', 'boardId'),
  'board-index': (boardId) => (subscribe) => subscribe('schedule-index')?.boards[boardId],
  'board-rows': (boardId) =>
    stable((subscribe) => {
      // Each day is followed by its items: day A with strips 1 and 2, then day B with strip 3,
      // gives A, 1, 2, B, 3. Without an index there are no rows.
      const index = subscribe('board-index', boardId)
      return index ? index.dayIds.flatMap((id) => [id, ...(index.days[id]?.itemIds ?? [])]) : none
    }),
  'board-sheets': (boardId) =>
    stable((subscribe) => {
      const document = subscribe('document')
      if (!document) return none
      const scripts = subscribe('board-scripts', boardId) ?? {}
      const { scriptId, versionId } = subscribe('shown-sheets-of') ?? {}
      // If one script is picked, only its sheets are listed, in the picked version or else in the
      // one that the board uses. Otherwise the versions of all scripts of the board count. Sheets
      // listed in the production itself come after them in either case.
      const versions = scriptId === undefined ? scripts : { [scriptId]: versionId ?? scripts[scriptId]! }
      return [...sheetsOfVersions(document, versions).map(({ id }) => id), ...(document.production?.['sheets'] ?? none)]
    }),
  'shown-rows': (boardId) =>
    stable((subscribe) => subscribe('board-rows', boardId).filter((id) => subscribe('row-visible?', 'board', id))),
  'shown-sheets': (boardId) =>
    stable((subscribe) => subscribe('board-sheets', boardId).filter((id) => subscribe('row-visible?', 'sheet', id))),
  'row-lines': () =>
    stable((subscribe) => {
      const { days = {}, strips = {} } = openBoard(subscribe) ?? {}
      // Hiding pauses takes away only their lines; days off before a day still count.
      const { hidePauses } = subscribe('view-settings', 'board')
      const daysOff = Object.entries(days).map(([id, { daysOffBefore }]) => [id, daysOffBefore.length] as const)
      const pauses = Object.entries(strips).map(([id, strip]) => [id, pausesBefore(strip).length] as const)
      const added = hidePauses ? daysOff : [...daysOff, ...pauses]
      // The row itself is one line more than what stands before it: two days off before a day make
      // 3. Rows with nothing before them are left out, so a missing id means a single line.
      return Object.fromEntries(added.flatMap(([id, count]) => (count > 0 ? [[id, count + 1]] : [])))
    }),
  'inbox-sort': () => (subscribe) => subscribe('schedule-state')?.inboxSort ?? none,
  'inbox-rows': (boardId) =>
    stable((subscribe) => {
      const ids = subscribe('unscheduled-ids', boardId)
      const sort = subscribe('inbox-sort')
      // Without a sort order the ids keep the order of the index.
      if (sort.length === 0) return ids
      const textOf = (id: Id, column: string) => {
        // A strip without texts, or a column that isn't a strip column, compares as empty text
        // instead of failing.
        const texts = subscribe('strip-texts', id)
        return texts && isStripColumn(column) ? (columns[column]?.sortedBy ?? stripColumns[column])(texts) : ''
      }
      return ids.toSorted((a, b) => {
        for (const { column, descending } of sort) {
          // `numeric` puts "9" before "10". A later column is looked at only if the earlier ones
          // are equal, and strips that are equal in all of them keep their order, since `toSorted`
          // is stable. It also copies, so the array of the index isn't touched.
          const order = textOf(a, column).localeCompare(textOf(b, column), undefined, { numeric: true })
          if (order !== 0) return descending ? -order : order
        }
        return 0
      })
    }),
  'unscheduled-ids': (boardId) => stable((subscribe) => subscribe('board-index', boardId)?.unscheduledIds ?? none),
  'schedule-settings': (boardId) =>
    stable((subscribe) => {
      const document = subscribe('document')
      return document && settingsOf(document, entityById(document, 'schedule/board', boardId))
    }),
  'entry-of-any-board': (entityId) => (subscribe) => {
    const index = subscribe('schedule-index')
    return index && indexEntry(index, entityId)
  },
  'former-selves': (entityId) =>
    stable((subscribe) => {
      const document = subscribe('document')
      return document ? formerSelves(document, entityId) : none
    }),
  'row-here': (entityId) => (subscribe) => {
    const document = subscribe('document')
    const boardId = subscribe('current-board-id')
    return document && boardId !== undefined ? rowOnBoard(document, boardId, entityId) : undefined
  },
  'strip-entry': (stripId) => (subscribe) => openBoard(subscribe)?.strips[stripId],
  'day-entry': (dayId) => (subscribe) => openBoard(subscribe)?.days[dayId],
  'strip-texts': (stripId) =>
    stable((subscribe) => {
      // An id without an entry on the open board is read as that of a sheet. This is how one
      // subscription serves both strips and whole scenes.
      const entry = subscribe('strip-entry', stripId)
      const index = subscribe('schedule-index')
      const document = subscribe('document')
      if (!index || !document) return undefined
      return entry
        ? stripTexts(document, index.scenes, entry, stripId)
        : sheetTexts(document, index.scenes, stripId, subscribe('current-board-id'))
    }),
  'set-address': (entityId) => (subscribe) => {
    const document = subscribe('document')
    // For an id that is no strip of the open board, the facts of the scene tell the main set.
    const needed = subscribe('strip-entry', entityId) ?? subscribe('schedule-index')?.scenes.facts[entityId]
    return document && entityById(document, 'production/resource', needed?.mainSetId)?.address
  },
  'strip-color': (stripId) => (subscribe) => {
    const texts = subscribe('strip-texts', stripId)
    const colors = subscribe('slugline-color-map') ?? usualColors
    return texts && sceneSluglineColor(colors, texts, texts)
  },
  'strip-warning': (stripId) =>
    stable((subscribe) => {
      const entry = subscribe('strip-entry', stripId)
      const index = subscribe('schedule-index')
      const document = subscribe('document')
      // A strip without times gets no warning of any kind.
      if (!entry?.times || !index || !document) return undefined
      // A strip that waits, or whose day has no date, can't clash with anybody's dates.
      // `resourceIds` is then empty, and "unavailable" can't come up.
      const date = entry.dayId === undefined ? undefined : subscribe('day-entry', entry.dayId)?.date
      const resourceIds =
        date === undefined
          ? []
          : entry.resourceIds.filter(
              (id) => !isAvailable(entityById(document, 'production/resource', id)?.availability, date),
            )
      // A shooting time of 0 marks the warning as estimated, whichever kind it is.
      const isEstimated = entry.times.shoot === 0
      const warn = (kind: 'too-long' | 'no-dates' | 'overflows' | 'unavailable') => ({ kind, resourceIds, isEstimated })
      // The order of the checks is the order of importance, as only the first that applies is
      // told. A strip that exceeds the day length and also overflows its day is "too-long".
      // `resourceIds` goes along with each kind, not just with "unavailable".
      if (entry.exceedsDayLength) return warn('too-long')
      if (hasNoDate(index.scenes, entry.resourceIds)) return warn('no-dates')
      if (entry.dayId !== undefined && entry.overflowsDay) return warn('overflows')
      return resourceIds.length > 0 ? warn('unavailable') : undefined
    }),
  'has-synopses?': () => (subscribe) =>
    Object.values(subscribe('document')?.paragraphs ?? {}).some(({ synopsis }) => synopsis),
  'strip-columns': (kind) =>
    stable(
      (subscribe) => columnsShown(columnsHere(subscribe, columns), subscribe('view-settings', kind)) as StripColumn[],
    ),
  'board-scripts': (boardId) => anyPlace(['document', 'paragraphs', boardId, 'scriptVersions']),
  'unread-cell': () => at('ui', 'production', 'unread'),
  'group-shown?': (groupId) => (subscribe) => {
    const focusId = subscribe('schedule-focus')?.id
    // Two things show a group: the pointer at one of its strips, or the focus on one. The focus
    // has to be compared with undefined first, as there may be none.
    const { hoveredGroupId } = subscribe('schedule-state') ?? {}
    return hoveredGroupId === groupId || (focusId !== undefined && subscribe('strip-group', focusId) === groupId)
  },
  'strip-group': (stripId) => at('document', 'paragraphs', stripId, 'groupId'),
  'script-of-scene': (entityId) =>
    stable((subscribe) => {
      const document = subscribe('document')
      // The id may be that of a strip, which leads to its sheet, or already that of a sheet.
      const sheetId = (document && entityById(document, 'schedule/strip', entityId)?.sheetId) ?? entityId
      const sceneId = document && entityById(document, 'schedule/sheet', sheetId)?.sceneId
      const version = document && versionOfSheet(document, sheetId)
      const draftId = version && subscribe('script-by-id', version.scriptId)?.mainDraftId
      return draftId && sceneId ? { draftId, sceneId } : undefined
    }),
  'set-name': (resourceId) => (subscribe) => titleCase((resourceId && subscribe('resource-name', resourceId)) || ''),
  'day-in-focus': () => (subscribe) => {
    // The focus can be on a day, which is then the answer itself, or on a strip, which gives its
    // day. A strip without a day gives undefined, as does anything not on the open board.
    const id = subscribe('schedule-focus')?.id
    if (id === undefined) return undefined
    return subscribe('day-entry', id) ? id : subscribe('strip-entry', id)?.dayId
  },
  'schedule-focus': () => at('ui', 'production', 'focus'),
  'schedule-history': () =>
    stable((subscribe) => {
      // Before anything was looked at, the history is empty and the index is -1, which points at
      // no entry.
      const { history = none, historyIndex = -1 } = subscribe('schedule-state') ?? {}
      return { history, index: historyIndex }
    }),
  'schedule-state': () => at('ui', 'production'),
  'schedule-wizard-open?': () => (subscribe) =>
    subscribe('schedule-state')?.setup !== undefined && subscribe('can-edit-topic?') === true,
  'focused-column': (entityId) => (subscribe) => {
    // An empty string means that the row is in focus without a column, undefined that it isn't in
    // focus. A check for truthiness would mix up the two.
    const focus = subscribe('schedule-focus')
    return focus?.id === entityId ? (focus.column ?? '') : undefined
  },
  'row-selected?': (entityId: Id) => (subscribe) => subscribe('selected-rows')?.[entityId] === true,
  'selected-rows': () => at('ui', 'production', 'selection'),
  'resource-name': (resourceId) => (subscribe) => {
    const document = subscribe('document')
    return document && resourceName(document, resourceId)
  },
})
