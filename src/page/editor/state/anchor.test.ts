/*
 * Checks by how many lines the writer's place moves when paragraphs above it grow, arrive or
 * vanish.
 */
import { expect, test } from 'vitest'
import { testState } from '#page/core/testing/page'
import { movedLines } from './anchor'
import type { PagePositions } from './positions'

/** Paragraphs of so many lines each, named by letters. */
function positions(heights: Readonly<Record<string, number>>): PagePositions {
  const tops = Float64Array.from([0, ...Object.values(heights)])
  // Turns heights into running sums: four of 20 give tops 0, 20, 40, 60 and 80, the last being the
  // end.
  for (let index = 1; index < tops.length; index++) tops[index]! += tops[index - 1]!
  return { ids: Object.keys(heights), head: 6, tops, textTops: tops.slice(0, -1) }
}

const pitch = 10
/**
 * Adding the 6 head lines makes `line` count from the first paragraph; 300 px show 30 lines.
 */
const looking = (line: number, caretIn?: string) =>
  testState({
    ui: { viewportState: { scrollTop: (line + 6) * pitch }, focusState: { paragraphId: caretIn } },
    env: { window: { size: [1000, 300] } },
  })

const before = positions({ a: 20, b: 20, c: 20, d: 20 })

test.each([
  ['the caret keeps its place while the text above it grows', looking(15, 'c'), { a: 20, b: 25, c: 20, d: 20 }, 5],
  ['without the caret in sight the first line keeps its place', looking(15, 'd'), { a: 20, b: 25, c: 20, d: 20 }, 0],
  ['what comes in far above moves nothing', looking(40, 'a'), { x: 3, a: 20, b: 20, c: 20, d: 20 }, 3],
  ['where the first line is taken away, the text before it stays', looking(45), { a: 20, b: 20, d: 20 }, 0],
])('%s', (_what, db, after, lines) => {
  expect(movedLines(db, before, positions(after), pitch)).toBe(lines)
})
