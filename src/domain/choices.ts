/** Answers every question that chance decides: a whole number from 0 up to, but without, the limit. */
export type Choose = (limit: number) => number

/** Choices that a seed repeats (the generator "mulberry32"). */
export function seededChoices(seed: number): Choose {
  let state = seed
  return (limit) => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return Math.floor((((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32) * limit)
  }
}

/** Choices read from a list, which a property test can shrink; 0 once it is used up. */
export function listedChoices(list: readonly number[]): Choose {
  let next = 0
  return (limit) => (list[next++] ?? 0) % limit
}

export const pick = <T>(choose: Choose, items: readonly T[]): T => items[choose(items.length)]!
