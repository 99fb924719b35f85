import { equal } from '#domain/equal'

/** The same object as long as it says the same, so that nobody is woken for nothing. */
export const stable = <A extends unknown[], T>(compute: (...args: A) => T) => {
  let last: T | undefined
  return (...args: A): T => {
    const next = compute(...args)
    if (last === undefined || !equal(last, next)) last = next
    return last
  }
}
