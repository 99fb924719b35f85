/*
 * Tries 200 seeds in a row and stops at the first problem, failing with its seed and the shortest
 * road found to it.
 */
import { expect, test, vi } from 'vitest'
import { shortest, tryCase } from './storm'

const first = Number(process.env.SOAK_SEED ?? 1)

test('whatever happens to lines, pages and the server, all end with one document and every letter once', async () => {
  // Most of what is tried goes wrong on purpose.
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  // With `SOAK_SEED=201` these are 201 to 400.
  for (let seed = first; seed < first + 200; seed++) {
    const { problem } = await tryCase({ seed })
    if (problem) expect.fail([`npm run soak -- 1 ${seed}`, problem, ...(await shortest(seed)).road].join('\n'))
  }
  vi.restoreAllMocks()
}, 300_000)
