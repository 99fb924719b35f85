import type { Id } from '#domain/ids'
import { type Entity, entitiesOf, filterOf } from '#domain/schedule'
import type { Subscribe } from '#page/core'

/** The strips of the open board that its filters let through; nothing where all are. */
export function stripsInSight(subscribe: Subscribe): Id[] | undefined {
  const boardId = subscribe('current-board-id')
  const board = boardId === undefined ? undefined : subscribe('board-index', boardId)
  if (!board || !filterOf(subscribe('view-filters', 'board'))) return undefined
  return Object.keys(board.strips).filter((id) => subscribe('row-visible?', 'board', id))
}

/** In the list of resources: those that are chosen, else all that it shows. */
export function resourcesMeant(subscribe: Subscribe): Id[] | undefined {
  const document = subscribe('document')
  const chosen = Object.keys(subscribe('selected-rows') ?? {})
  const resources = document ? entitiesOf(document, 'production/resource', chosen) : []
  return resources.length > 0 ? resources.map(({ id }) => id) : resourcesInSight(subscribe, 'resource')
}

/** The same of the resources, as one of their views filters them. */
export function resourcesInSight(subscribe: Subscribe, kind: 'dood' | 'resource'): Id[] | undefined {
  const document = subscribe('document')
  const isShown = filterOf(subscribe('view-filters', kind))
  if (!document || !isShown) return undefined
  const textOf = ({ content }: Entity<'production/resource'>) => content.text
  return entitiesOf(document, 'production/resource', document.production?.['resources'])
    .filter((each) => isShown({ textOf: () => textOf(each), resourceIds: [each.id], categoryId: each.category }))
    .map(({ id }) => id)
}
