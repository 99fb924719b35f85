import { dissoc as dissocAnywhere, type PathOp, set as setAnywhere } from '#domain/operations'
import type { Path } from '#domain/paths'
import type { AppDb } from './types'

declare const held: unique symbol
/** A place in the page's state, with the type of what stands there. */
export type Place<V> = Path & { readonly [held]: () => V }

type KeyOf<T> = T extends unknown ? Extract<keyof T, string> : never
/** What a field holds; of a list of records, any may be missing. */
type Inner<T, K> = T extends unknown
  ? K extends keyof T
    ? T[K] | (string extends keyof T ? undefined : never)
    : undefined
  : never

/** The way itself where each step exists; else it shows which steps do, and the compiler names them. */
export type Steps<T, P extends Path> = P extends readonly []
  ? readonly []
  : P extends readonly [infer K, ...infer Rest extends Path]
    ? [K] extends [KeyOf<NonNullable<T>>]
      ? readonly [K, ...Steps<Inner<NonNullable<T>, K>, Rest>]
      : readonly [KeyOf<NonNullable<T>>, ...Rest]
    : never
type Way<P extends Path> = P extends Place<unknown> ? P : Steps<AppDb, P>

export type Below<T, P extends Path> = P extends readonly [infer K, ...infer Rest extends Path]
  ? Below<Inner<NonNullable<T>, K> | (undefined extends T ? undefined : never), Rest>
  : T
type At<P extends Path> = P extends Place<infer V> ? V : Below<AppDb, P>

/** A place by the names that lead there: `at('ui', 'focusMode')`. */
export const at = <const P extends Path>(...path: P & Steps<AppDb, P>): Place<At<P>> => path as unknown as Place<At<P>>

/** A place inside another one. */
export const within = <V, const P extends Path>(place: Place<V>, ...path: P & Steps<V, P>): Place<Below<V, P>> =>
  [...place, ...path] as unknown as Place<Below<V, P>>

/** A place whose way is made while the page runs: the compiler takes your word for what stands there. */
export const anyPlace = <V = unknown>(path: Path): Place<V> => path as Place<V>

/** Changes a place of the page's state. Documents have `set` of their operations. */
export const set = <const P extends Path>(path: P & Way<P>, value: At<P>): PathOp => setAnywhere(path, value)

/** Changes some fields of what stands at a place; a field without a value loses it. */
export const setFields = <V>(place: Place<V>, fields: Partial<NonNullable<V>>): PathOp[] =>
  Object.entries(fields).map(([field, value]) => setAnywhere([...place, field], value))

/** Takes an entry out of a place of the page's state. */
export const dissoc = <const P extends Path>(path: P & Way<P>, key: KeyOf<NonNullable<At<P>>>): PathOp =>
  dissocAnywhere(path, key)
