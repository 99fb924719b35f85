import type { Id } from '#domain/ids'

/** Puts an id behind another one, or first where there is none, wherever in the list it stood before. */
export function insertIdAfter(ids: readonly Id[], after: Id | undefined, id: Id): Id[] {
  const others = ids.filter((other) => other !== id)
  const index = after === undefined ? 0 : others.indexOf(after) + 1
  return [...others.slice(0, index), id, ...others.slice(index)]
}

/** A key that sorts "2 Interiors" before "10 Exteriors", and both before what has no number in front. Waits for the breakdown. */
export function naturalSortKey(text = ''): [number: number, rest: string] {
  const trimmed = text.trim().toLowerCase()
  const number = /^\d+(?:\.\d+)?/.exec(trimmed)?.[0]
  return number === undefined
    ? [Number.POSITIVE_INFINITY, trimmed]
    : [Number(number), trimmed.slice(number.length).trim()]
}
