/** What one answer brings of a long history: at least so many entries, and fewer than twice as many. */
const fewest = 50

/** The last part of a history before some place. They always end at the same places, however many entries follow. */
export function partOfHistory(total: number, before = total): { start: number; end: number } {
  const end = Math.max(0, Math.min(before, total))
  return { start: Math.max(0, Math.floor(end / fewest - 1) * fewest), end }
}
