import type { Sheet } from './entities'

export interface Estimate {
  /** What the pages alone take. */
  base: number
  additions: readonly { key: string; part: number; minutes: number }[]
  minutes: number
}

/** How long a scene may take to shoot. */
export function estimateOf(pages: number, minutesPerPage: number, complexity: Sheet['complexity'] = {}): Estimate {
  const base = pages * minutesPerPage
  const additions = Object.entries(complexity)
    .filter(([, part]) => part > 0)
    .map(([key, part]) => ({ key, part, minutes: base * part }))
  return { base, additions, minutes: Math.round(additions.reduce((sum, { minutes }) => sum + minutes, base)) }
}
