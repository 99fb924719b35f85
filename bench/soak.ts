import { simulateMerge } from '#domain/merge/simulation'
import { type Outcome, shortest, tryCase } from './storm/storm'

/** Everything that is tried case after case. */
export async function trySeed(seed: number): Promise<Outcome> {
  const merged = simulateMerge({ seed })
  if (merged !== undefined) return { problem: merged, road: [] }
  const outcome = await tryCase({ seed })
  return outcome.problem ? shortest(seed) : outcome
}
