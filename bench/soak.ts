import { simulateMerge } from '#domain/merge/simulation'
import { simulate } from '#domain/operations/simulation'
import { type Outcome, shortest, tryCase } from './storm/storm'

/** The more there are, and the longer they write, the rarer is what they come upon. */
const longSession = (seed: number) => ({ seed, writers: 2 + (seed % 4), steps: 200 })

/** How changes meet, without pages and a server around them: many more of these can be tried in the same time. */
const tryRules = (seed: number) => simulate({ seed }) ?? simulate(longSession(seed)) ?? simulateMerge({ seed })

/** Everything that is tried case after case. */
export async function trySeed(seed: number): Promise<Outcome> {
  const problem = tryRules(seed)
  if (problem) return { problem, road: [] }
  const outcome = await tryCase({ seed })
  return outcome.problem ? shortest(seed) : outcome
}
