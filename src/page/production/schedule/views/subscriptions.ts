/*
 * Derives what the open schedule view shows from the shared document, the person's own schedule
 * state and the open board. The id of the chosen saved view comes first: settings, filters and the
 * test for unsaved changes are looked up by it, and row visibility then applies the filters to the
 * texts of a strip or scene. Where no saved view is open, the kind takes the place of the id as
 * the key of the unsaved changes.
 */
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import {
  entityById,
  type Filtering,
  filterOf,
  filtersInOrder,
  isOfBoard,
  isStripColumn,
  savedViewIds,
  stripColumns,
  type ViewSettings,
} from '#domain/schedule'
import { defineSubscriptions, stable } from '#page/core'
import './types'

const none: readonly never[] = []
const usual = {}

/**
 * With fewer than two filters, 'and' and 'or' let the same rows through, so the mode counts from
 * two filters on. One equal filter with 'and' on one side and no mode on the other says the same.
 */
const sayTheSame = (one: Filtering, other: Filtering): boolean => {
  const [filters, others] = [filtersInOrder(one), filtersInOrder(other)]
  return equal(filters, others) && (filters.length < 2 || one.matchMode === other.matchMode)
}

export const subscriptions = defineSubscriptions({
  'schedule-view': () => (subscribe) => subscribe('schedule-state')?.view ?? 'board',
  'saved-views': (kind) =>
    stable((subscribe) => {
      const document = subscribe('document')
      const boardId = subscribe('current-board-id')
      return document && boardId !== undefined ? savedViewIds(document, kind, boardId) : none
    }),
  'view-id': (kind) => (subscribe) => {
    const chosen = subscribe('schedule-state')?.viewIds?.[kind]
    // A chosen id that isn't in the list of the open board gives undefined, which stands for the
    // usual view.
    return subscribe('saved-views', kind).find((id) => id === chosen)
  },
  'view-settings': (kind) =>
    stable((subscribe): ViewSettings => {
      const document = subscribe('document')
      if (!document) return usual
      const saved = entityById(document, 'schedule/view', subscribe('view-id', kind))
      const ofBoard = entityById(document, 'schedule/board', subscribe('current-board-id'))?.viewSettings?.[kind]
      const ofSchedule = document.format?.['viewSettings'] as Record<string, ViewSettings> | undefined
      // The first source that exists is taken whole: a saved view isn't filled up with settings of
      // the board or the schedule.
      return saved ?? (isOfBoard(kind) ? ofBoard : ofSchedule?.[kind]) ?? usual
    }),
  'view-filters': (kind) =>
    stable((subscribe): Filtering => {
      const viewId = subscribe('view-id', kind)
      const document = subscribe('document')
      // Unsaved changes replace the saved filtering as a whole. If they hold filters but no
      // matchMode, the result has no matchMode, even where the saved view says 'or'.
      const changed = subscribe('schedule-state')?.viewChanges?.[viewId ?? kind]
      const { matchMode, filters, filterOrder } =
        changed ?? (document && entityById(document, 'schedule/view', viewId)) ?? ({} as Filtering)
      // Picks these three so that other fields of a saved view stay out of the filtering.
      return { ...(matchMode && { matchMode }), ...(filters && { filters }), ...(filterOrder && { filterOrder }) }
    }),
  'view-changed?': (kind) => (subscribe) => {
    const viewId = subscribe('view-id', kind)
    const changed = subscribe('schedule-state')?.viewChanges?.[viewId ?? kind]
    const document = subscribe('document')
    const saved = document && entityById(document, 'schedule/view', viewId)
    return changed !== undefined && !sayTheSame(changed, saved ?? usual)
  },
  'scheduled-scripts': () =>
    stable((subscribe) => {
      const boardId = subscribe('current-board-id')
      return boardId === undefined ? none : Object.keys(subscribe('board-scripts', boardId) ?? {})
    }),
  'shown-sheets-of': () => (subscribe) => {
    const chosen = subscribe('schedule-state')?.sheets
    return chosen && subscribe('scheduled-scripts').includes(chosen.scriptId) ? chosen : undefined
  },
  'view-naming': () => (subscribe) => subscribe('schedule-state')?.naming,
  'column-values': (kind, column) =>
    stable((subscribe) => {
      const boardId = subscribe('current-board-id')
      if (boardId === undefined || !isStripColumn(column)) return none
      const ids = subscribe(kind === 'sheet' ? 'board-sheets' : 'board-rows', boardId)
      const texts = ids.flatMap((id) => subscribe('strip-texts', id) ?? [])
      const values = new Set(texts.map(stripColumns[column]))
      // Empty texts are dropped, and digits are compared as numbers, so "2" comes before "10".
      return [...values].filter(Boolean).sort((a, b) => a.localeCompare(b, undefined, { numeric: true }))
    }),
  'row-visible?': (kind, entityId: Id) => (subscribe) => {
    const isShown = filterOf(subscribe('view-filters', kind))
    const texts = isShown && subscribe('strip-texts', entityId)
    // When filterOf gives nothing, the texts aren't subscribed to at all. An entity without texts
    // stays visible whatever the filters say.
    if (!texts) return true
    const { resourceIds = none } =
      subscribe('strip-entry', entityId) ?? subscribe('schedule-index')?.scenes.facts[entityId] ?? {}
    return isShown({ resourceIds, textOf: (column) => (isStripColumn(column) ? stripColumns[column](texts) : '') })
  },
})
