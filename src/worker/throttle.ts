const pause = 256

/**
 * Passes the first value on at once, and then at most one in each pause. What comes meanwhile becomes one value: the
 * newest, or what `join` makes of those that nobody has looked at.
 */
export function throttle<T>(
  pass: (value: T) => void,
  join: (waiting: T, newer: T) => T = (_, newer) => newer,
): (value: T) => void {
  let isPaused = false
  let waiting: { value: T } | undefined

  const next = (value: T) => {
    isPaused = true
    setTimeout(() => {
      isPaused = false
      const due = waiting
      waiting = undefined
      if (due) next(due.value)
    }, pause)
    pass(value)
  }
  return (value) => {
    if (isPaused) waiting = { value: waiting ? join(waiting.value, value) : value }
    else next(value)
  }
}
