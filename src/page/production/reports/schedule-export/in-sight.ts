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
export function resourcesMeant(subscribe: Subscribe, boardId: Id): readonly Id[] {
  const shown = subscribe('shown-resources', boardId)
  const chosen = subscribe('selected-rows') ?? {}
  return shown.some((id) => chosen[id]) ? shown.filter((id) => chosen[id]) : shown
}

/** The resources that the Day Out of Days shows; nothing where it shows all. */
export function resourcesInSight(subscribe: Subscribe): Id[] | undefined {
  const document = subscribe('document')
  const isShown = filterOf(subscribe('view-filters', 'dood'))
  if (!document || !isShown) return undefined
  const textOf = ({ content }: Entity<'production/resource'>) => content.text
  return entitiesOf(document, 'production/resource', document.production?.['resources'])
    .filter((each) => isShown({ textOf: () => textOf(each), resourceIds: [each.id], categoryId: each.category }))
    .map(({ id }) => id)
}
