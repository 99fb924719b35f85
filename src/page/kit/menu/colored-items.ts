import type { Id } from '#domain/ids'
import type { AppEvent } from '#page/core'
import type { MenuItem } from './menu-item'

/** The other categories as entries, each with a dot in its colour. */
export const coloredMenuItems = (
  categories: readonly { id: Id; label: string; color?: string }[],
  currentId: Id | undefined,
  eventFor: (categoryId: Id) => AppEvent,
): MenuItem[] =>
  categories
    .filter(({ id }) => id !== currentId)
    .map(({ id, label, color }) => ({ key: id, label, color: color ?? 'gray', event: eventFor(id) }))
