import type { Id } from '#domain/ids'
import {
  type BoardIndex,
  dayAfter,
  entitiesOf,
  entityById,
  filterOf,
  isAvailable,
  isOrderOfNeed,
  type ResourceUse,
  resourcesInOrder,
  resourceUse,
  settingsOf,
  shownName,
} from '#domain/schedule'
import { at, defineSubscriptions, type Subscribe, stable } from '#page/core'
import { resourceColumns } from './list/columns'
import { useOf } from './use'
import './types'

const none: readonly never[] = []
const nothing = {}
const nowhere: ReadonlyMap<Id, ResourceUse> = new Map()

/** All that is needed wherever one of these is: on a day, on a strip, or on the strips of a set or a role. */
function neededWithin(subscribe: Subscribe, boardId: Id, within: readonly Id[]): ReadonlySet<Id> {
  const { days = {}, strips = {} } = subscribe('board-index', boardId) ?? {}
  const idsOf = (id: Id): readonly Id[] =>
    (days[id] ?? strips[id])?.resourceIds ??
    useOf(subscribe, boardId, id).stripIds.flatMap((stripId) => strips[stripId]?.resourceIds ?? [])
  return new Set(within.flatMap(idsOf))
}

const collator = new Intl.Collator(undefined, { numeric: true })

export const subscriptions = defineSubscriptions({
  resource: (id) => (subscribe) => {
    const document = subscribe('document')
    return document && entityById(document, 'production/resource', id)
  },
  resources: () =>
    stable((subscribe) => {
      const document = subscribe('document')
      return document ? entitiesOf(document, 'production/resource', document.production?.['resources']) : none
    }),
  'resources-in-order': (kind, boardId) =>
    stable((subscribe) => {
      const sort = subscribe('view-settings', kind).resourceSort
      const index = isOrderOfNeed(sort) ? subscribe('schedule-index') : undefined
      return resourcesInOrder(subscribe('resources'), sort, index && { index, boardId })
    }),
  'resource-categories': () => (subscribe) => subscribe('breakdown-tags').filter(({ disabled }) => !disabled),
  'resource-place': () => (subscribe) => subscribe('schedule-state')?.resources,
  'resource-filter': () =>
    stable((subscribe) => {
      const boardId = subscribe('current-board-id')
      const within = Object.keys(subscribe('resources-state')?.within ?? nothing)
      if (boardId === undefined || within.length === 0) return nothing
      // What was deleted meanwhile, or is on another board, narrows nothing.
      const choices = new Set(subscribe('resource-filter-choices', boardId))
      return Object.fromEntries(within.flatMap((id) => (choices.has(id) ? [[id, true as const]] : [])))
    }),
  'resources-state': () => at('ui', 'resources'),
  'resource-filter-choices': (boardId) =>
    stable((subscribe) => {
      const named = (kind: string) =>
        resourcesInOrder(subscribe('resources'))
          .filter(({ tagType, deleted }) => tagType === kind && !deleted)
          .map(({ id }) => id)
      const rows = [...subscribe('board-rows', boardId), ...subscribe('unscheduled-ids', boardId)]
      const { days = {}, strips = {} } = subscribe('board-index', boardId) ?? {}
      return [...rows.filter((id) => days[id] ?? strips[id]), ...named('tag/set'), ...named('tag/cast')]
    }),
  'resource-use': (boardId) => {
    let [board, use]: [BoardIndex | undefined, ReadonlyMap<Id, ResourceUse>] = [undefined, nowhere]
    return (subscribe) => {
      const next = subscribe('board-index', boardId)
      if (next !== board) [board, use] = [next, next ? resourceUse(next) : nowhere]
      return use
    }
  },
  'shown-resources': (boardId) =>
    stable((subscribe) => {
      const place = subscribe('resource-place')
      const within = Object.keys(subscribe('resource-filter'))
      const needed = within.length > 0 ? neededWithin(subscribe, boardId, within) : undefined
      const passes = filterOf(subscribe('view-filters', 'resource'))
      const categories = subscribe('resource-categories')
      const shown = subscribe('resources-in-order', 'resource', boardId).filter((resource) => {
        const { id, category, deleted, linkedResources = {} } = resource
        if (deleted ? place !== 'deleted' : place === 'deleted') return false
        if (place !== undefined && place !== 'deleted' && place !== category) return false
        if (needed && !needed.has(id)) return false
        const textOf = (column: string) => resourceColumns[column]?.text(subscribe, boardId, resource) ?? ''
        return passes?.({ textOf, resourceIds: Object.keys(linkedResources), categoryId: category }) ?? true
      })
      return [...categories, undefined].flatMap((category) => {
        const own = shown.filter((resource) =>
          category ? resource.category === category.id : !categories.some(({ id }) => id === resource.category),
        )
        return own.map(({ id }) => id)
      })
    }),
  'covered-dates': (boardId, resourceId) => (subscribe) => {
    const { availability } = subscribe('resource', resourceId) ?? {}
    const document = subscribe('document')
    if (!availability || !document) return ''
    const span = subscribe('board-index', boardId)?.dayIds.length ?? 0
    const { startDate } = settingsOf(document)
    const dates = startDate === undefined ? none : Array.from({ length: span }, (_, days) => dayAfter(startDate, days))
    return `${dates.filter((date) => isAvailable(availability, date)).length}/${span}`
  },
  'chosen-resources': () =>
    stable((subscribe) => {
      const chosen = Object.keys(subscribe('selected-rows') ?? nothing)
      const focus = subscribe('schedule-focus')?.id
      const ids = chosen.length > 0 || focus === undefined ? chosen : [focus]
      return ids.filter((id) => subscribe('resource', id))
    }),
  'merge-targets': () =>
    stable((subscribe) => {
      const chosen = subscribe('chosen-resources')
      const categories = new Set(chosen.map((id) => subscribe('resource', id)?.category))
      if (categories.size !== 1) return none
      const others = subscribe('resources').filter(
        ({ id, category, deleted }) => !deleted && categories.has(category) && (chosen.length > 1 || id !== chosen[0]),
      )
      // Whoever chose several means one of them, and rather the one whose number people know.
      const rank = ({ id, categoryNumber = Number.MAX_SAFE_INTEGER }: (typeof others)[number]) =>
        chosen.includes(id) ? categoryNumber : Number.POSITIVE_INFINITY
      return others
        .toSorted((a, b) =>
          rank(a) < rank(b) ? -1 : rank(a) > rank(b) ? 1 : collator.compare(shownName(a), shownName(b)),
        )
        .map(({ id }) => id)
    }),
  'strip-numbers': (ids) =>
    stable((subscribe) => {
      const { strips = {} } = subscribe('board-index', subscribe('current-board-id') ?? '') ?? {}
      return ids.flatMap((id) => strips[id]?.number ?? []).toSorted((a, b) => collator.compare(a, b))
    }),
})
