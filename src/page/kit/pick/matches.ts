import {
  asTyped,
  fuzzySearch,
  type Match,
  type SearchKey,
  type SearchOptions,
  valueOfKey,
} from '../search/fuzzy-search'

export interface PickOptions<T> {
  /** What is shown; without it the items are texts. */
  labelKey?: SearchKey<T>
  /** What is searched, where that is something else. */
  searchKey?: SearchKey<T>
  limit?: number
  /** How many are shown before anything is typed. */
  initialCount?: number
  /** Offers to make a new item out of the typed text. */
  creatable?: boolean
  matchOptions?: SearchOptions
}

/** An item that was found, or the offer to create one. */
export type PickEntry<T> = (Partial<Match<T>> & { item: T; create?: undefined }) | { create: true; item?: undefined }

/** What a pick list shows for a text: matches, best first, and the offer to create one, which has a place of its own. */
export function filterPickOptions<T>(query: string, options: PickOptions<T>, items: readonly T[]): PickEntry<T>[] {
  const {
    labelKey,
    searchKey = labelKey,
    limit,
    initialCount,
    creatable,
    matchOptions = creatable ? asTyped : undefined,
  } = options
  const create = creatable === true && query !== ''
  const room = limit === undefined ? undefined : limit - (create ? 1 : 0)
  let found: PickEntry<T>[]
  if (query.trim() === '') {
    const named = labelKey === undefined ? items : items.filter((item) => valueOfKey(item, labelKey) != null)
    found = named.slice(0, initialCount ?? room).map((item) => ({ item }))
  } else found = fuzzySearch(query, searchKey === undefined ? [] : [searchKey], items, matchOptions).slice(0, room)
  return create ? [...found, { create: true }] : found
}
