/** Keys that lead from a value to something inside it. */
export type Path = readonly string[]

/** The one character made to stand between units; nobody types it, so a path and its text match one to one. */
const separator = '\u001f'

/** A path as the key of a plain object. A path of one key is that key. */
export const keyText = (path: string | Path): string => (typeof path === 'string' ? path : path.join(separator))

export const keyList = (text: string): string[] => text.split(separator)

type Container = Record<string, unknown> | readonly unknown[] | undefined

/** The value at a path; `undefined` wherever the way there ends early. */
export function valueAt(value: unknown, path: Path): unknown {
  let current = value
  for (const key of path) {
    if (current === undefined || current === null || typeof current !== 'object') return undefined
    current = (current as Record<string, unknown>)[key]
  }
  return current
}

/** A copy with the value at the path replaced by `change` of it. Only the containers on the way are copied. */
export function updateAt<T>(value: T, path: Path, change: (old: unknown) => unknown, depth = 0): T {
  if (depth === path.length) return change(value) as T
  const key = path[depth]!
  const container = value as Container
  const child = (container as Record<string, unknown> | undefined)?.[key]
  const next = updateAt(child, path, change, depth + 1)
  if (Object.is(next, child) && (next === undefined || key in (container as object))) return value
  if (Array.isArray(container)) {
    const copy = container.slice()
    copy[Number(key)] = next
    return copy as T
  }
  return { ...(container as Record<string, unknown> | undefined), [key]: next } as T
}
