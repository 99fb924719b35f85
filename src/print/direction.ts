import bidiFactory from 'bidi-js'
import { leftward, type Run } from '#domain/layout'

const bidi = bidiFactory()

/** A piece of a line whose letters all run the same way. */
export interface DirectedRun extends Run {
  fromTheRight?: boolean
}

/**
 * The pieces of a line as they stand from left to right. Numbers and Latin words within Arabic keep their own direction,
 * and brackets open to the side on which the line goes on.
 */
export function inDrawnOrder(runs: readonly Run[], fromTheRight: boolean): readonly DirectedRun[] {
  const text = runs.map((run) => run.text).join('')
  if (!fromTheRight && !leftward.test(text)) return runs
  const { levels } = bidi.getEmbeddingLevels(text, fromTheRight ? 'rtl' : 'ltr')
  const mirrored = bidi.getMirroredCharactersMap(text, levels)
  const pieces: (DirectedRun & { level: number })[] = []
  let position = 0
  for (const run of runs)
    for (let index = 0; index < run.text.length; index++, position++) {
      const level = levels[position]!
      const letter = mirrored.get(position) ?? run.text[index]!
      const last = pieces.at(-1)
      if (index > 0 && last?.level === level) last.text += letter
      else pieces.push({ ...run, text: letter, level, fromTheRight: level % 2 === 1 })
    }
  const highest = Math.max(...pieces.map(({ level }) => level))
  for (let level = highest; level > 0; level--)
    for (let start = 0; start < pieces.length; start++) {
      let end = start
      while (end < pieces.length && pieces[end]!.level >= level) end++
      if (end > start) pieces.splice(start, end - start, ...pieces.slice(start, end).reverse())
      start = end
    }
  return pieces
}
