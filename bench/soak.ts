import { simulateMerge } from '#domain/merge/simulation'
import { simulate } from '#domain/operations/simulation'

/** Everything that is tried case after case. Returns what went wrong, if anything did. */
export const trySeed = (seed: number): string | undefined => simulate({ seed }) ?? simulateMerge({ seed })
