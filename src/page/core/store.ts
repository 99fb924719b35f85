import { batch, type ReadonlySignal, type Signal, signal } from '@preact/signals-core'
import { applyPathOps, type PathOp } from '#domain/operations'
import { type Path, valueAt } from '#domain/paths'
import { isFollowed, noticed } from './followed'

/** A place in the state that somebody reads, and the read places below it. */
interface CursorNode {
  cursor?: Signal<unknown>
  children?: Map<string, CursorNode>
}

/**
 * The one atom that holds the page's state. It changes only by lists of path operations; readers get a cursor for a
 * path and hear of a change only when the value at that path became another one.
 */
export class Store<T extends object> {
  #value: T
  readonly #root: CursorNode = {}

  constructor(value: T) {
    this.#value = value
  }

  get value(): T {
    return this.#value
  }

  cursor(path: Path): ReadonlySignal<unknown> {
    let node = this.#root
    for (const key of path) {
      node.children ??= new Map()
      let child = node.children.get(key)
      if (!child) node.children.set(key, (child = {}))
      node = child
    }
    node.cursor ??= signal(valueAt(this.#value, path), noticed)
    return node.cursor
  }

  apply(ops: readonly PathOp[]): void {
    if (ops.length === 0) return
    const before = this.#value
    this.#value = applyPathOps(before, ops)
    batch(() => refresh(this.#root, before, this.#value))
  }

  /** Lets the cursors go that nobody follows. Whoever kept one would see an old value for ever. */
  tidy(): void {
    keepFollowed(this.#root)
  }
}

/** Whether any place is left. */
function keepFollowed(node: CursorNode): boolean {
  const { cursor, children } = node
  if (cursor && !isFollowed(cursor)) delete node.cursor
  for (const [key, child] of children ?? []) if (!keepFollowed(child)) children!.delete(key)
  return node.cursor !== undefined || (children !== undefined && children.size > 0)
}

/** Values that are still the same object can't hold a change, so only the ways to changed values are walked. */
function refresh(node: CursorNode, before: unknown, after: unknown): void {
  if (Object.is(before, after)) return
  if (node.cursor) node.cursor.value = after
  if (!node.children) return
  for (const [key, child] of node.children) refresh(child, childValue(before, key), childValue(after, key))
}

const childValue = (value: unknown, key: string) =>
  value !== null && typeof value === 'object' ? (value as Record<string, unknown>)[key] : undefined
