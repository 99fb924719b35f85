import type { RichText } from '#domain/document/types'
import type { Path } from '#domain/paths'
import { copyRecord, deleteKey, setKey } from './copy-record'
import { applyTextOps } from './text-ops'
import type { PathOp, TextOp } from './types'

export const set = (path: Path, value: unknown): PathOp => ({ path, set: value })
export const dissoc = (path: Path, key: string): PathOp => ({ path, dissoc: key })
export const insertAfter = (path: Path, after: unknown, items: readonly unknown[]): PathOp => ({ path, after, items })
export const remove = (path: Path, items: Iterable<unknown>): PathOp => ({ path, remove: new Set(items) })
export const edit = (path: Path, textOps: readonly TextOp[]): PathOp => ({ path, edit: textOps })

const list = (value: unknown) => (value as readonly unknown[] | undefined) ?? []

type Container = Record<string, unknown>

/** So many go into a list in its place; more of them are more than a call takes. */
const few = 1000

/**
 * A value on its way through a list of changes. Nothing of the value it began with is touched; a container is copied
 * when it changes for the first time and then changed in place, so a long list costs no more copies than a short one.
 */
export class Draft<T> {
  #value: T
  readonly #own = new WeakSet<object>()

  constructor(value: T) {
    this.#value = value
  }

  /** The value so far. It may still change in place: read it, don't keep it, until all changes are made. */
  get value(): T {
    return this.#value
  }

  apply(op: PathOp): void {
    this.#value = this.#update(this.#value, op, 0) as T
  }

  #ownCopy(container: unknown): Container {
    if (container !== undefined && this.#own.has(container as object)) return container as Container
    const copy = Array.isArray(container) ? container.slice() : copyRecord((container ?? {}) as Container)
    this.#own.add(copy)
    return copy as Container
  }

  #without(items: readonly unknown[], gone: ReadonlySet<unknown>): readonly unknown[] {
    if (gone.size === 1) return this.#withoutOne(items, [...gone][0])
    const left = items.filter((item) => !gone.has(item))
    if (left.length === items.length) return items
    this.#own.add(left)
    return left
  }

  /** A list is faster searched for one item than asked about each of its own. */
  #withoutOne(items: readonly unknown[], item: unknown): readonly unknown[] {
    let index = items.indexOf(item)
    if (index < 0) return items
    const copy = this.#ownCopy(items) as unknown as unknown[]
    for (; index >= 0; index = copy.indexOf(item, index)) copy.splice(index, 1)
    return copy
  }

  /** The items right behind the target, or in front of everything when there is none. */
  #withItems(before: readonly unknown[], target: unknown, items: readonly unknown[]): readonly unknown[] {
    const index = target === undefined ? -1 : before.indexOf(target)
    if (index < 0 && target !== undefined)
      throw new Error('Insert target element not found', { cause: { target, list: before, items } })
    if (items.length > few) return [...before.slice(0, index + 1), ...items, ...before.slice(index + 1)]
    const copy = this.#ownCopy(before) as unknown as unknown[]
    copy.splice(index + 1, 0, ...items)
    return copy
  }

  #update(value: unknown, op: PathOp, depth: number): unknown {
    if (depth === op.path.length) {
      if ('set' in op) return op.set
      if ('edit' in op) return applyTextOps((value as RichText | undefined) ?? { text: '' }, op.edit)
      if ('items' in op) return this.#withItems(list(value), op.after, op.items)
      if ('remove' in op) return value === undefined ? value : this.#without(list(value), op.remove)
      if (value === undefined || !(op.dissoc in (value as object))) return value
      const copy = this.#ownCopy(value)
      deleteKey(copy, op.dissoc)
      return copy
    }
    const key = op.path[depth]!
    const child = (value as Container | undefined)?.[key]
    const next = this.#update(child, op, depth + 1)
    if (Object.is(next, child) && (next === undefined || key in (value as object))) return value
    const copy = this.#ownCopy(value)
    setKey(copy, key, next)
    return copy
  }
}

/** The value after all changes, one after the other; whatever they don't touch is shared with the old value. */
export function applyPathOps<T>(value: T, ops: readonly PathOp[]): T {
  const draft = new Draft(value)
  for (const op of ops) draft.apply(op)
  return draft.value
}
