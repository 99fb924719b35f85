import type { Id } from '#domain/ids'
import type { Entity } from './entities'
import type { ScheduleIndex } from './schedule-index'
import type { ViewSettings } from './views'

type Resource = Entity<'production/resource'>

/** Resource → when it is needed first, scene by scene or strip by strip. */
function firstNeeded(lists: readonly (readonly Id[] | undefined)[]): ReadonlyMap<Id, number> {
  const places = new Map<Id, number>()
  for (const [place, ids = []] of lists.entries()) for (const id of ids) if (!places.has(id)) places.set(id, place)
  return places
}

const byName = new Intl.Collator(undefined, { numeric: true }).compare

/** Whether an order follows from where things are needed. */
export const isOrderOfNeed = (sort: ViewSettings['resourceSort']): boolean => sort === 'script' || sort === 'strip'

function needsOf({ scenes, boards }: ScheduleIndex, boardId: Id, sort: ViewSettings['resourceSort']) {
  if (sort === 'script') return scenes.order.map((id) => scenes.facts[id]?.resourceIds)
  const { dayIds = [], days = {}, strips = {}, unscheduledIds = [] } = boards[boardId] ?? {}
  return [...dayIds.flatMap((id) => days[id]!.itemIds), ...unscheduledIds].map((id) => strips[id]?.resourceIds)
}

/** The resources in the order that a view asks for; what has no place in it comes last. */
export function resourcesInOrder(
  resources: readonly Resource[],
  sort: ViewSettings['resourceSort'] = 'number',
  needed?: { index: ScheduleIndex; boardId: Id },
): Resource[] {
  const places = needed && isOrderOfNeed(sort) ? firstNeeded(needsOf(needed.index, needed.boardId, sort)) : undefined
  const placeOf = ({ id, categoryNumber }: Resource) =>
    sort === 'name' ? 0 : ((places ? places.get(id) : categoryNumber) ?? 1e9)
  return resources.toSorted(
    (a, b) => placeOf(a) - placeOf(b) || byName(a.content.text, b.content.text) || (a.id < b.id ? -1 : 1),
  )
}
