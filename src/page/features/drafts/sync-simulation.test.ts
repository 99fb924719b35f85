/*
 * Runs whole simulations of several devices on one draft, one for each seed, and compares what is
 * left at the end. `run` makes the checks that hold for every case: each device has the server's
 * document, and nothing was put aside as a fork. The tests choose whether text may be deleted and
 * pages killed, and the first two also count the letters.
 */
import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Document } from '#domain/document'
import { Simulation, type SimulationOptions } from './testing/simulation'

/** `SEED=7 CASES=1 npx vitest run …` repeats one case. */
const { SEED = '1', CASES = '40' } = process.env
/**
 * SEED=7 with CASES=3 gives the seeds 7, 8 and 9.
 */
const seeds = Array.from({ length: Number(CASES) }, (_, index) => Number(SEED) + index)

beforeEach(() => {
  // Only these are faked; setImmediate, for one, stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] })
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => void vi.useRealTimers())

const textOf = ({ order, paragraphs }: Document) => order.map((id) => paragraphs[id]!.content!.text).join('\n')

async function run(options: SimulationOptions): Promise<Simulation> {
  const simulation = new Simulation(options)
  try {
    await simulation.run()
    const { server, devices } = simulation
    for (const { db, name } of devices) expect(db?.document, name).toEqual(server.document)
    expect(server.forks).toEqual([])
  } catch (error) {
    // The seed is what one needs to repeat the case; the failed check itself stays in `cause`.
    throw new Error(`seed ${options.seed}`, { cause: error })
  }
  return simulation
}

test('on bad lines everybody ends with the same document, and with every letter once', async () => {
  for (const seed of seeds) {
    const { server, writer } = await run({ seed, keepsAll: true, kills: false })
    const text = textOf(server.document)
    // Splitting gives one part more than there are hits: 'xaya' split at 'a' has three parts, so
    // the count is 2.
    const counts = writer.letters.map((letter) => text.split(letter).length - 1)
    expect(counts, `seed ${seed}`).toEqual(writer.letters.map(() => 1))
  }
}, 300_000)

test('pages that are killed go on from the disk: nothing twice, and lost is only what never left memory', async () => {
  for (const seed of seeds) {
    const { server, writer, lost } = await run({ seed, keepsAll: true, kills: true })
    const text = textOf(server.document)
    for (const letter of writer.letters) {
      const count = text.split(letter).length - 1
      // A letter noted as lost may have arrived all the same, so 0 or 1 will do; any other has to
      // be there exactly once.
      expect(lost.has(letter) ? count <= 1 : count === 1, `seed ${seed}, ${letter}: ${count}`).toBe(true)
    }
  }
}, 300_000)

test('with deletions, undo and killed pages, too, all documents are the same', async () => {
  for (const seed of seeds) await run({ seed, keepsAll: false, kills: true })
}, 300_000)
