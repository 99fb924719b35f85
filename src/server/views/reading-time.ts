let last = 0

/** Later with each reading, also within a millisecond. Answers and news go by two ways, and may cross. */
export function readingTime(): number {
  last = Math.max(last + 1, Date.now() * 1000)
  return last
}
