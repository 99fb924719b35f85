import { simulateMerge } from '#domain/merge/simulation'
import { simulate } from '#domain/operations/simulation'

/** The more there are, and the longer they write, the rarer is what they come upon. */
const longSession = (seed: number) => ({ seed, clients: 2 + (seed % 4), steps: 200 })

/** Everything that is tried case after case. Returns what went wrong, if anything did. */
export const trySeed = (seed: number): string | undefined =>
  simulate({ seed }) ?? simulate(longSession(seed)) ?? simulateMerge({ seed })
