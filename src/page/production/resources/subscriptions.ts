import type { Id } from '#domain/ids'
import {
  type BoardIndex,
  type Entity,
  entitiesOf,
  entityById,
  filterOf,
  type ResourceUse,
  resourceUse,
  shownName,
} from '#domain/schedule'
import { defineSubscriptions, type Subscribe, stable } from '#page/core'
import { resourceColumns } from './columns'
import { useOf } from './use'
import './types'

type Resource = Entity<'production/resource'>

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

type Order = (a: Resource, b: Resource) => number

/** Those without a number come last. */
const byNumber: Order = ({ categoryNumber: a = 1e9 }, { categoryNumber: b = 1e9 }) => a - b

function orderOf(subscribe: Subscribe, boardId: Id): Order | undefined {
  const place = (id: Id | undefined, ids: readonly Id[]) =>
    id === undefined ? Number.POSITIVE_INFINITY : ids.indexOf(id)
  const board = (boardId && subscribe('board-rows', boardId)) || none
  const orders: Readonly<Record<string, Order | undefined>> = {
    number: byNumber,
    name: (a, b) => collator.compare(a.content.text, b.content.text),
    strip: (a, b) =>
      place(useOf(subscribe, boardId, a.id).stripIds[0], board) -
      place(useOf(subscribe, boardId, b.id).stripIds[0], board),
  }
  return orders[subscribe('view-settings', 'resource').resourceSort ?? 'number']
}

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
  'resource-categories': () => (subscribe) => subscribe('breakdown-tags').filter(({ disabled }) => !disabled),
  'resource-place': () => ['ui', 'resources', 'place'],
  'resource-filter': () =>
    stable((subscribe) => {
      const boardId = subscribe('current-board-id')
      const within = Object.keys(subscribe('resources-state')?.within ?? nothing)
      if (boardId === undefined || within.length === 0) return nothing
      // What was deleted meanwhile, or is on another board, narrows nothing.
      const choices = new Set(subscribe('resource-filter-choices', boardId))
      return Object.fromEntries(within.flatMap((id) => (choices.has(id) ? [[id, true as const]] : [])))
    }),
  'resources-state': () => ['ui', 'resources'],
  'resource-filter-choices': (boardId) =>
    stable((subscribe) => {
      const named = (kind: string) =>
        subscribe('resources')
          .filter(({ tagType, deleted }) => tagType === kind && !deleted)
          .toSorted((a, b) => byNumber(a, b) || collator.compare(a.content.text, b.content.text))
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
      const shown = subscribe('resources').filter((resource) => {
        const { id, category, deleted, linkedResources = {} } = resource
        if (deleted ? place !== 'deleted' : place === 'deleted') return false
        if (place !== undefined && place !== 'deleted' && place !== category) return false
        if (needed && !needed.has(id)) return false
        const textOf = (column: string) => resourceColumns[column]?.text(subscribe, boardId, resource) ?? ''
        return passes?.({ textOf, resourceIds: Object.keys(linkedResources), categoryId: category }) ?? true
      })
      const order = orderOf(subscribe, boardId)
      return [...categories, undefined].flatMap((category) => {
        const own = shown.filter((resource) =>
          category ? resource.category === category.id : !categories.some(({ id }) => id === resource.category),
        )
        return (order ? own.toSorted(order) : own).map(({ id }) => id)
      })
    }),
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
      return others.toSorted((a, b) => collator.compare(shownName(a), shownName(b))).map(({ id }) => id)
    }),
  'strip-numbers': (ids) =>
    stable((subscribe) =>
      ids.flatMap((id) => subscribe('strip-entry', id)?.number ?? []).toSorted((a, b) => collator.compare(a, b)),
    ),
})
