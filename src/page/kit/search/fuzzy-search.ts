import { signal } from '@preact/signals-core'
import type { Key, KeysResult, SnapshotKeys } from 'fuzzysort'
import { whenQuiet } from '#page/core'

export interface Match<T> {
  item: T
  /** Places of the matched characters in the key that matched best. */
  indexes: readonly number[]
  /** 1 is exact. */
  score: number
}

/** A field, the path to one, or a function that gives the text. */
export type SearchKey<T> = (keyof T & string) | readonly string[] | ((item: T) => string | null | undefined)

/** What a search elsewhere brings: records whose fields only their caller knows. */
export type Found = Readonly<Record<string, unknown>>

export interface SearchOptions {
  /** From 0 to 1. Without it, where nothing has the typed words, those are found that have their letters. */
  minScore?: number
  limit?: number
}

/** For lists in which somebody may also mean what they typed, such as a new name: then only what has these words is found. */
export const asTyped: SearchOptions = { minScore: 0.5 }
/** Below this a text shares some letters with the search and nothing else. */
const mistyped = 0.3

type Package = typeof import('fuzzysort')

/** Comes when the page is quiet. Whoever searches earlier finds the very letters, and the rest as soon as it is there. */
const searching = signal<Package | undefined>(undefined)

export const loadSearch = async (): Promise<void> => {
  searching.value ??= await import('fuzzysort')
}

whenQuiet(() => void loadSearch().catch(() => undefined))

/** Texts of lists that were searched before, for as long as somebody holds the list. */
const prepared = new WeakMap<readonly unknown[], Map<string, SnapshotKeys<unknown>>>()

/** Where each item stands: what matches equally well keeps its order. */
const places = new WeakMap<readonly unknown[], ReadonlyMap<unknown, number>>()

function placesIn(items: readonly unknown[]): ReadonlyMap<unknown, number> {
  let found = places.get(items)
  if (!found) places.set(items, (found = new Map(items.map((item, index) => [item, index]))))
  return found
}

function targets<T>({ snapshot }: Package, items: readonly T[], keys: readonly SearchKey<T>[]): SnapshotKeys<T> {
  const list = keys.length === 0 ? [(item: T) => String(item)] : keys
  const take = () => snapshot(items, { keys: list as readonly Key<T>[] })
  // Functions are made anew for each render; only keys that are data can be told apart.
  if (list.some((key) => typeof key === 'function') && keys.length > 0) return take()
  const name = JSON.stringify(keys)
  const known = prepared.get(items) ?? new Map<string, SnapshotKeys<unknown>>()
  prepared.set(items, known)
  let found = known.get(name) as SnapshotKeys<T> | undefined
  if (!found) known.set(name, (found = take()) as SnapshotKeys<unknown>)
  return found
}

/** Reads the texts before the first letter is typed. Only for keys that are data. */
export const prepareSearch = <T>(keys: readonly SearchKey<T>[], items: readonly T[]): void => {
  if (searching.value) targets(searching.value, items, keys)
  placesIn(items)
}

export const valueOfKey = <T>(item: T, key: SearchKey<T> | undefined): unknown => {
  if (key === undefined) return item
  if (typeof key === 'function') return key(item)
  const path: readonly string[] = typeof key === 'string' ? [key] : (key as readonly string[])
  return path.reduce<unknown>((value, name) => (value as Record<string, unknown> | undefined)?.[name], item)
}

function withLetters<T>(query: string, keys: readonly SearchKey<T>[], items: readonly T[]): Match<T>[] {
  const letters = query.toLowerCase()
  return items.flatMap((item) => {
    const texts = (keys.length === 0 ? [undefined] : keys).map((key) => String(valueOfKey(item, key) ?? ''))
    const start = Math.max(...texts.map((text) => text.toLowerCase().indexOf(letters)))
    return start < 0 ? [] : [{ item, indexes: Array.from(letters, (_, index) => start + index), score: 1 }]
  })
}

const best = <T>(result: KeysResult<T>) =>
  result.reduce((first, other) => (other && (!first || other.score > first.score) ? other : first), result[0])

/** Whether one of the keys has the words as they were typed, and not their letters from here and there. */
const hasWords = <T>(result: KeysResult<T>, words: number) =>
  result.some((each) => {
    const indexes = each?.indexes ?? []
    const pieces = indexes.filter((at, index) => at !== indexes[index - 1]! + 1).length
    return pieces > 0 && pieces <= words
  })

/**
 * Items whose keys hold the letters of the query: first those that have what was typed, and of these the best. Without
 * keys the items are texts themselves.
 */
export function fuzzySearch<T>(
  query: string,
  keys: readonly SearchKey<T>[],
  items: readonly T[],
  { minScore, limit }: SearchOptions = {},
): Match<T>[] {
  const search = searching.value
  if (!search) return withLetters(query, keys, items).slice(0, limit)
  const words = query.trim().split(/\s+/).length
  const found = search.go(query, targets(search, items, keys), { threshold: 0, limit: 0 }).map((result) => ({
    match: { item: result.obj, indexes: best(result)?.indexes ?? [], score: result.score },
    isTyped: hasWords(result, words),
  }))
  const from = (least: number) => found.filter(({ match, isTyped }) => isTyped || match.score >= least)
  const close = from(minScore ?? asTyped.minScore!)
  const place = placesIn(items)
  return (close.length === 0 && minScore === undefined ? from(mistyped) : close)
    .sort(
      (one, other) =>
        Number(other.isTyped) - Number(one.isTyped) ||
        other.match.score - one.match.score ||
        place.get(one.match.item)! - place.get(other.match.item)!,
    )
    .slice(0, limit)
    .map(({ match }) => match)
}
