import type { Id } from '#domain/ids'
import type { BoardIndex, DayEntry, StripEntry } from '#domain/schedule'
import type { PaperKind, PaperSource } from '../paper-source'

/** What somebody chose to have in a report; nothing chosen is everything. */
export interface ReportScope {
  categoryId?: Id
  resourceId?: Id
  /** Days and strips. */
  scopeIds?: ReadonlySet<Id>
  /** Days, strips, sets and cast: only what has to do with one of them. */
  relatedIds?: ReadonlySet<Id>
}

const isRelated = (related: ReadonlySet<Id>, ids: readonly (Id | undefined)[], entry: DayEntry | StripEntry): boolean =>
  ids.some((id) => id !== undefined && related.has(id)) || entry.resourceIds.some((id) => related.has(id))

/** Strips in the order of the board, those without a day behind them. */
export const boardStrips = ({ dayIds, days, strips, unscheduledIds }: BoardIndex): Id[] =>
  [...dayIds.flatMap((id) => days[id]!.itemIds), ...unscheduledIds].filter((id) => strips[id])

function reportedStrips(board: BoardIndex, { scopeIds, relatedIds }: ReportScope): Id[] {
  const isChosen = (id: Id) => {
    const strip = board.strips[id]!
    const isInScope = !scopeIds?.size || scopeIds.has(id) || (strip.dayId !== undefined && scopeIds.has(strip.dayId))
    return isInScope && (!relatedIds?.size || isRelated(relatedIds, [id, strip.dayId], strip))
  }
  return boardStrips(board).filter(isChosen)
}

function reportedDays(board: BoardIndex, { scopeIds, relatedIds }: ReportScope): Id[] {
  const isChosen = (id: Id) =>
    (!scopeIds?.size || scopeIds.has(id)) &&
    (!relatedIds?.size || isRelated(relatedIds, [id, ...board.days[id]!.itemIds], board.days[id]!))
  return board.dayIds.filter(isChosen)
}

/** All that is on the same strips as one of these, or on one of these days and strips. */
function togetherWith(board: BoardIndex, related: ReadonlySet<Id>): ReadonlySet<Id> {
  const entries = [...Object.entries(board.days), ...Object.entries(board.strips)]
  return new Set(
    entries.flatMap(([id, entry]) => {
      const isMeant = related.has(id) || ('times' in entry && entry.resourceIds.some((own) => related.has(own)))
      return isMeant ? entry.resourceIds : []
    }),
  )
}

function reportedResources(source: PaperSource, board: BoardIndex, scope: ReportScope): Id[] {
  const { categoryId, resourceId, relatedIds } = scope
  const together = relatedIds?.size ? togetherWith(board, relatedIds) : undefined
  const candidates = [...source.index.scenes.resources.byId.values()].filter(
    ({ id, deleted }) => !deleted && (resourceId === undefined || id === resourceId) && (together?.has(id) ?? true),
  )
  return source.categories
    .filter(({ id }) => categoryId === undefined || id === categoryId)
    .flatMap(({ id }) =>
      candidates
        .filter(({ category }) => category === id)
        .toSorted((a, b) => (a.categoryNumber ?? 0) - (b.categoryNumber ?? 0) || (a.id < b.id ? -1 : 1)),
    )
    .map(({ id }) => id)
}

/** What a report is about, in its order. */
export function reportedIds(source: PaperSource, boardId: Id, kind: PaperKind, scope: ReportScope): Id[] {
  const board = source.index.boards[boardId]
  if (!board) return []
  if (kind === 'day-report') return reportedDays(board, scope)
  if (kind === 'strip-report') return reportedStrips(board, scope)
  return reportedResources(source, board, scope)
}
