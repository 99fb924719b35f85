import type { Links } from '#domain/document'
import type { Id } from '#domain/ids'

interface ColumnFilter {
  filterKind: 'column'
  column: string
  operator: 'has' | 'has-not' | '=' | 'not='
  /** Of the last two; as long as nobody has chosen one they hide nothing. */
  value?: string
}

interface ResourceFilter {
  filterKind: 'resource'
  categoryId: Id
  resourceIds: Links
  operator: 'contains' | 'contains-not'
}

/** Of resources: what they are. */
interface TagFilter {
  filterKind: 'tag'
  tagIds: Links
  operator: 'is' | 'is-not'
}

export type ViewFilter = ColumnFilter | ResourceFilter | TagFilter

export interface Filtering {
  /** Absent: any filter will do. */
  matchMode?: 'and' | 'or'
  filters?: Readonly<Record<Id, ViewFilter>>
  filterOrder?: readonly Id[]
}

/** What filters look at in a strip, a scene or a resource. */
export interface Filtered {
  textOf: (column: string) => string
  resourceIds: readonly Id[]
  categoryId?: Id
}

const isChosen = (filter: ViewFilter): boolean =>
  filter.filterKind !== 'column' || filter.operator.startsWith('has') || filter.value !== undefined

export const filtersInOrder = ({ filters = {}, filterOrder = [] }: Filtering): [id: Id, filter: ViewFilter][] =>
  filterOrder.flatMap((id) => (filters[id] ? [[id, filters[id]]] : []))

/** Those that hide anything. */
export const workingFilters = (filtering: Filtering): ViewFilter[] =>
  filtersInOrder(filtering).flatMap(([, filter]) => (isChosen(filter) ? [filter] : []))

const passesOne = (filter: ViewFilter, { textOf, resourceIds, categoryId }: Filtered): boolean => {
  switch (filter.operator) {
    case 'has':
      return textOf(filter.column) !== ''
    case 'has-not':
      return textOf(filter.column) === ''
    case '=':
      return textOf(filter.column) === filter.value
    case 'not=':
      return textOf(filter.column) !== filter.value
    case 'contains':
      return resourceIds.some((id) => filter.resourceIds[id])
    case 'contains-not':
      return !resourceIds.some((id) => filter.resourceIds[id])
    case 'is':
      return categoryId !== undefined && filter.tagIds[categoryId] === true
    case 'is-not':
      return categoryId === undefined || !filter.tagIds[categoryId]
  }
}

/** Whether something is shown under these filters; without any, nobody asks and everything is. */
export function filterOf(filtering: Filtering): ((item: Filtered) => boolean) | undefined {
  const filters = workingFilters(filtering)
  if (filters.length === 0) return undefined
  return filtering.matchMode === 'and'
    ? (item) => filters.every((filter) => passesOne(filter, item))
    : (item) => filters.some((filter) => passesOne(filter, item))
}
