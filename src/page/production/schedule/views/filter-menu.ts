/*
 * Builds the menu from which filters are added, and the list of resources that the filter chip
 * uses as well. The columns of the view come first, then a 'Resources' entry with a submenu for
 * each category. Choosing an entry sends 'add-view-filter' with all that the new filter needs.
 */
import type { Id } from '#domain/ids'
import { type SavedViewKind, shownName } from '#domain/schedule'
import { event, type ViewContext } from '#page/core'
import type { MenuItem, MenuItems } from '#page/kit'
import { columnsHere } from './columns-here'

/** The schedule's resources of a category, by their names; places and roles as people write them. */
export function resourcesOf({ subscribe, translate }: ViewContext, categoryId: Id): { id: Id; name: string }[] {
  // Gives an empty list while there are no resources to read. Numbers in names are compared as
  // numbers, so 'Stage 2' comes before 'Stage 10'.
  return [...(subscribe('schedule-resources')?.byId.values() ?? [])]
    .filter(({ category, deleted }) => category === categoryId && !deleted)
    .map((resource) => ({
      id: resource.id,
      name: shownName(resource) || translate('schedule.unnamed', 'Unnamed resource'),
    }))
    .sort((a, b) => a.name.localeCompare(b.name, undefined, { numeric: true }))
}

function resourceItems(context: ViewContext, categoryId: Id): MenuItem[] {
  const { translate } = context
  const resources = resourcesOf(context, categoryId)
  const add = (resourceIds: readonly Id[]) =>
    event('add-view-filter', { filterKind: 'resource', categoryId, resourceIds })
  // Returning here also keeps 'Any' out of an empty category, where it would add a filter with no
  // resources.
  if (resources.length === 0) return [{ label: translate('schedule.no-resources', 'No resources'), disabled: true }]
  // 'Any' sends the ids listed at this moment, so a resource created later is not part of that
  // filter.
  return [
    ...resources.map(({ id, name }) => ({ key: id, label: name, written: true, event: add([id]) })),
    { label: translate('schedule.any', 'Any'), event: add(resources.map(({ id }) => id)) },
  ]
}

/** What the strips, or the scenes, of a view can be filtered by. */
export function filterMenu(context: ViewContext, kind: SavedViewKind): MenuItems {
  const { subscribe, translate, system } = context
  const columns = columnsHere(subscribe, system.registry('scheduleViews')[kind]?.columns)
  const categories = subscribe('breakdown-tags')
  const sets = categories.find((category) => category.kind === 'tag/set')
  return [
    ...Object.entries(columns).map(([column, { label, fewValues }]): MenuItem => {
      // The 'set' column opens the resources of the 'tag/set' category and so makes a resource
      // filter. Without such a category it is treated like the other columns.
      if (column === 'set' && sets)
        return { key: column, label: label(translate), items: resourceItems(context, sets.id) }
      // With '=' the filter starts without a value, which is then picked in its chip; 'has' needs
      // none.
      const operator = fewValues ? '=' : 'has'
      const filter = event('add-view-filter', { filterKind: 'column', column, operator })
      return { key: column, label: label(translate), event: filter }
    }),
    {
      label: translate('schedule.resources', 'Resources'),
      items: categories.map(({ id, label }) => ({ key: id, label, items: resourceItems(context, id) })),
    },
  ]
}
