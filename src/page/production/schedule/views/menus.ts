/*
 * Calls the item function of each entry registered for a menu with the same context and place, and
 * collects the results.
 */
import type { Id } from '#domain/ids'
import type { ViewKind } from '#domain/schedule'
import type { ViewContext } from '#page/core'
import type { MenuItem } from '#page/kit'

/** What features add to one of the schedule's menus. */
export const itemsOf = (
  context: ViewContext,
  table: 'scheduleTools' | 'scheduleViewMenu' | 'inboxMenu',
  place: { boardId: Id; kind: ViewKind },
): MenuItem[] =>
  Object.entries(context.system.registry(table)).flatMap(([key, { item }]) => {
    // An entry stays out of the menu by returning nothing.
    const found = item(context, place)
    return found ? [{ key, ...found }] : []
  })
