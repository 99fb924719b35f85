import { hasPlainCells, wideRuns } from '#domain/layout'
import type { TextDecoration } from './decorations-plugin'

const none: readonly TextDecoration[] = []

/**
 * What letters that aren't one cell wide need to stand as the layout counted them: ideographs take two cells, and a line
 * with emoji, which every machine draws in another width, never wraps once more.
 */
export function unusualLetters(lines: readonly string[]): readonly TextDecoration[] {
  const text = lines.join('')
  if (hasPlainCells(text)) return none
  let start = 0
  const whole = lines.flatMap((line): TextDecoration[] => {
    const place = { start, end: start + line.length }
    start = place.end
    return hasPlainCells(line) ? [] : [{ ...place, className: 'whole-line' }]
  })
  return [...whole, ...wideRuns(text).map((run) => ({ ...run, className: 'wide-letters' }))]
}
