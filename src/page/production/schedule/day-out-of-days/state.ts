/*
 * Supplies the table of needed days with its dates, its groups of resources, and the codes and
 * strip numbers of each resource. The chosen category is kept in the schedule state; dood-category
 * checks it against the categories there are, and dood-groups narrows the resources down by the
 * result.
 */
import { grouped } from '#domain/grouped'
import { boardDates, filterOf, isLeftOver, resourceDays } from '#domain/schedule'
import { defineEvents, defineSubscriptions, stable } from '#page/core'
import { changeState } from '../address'
import './types'

/**
 * One shared array, so that an empty answer is the same object each time.
 */
const none: readonly never[] = []

/**
 * Choosing all stores "all" and not undefined, because with nothing stored dood-category falls
 * back to the cast.
 */
export const events = defineEvents({
  'select-dood-category': ({ db }, { categoryId }) => changeState(db, { doodCategory: categoryId ?? 'all' }),
})

export const subscriptions = defineSubscriptions({
  'board-dates': (boardId) =>
    stable((subscribe) => {
      const document = subscribe('document')
      const board = subscribe('board-index', boardId)
      return document && board ? boardDates(document, board) : none
    }),
  'dood-category': () => (subscribe) => {
    const tags = subscribe('resource-categories')
    const chosen = subscribe('schedule-state')?.doodCategory ?? tags.find(({ kind }) => kind === 'tag/cast')?.id
    // What is no id of a present category becomes undefined, which shows all. The stored "all"
    // works in this way, and so does a category that has since gone.
    return tags.some(({ id }) => id === chosen) ? chosen : undefined
  },
  'dood-groups': (boardId) =>
    stable((subscribe) => {
      const shown = subscribe('dood-category')
      const isShown = filterOf(subscribe('view-filters', 'dood'))
      const uses = subscribe('resource-use', boardId)
      const resources = subscribe('resources-in-order', 'dood', boardId).filter(
        (resource) =>
          !resource.deleted &&
          !isLeftOver(resource, uses.get(resource.id)) &&
          (isShown?.({ resourceIds: [resource.id], categoryId: resource.category, textOf: () => '' }) ?? true),
      )
      // Holds only categories with a resource left after filtering, so no head stands without
      // rows. The order of the heads comes from resource-categories, not from here.
      const groups = grouped(resources, ({ category }) => category)
      return subscribe('resource-categories')
        .filter(({ id }) => groups.has(id) && (shown === undefined || id === shown))
        .map(({ id }) => ({ categoryId: id, resourceIds: groups.get(id)!.map((resource) => resource.id) }))
    }),
  'resource-days': (boardId, resourceId) =>
    stable((subscribe) => {
      const resource = subscribe('resource', resourceId)
      const board = subscribe('board-index', boardId)
      return resource && board && resourceDays(board, resource)
    }),
  'scheduled-strips-of': (boardId, resourceId) => (subscribe) => {
    const strips = subscribe('board-index', boardId)?.strips ?? {}
    // May include strips without a day; these are dropped before the numbers are looked up.
    const ids = subscribe('resource-use', boardId).get(resourceId)?.stripIds ?? none
    return subscribe(
      'strip-numbers',
      ids.filter((id) => strips[id]?.dayId !== undefined),
    ).join(', ')
  },
})
