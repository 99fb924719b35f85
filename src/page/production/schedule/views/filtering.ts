/*
 * Handles the events that add, change, remove and clear the filters of the open view. The changes
 * go into the UI state through keepFilters, always as a whole new filtering, and the document is
 * not touched until 'save-view' runs. Changes to a single filter go through changeFilter, which
 * rebuilds the filters and their order together.
 */
import type { Id } from '#domain/ids'
import {
  entitiesOf,
  type Filtering,
  filtersInOrder,
  type SavedViewKind,
  savedKind,
  type ViewFilter,
} from '#domain/schedule'
import { type AppDb, defineEvents, type EffectsMap, type EventContext, set } from '#page/core'

/**
 * The kind that filters and saved views are looked up under. saving.ts uses the same function, so
 * both reach the same entry.
 */
export const kindHere = ({ read }: EventContext): SavedViewKind => savedKind(read('schedule-view'))

/**
 * saving.ts takes entries out of this same map once they are saved, so the two have to agree on
 * the path.
 */
const changesPath = ['ui', 'production', 'viewChanges'] as const

/** What somebody has changed and not saved in the view that is open: it is theirs alone. Nothing: what is saved holds. */
function keepFilters(context: EventContext, filtering: Filtering | undefined): EffectsMap {
  // The key is the id of the open saved view, or the kind where none is open, so each saved view
  // keeps its own unsaved changes.
  const kind = kindHere(context)
  return { dbUpdates: [set([...changesPath, context.read('view-id', kind) ?? kind], filtering)] }
}

/**
 * Turns ['a', 'b'] into { a: true, b: true }; an id given twice counts once.
 */
const links = (ids: readonly Id[]) => Object.fromEntries(ids.map((id) => [id, true as const]))

/**
 * Returns a new record and leaves the old one alone: with a and b chosen, toggling b leaves a, and
 * toggling c gives all three.
 */
const toggled = (chosen: Readonly<Record<Id, true>>, item: Id): Record<Id, true> => {
  const { [item]: was, ...others } = chosen
  return was ? others : { ...others, [item]: true }
}

/**
 * Works from the document in the database, since handlers have no subscriptions. It applies the
 * same category and deleted test as the list in filter-menu.ts, so 'Any' covers what the menu
 * shows.
 */
const resourcesOf = ({ document }: AppDb, categoryId: Id): Id[] =>
  document
    ? entitiesOf(document, 'production/resource', document.production?.['resources'])
        .filter(({ category, deleted }) => category === categoryId && !deleted)
        .map(({ id }) => id)
    : []

/** The filter with something else chosen; nothing, where that leaves none of its resources or categories. */
function withItem(filter: ViewFilter, item: Id): ViewFilter | undefined {
  // A column filter has a value instead of items, so there is nothing to toggle.
  if (filter.filterKind === 'column') return filter
  const isTag = filter.filterKind === 'tag'
  const chosen = toggled(isTag ? filter.tagIds : filter.resourceIds, item)
  if (Object.keys(chosen).length === 0) return undefined
  return isTag ? { ...filter, tagIds: chosen } : { ...filter, resourceIds: chosen }
}

/** Changes one filter, or takes it away. */
function changeFilter(
  context: EventContext,
  filterId: Id,
  change: (filter: ViewFilter) => ViewFilter | undefined,
): EffectsMap | undefined {
  // matchMode is set apart and put back only if there was one. An unknown filterId returns
  // undefined before anything is written.
  const { matchMode, ...filtering } = context.read('view-filters', kindHere(context))
  const old = filtering.filters?.[filterId]
  if (!old) return undefined
  // A change that returns undefined drops its filter here. filters and filterOrder are both made
  // from this list, so neither can name a filter the other lacks.
  const filters = filtersInOrder(filtering).flatMap(([id, filter]) => {
    const next = id === filterId ? change(filter) : filter
    return next ? [[id, next] as const] : []
  })
  return keepFilters(context, {
    ...(matchMode && { matchMode }),
    filters: Object.fromEntries(filters),
    filterOrder: filters.map(([id]) => id),
  })
}

export const events = defineEvents({
  'add-view-filter': (context, given) => {
    // The first filter of a view also writes the match mode, 'and' unless one was set.
    const { matchMode = 'and', filters, filterOrder = [] } = context.read('view-filters', kindHere(context))
    const id = context.newId()
    // The default operator stands before the given fields, so a given one wins. The id lists come
    // after them, replaced by records of links.
    const filter = (
      given.filterKind === 'column'
        ? { operator: 'has', ...given }
        : given.filterKind === 'tag'
          ? { operator: 'is', ...given, tagIds: links(given.tagIds) }
          : { operator: 'contains', ...given, resourceIds: links(given.resourceIds) }
    ) as ViewFilter
    return keepFilters(context, {
      matchMode,
      filters: { ...filters, [id]: filter },
      filterOrder: [...filterOrder, id],
    })
  },
  'toggle-view-filter-value': (context, { filterId, operator, value, item }) =>
    changeFilter(context, filterId, (filter) => {
      // The item is toggled first. If that leaves nothing, undefined is passed on and changeFilter
      // removes the filter, whatever operator or value came along.
      const next = item === undefined ? filter : withItem(filter, item)
      return next && ({ ...next, ...(operator && { operator }), ...(value !== undefined && { value }) } as ViewFilter)
    }),
  'set-filter-any': (context, { filterId }) =>
    changeFilter(context, filterId, (filter) =>
      filter.filterKind === 'resource'
        ? { ...filter, resourceIds: links(resourcesOf(context.db, filter.categoryId)) }
        : filter,
    ),
  'remove-view-filter': (context, { filterId }) => changeFilter(context, filterId, () => undefined),
  'set-view-match': (context, { matchMode }) =>
    keepFilters(context, { ...context.read('view-filters', kindHere(context)), matchMode }),
  'clear-view-changes': (context) => keepFilters(context, undefined),
})
