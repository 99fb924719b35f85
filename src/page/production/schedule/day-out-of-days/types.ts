import type { Id } from '#domain/ids'
import type { BoardDate, ResourceDays } from '#domain/schedule'

export interface CategoryResources {
  categoryId: Id
  resourceIds: readonly Id[]
}

declare module '#page/core' {
  interface Events {
    /** Nothing: all of them. */
    'select-dood-category': { categoryId?: Id }
  }
  interface Subscriptions {
    /** Every date from the first shooting day to the last one. */
    'board-dates': (boardId: Id) => readonly BoardDate[]
    /** Nothing: all of them are shown. */
    'dood-category': () => Id | undefined
    'dood-groups': (boardId: Id) => readonly CategoryResources[]
    'resource-days': (boardId: Id, resourceId: Id) => ResourceDays | undefined
    /** Their numbers. */
    'scheduled-strips-of': (boardId: Id, resourceId: Id) => string
  }
}
