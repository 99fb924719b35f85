/*
 * Runs the simulation for 3000 seeds in a row, counting up from `SOAK_SEED` or 1, and expects no
 * problem.
 */
import { expect, test } from 'vitest'
import { simulate } from './simulate'

test('three writers whose changes meet end with one document, each letter in it once', () => {
  const first = Number(process.env.SOAK_SEED ?? 1)
  for (let seed = first; seed < first + 3000; seed++)
    expect(simulate({ seed }), `npm run soak -- 1 ${seed}`).toBeUndefined()
}, 60_000)
