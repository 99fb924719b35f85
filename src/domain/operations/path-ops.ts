import type { RichText } from '#domain/document/types'
import { type Path, updateAt } from '#domain/paths'
import { applyTextOps } from './text-ops'
import type { PathOp, TextOp } from './types'

export const set = (path: Path, value: unknown): PathOp => ({ path, set: value })
export const dissoc = (path: Path, key: string): PathOp => ({ path, dissoc: key })
export const insertAfter = (path: Path, after: unknown, items: readonly unknown[]): PathOp => ({ path, after, items })
export const concat = (path: Path, items: readonly unknown[]): PathOp => ({ path, concat: items })
export const remove = (path: Path, item: unknown): PathOp => ({ path, remove: item })
export const edit = (path: Path, textOps: readonly TextOp[]): PathOp => ({ path, edit: textOps })
export const conj = (path: Path, item: unknown): PathOp => ({ path, conj: item })
export const disj = (path: Path, item: unknown): PathOp => ({ path, disj: item })
export const append = (path: Path, item: unknown): PathOp => ({ path, append: item })
export const pop = (path: Path): PathOp => ({ path, pop: true })

/** The items right behind the target, or in front of everything when there is none. */
export function insertAfterTarget<T>(list: readonly T[] = [], target: T | undefined, items: readonly T[]): T[] {
  if (target === undefined) return [...items, ...list]
  const index = list.indexOf(target)
  if (index < 0) throw new Error('Insert target element not found', { cause: { target, list, items } })
  return [...list.slice(0, index + 1), ...items, ...list.slice(index + 1)]
}

const list = (value: unknown) => (value as readonly unknown[] | undefined) ?? []

function withoutKey(value: unknown, key: string): unknown {
  if (value === undefined || !(key in (value as object))) return value
  const { [key]: _removed, ...rest } = value as Record<string, unknown>
  return rest
}

function change(op: PathOp, old: unknown): unknown {
  if ('set' in op) return op.set
  if ('dissoc' in op) return withoutKey(old, op.dissoc)
  if ('items' in op) return insertAfterTarget(list(old), op.after, op.items)
  if ('concat' in op) return [...list(old), ...op.concat]
  if ('remove' in op) return list(old).filter((item) => item !== op.remove)
  if ('edit' in op) return applyTextOps((old as RichText | undefined) ?? { text: '' }, op.edit)
  if ('conj' in op) return new Set(old as Set<unknown> | undefined).add(op.conj)
  if ('disj' in op) {
    const rest = new Set(old as Set<unknown> | undefined)
    rest.delete(op.disj)
    return rest
  }
  if ('append' in op) return [...list(old), op.append]
  if ('pop' in op) return list(old).slice(0, -1)
  throw new Error(`No matching clause: ${JSON.stringify(op)}`)
}

/** The value with one change made to it; whatever the change doesn't touch is shared with the old value. */
export const applyPathOp = <T>(value: T, op: PathOp): T => updateAt(value, op.path, (old) => change(op, old))

export const applyPathOps = <T>(value: T, ops: readonly PathOp[]): T => ops.reduce(applyPathOp, value)
